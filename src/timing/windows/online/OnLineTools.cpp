#include "timing/windows/online/OnLineTools.h"
#include "ui/Frame.h"

OnLineTools::OnLineTools(QWidget& frame, RunTiming& timing) : receiverBar(&frame), frame(frame), timing(timing)
{
    OnCommand(&frame, Command::Untreated, [this] { ListUntreated(); });
    const auto toggleBar = [this] { IsOuvreurBarShown() ? ouvreurBar->hide() : ShowOuvreurBar(); };
    OnCommand(&frame, Command::OuvreurBar, toggleBar, [this](QAction& item) {
        item.setEnabled(HasMedals());
        item.setChecked(IsOuvreurBarShown());
    });
}

void OnLineTools::ShowBars(bool hasReceiver)
{
    if (hasReceiver) receiverBar.ShowInCorner(Qt::TopRightCorner);
    if (timing.GetBase().GetCodeEntite() == "ESF" && HasMedals()) ShowOuvreurBar();
}

void OnLineTools::ShowOuvreurBar()
{
    if (!ouvreurBar) ouvreurBar.emplace(timing.GetBase(), &frame);
    ouvreurBar->ShowInCorner(Qt::BottomRightCorner);
}

void OnLineTools::ListUntreated()
{
    untreated.emplace(timing, &frame).exec();
    untreated.reset();
}

void OnLineTools::Refresh()
{
    if (ouvreurBar) ouvreurBar->Refresh();
    if (untreated) untreated->Refresh();
}
