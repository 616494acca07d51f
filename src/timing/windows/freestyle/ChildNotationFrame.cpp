#include "timing/windows/freestyle/ChildNotationFrame.h"
#include "data/OrpaDoc.h"
#include "timing/windows/freestyle/NotationView.h"
#include "timing/windows/TimingFrame.h"

void CChildNotationFrame::Open(MainFrame& main, const std::shared_ptr<COrpaDoc>& document)
{
    for (QMdiSubWindow* window : main.area.subWindowList())
        if (auto* open = dynamic_cast<CChildNotationFrame*>(window);
            open && open->isVisibleTo(&main) && open->GetView().GetCompetition() == document->base.GetIdEvenement())
            return main.Activate(*open);

    auto* frame = new CChildNotationFrame(main, document);
    main.ShowToolBar(false);
    main.Open(frame);
    CNotationView& view = frame->GetView();
    connect(frame, &QMdiSubWindow::aboutToActivate, &view, &CNotationView::Reload);
    view.Start();
    frame->FollowOthers();
}

CChildNotationFrame::CChildNotationFrame(MainFrame& main, const std::shared_ptr<COrpaDoc>& document)
    : Frame(document,
          {Popup("&Course", Entry("Gestion", Command::Competitions)),
              WindowMenu(),
              Popup("&Sortie", Entry("&Sortie Notation", Command::LeaveTiming))},
          new CNotationView(document->base)),
      main(main)
{
    race.emplace(document->base);
    TakeKeysFromMenus(*this, main);
    OnCommand(this, Command::LeaveTiming, [this] { close(); });
    connect(&others, &QTimer::timeout, this, &CChildNotationFrame::FollowOthers);
}

CNotationView& CChildNotationFrame::GetView() const { return *static_cast<CNotationView*>(view); }

// A database that is away is asked less often: each time it may keep the program waiting for some seconds.
void CChildNotationFrame::FollowOthers()
{
    constexpr int pause = 3000, longPause = 30'000;
    others.start(main.ActiveFrame() != this || GetView().FollowOthers() ? pause : longPause);
}

void CChildNotationFrame::closeEvent(QCloseEvent* event)
{
    if (!FinishTyping(*this)) return event->ignore();
    main.ShowToolBar(true);
    Frame::closeEvent(event);
}
