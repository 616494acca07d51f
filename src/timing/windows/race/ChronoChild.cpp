#include "timing/windows/race/ChronoChild.h"
#include "competition/ExportName.h"
#include "core/Folders.h"
#include "exchange/PceFile.h"
#include "ui/Files.h"

CChronoChild::CChronoChild(MainFrame& main, std::shared_ptr<COrpaDoc> shared)
    : RaceFrame(main, std::move(shared), DeviceLink::Slalom)
{
    auto* whole = new QVBoxLayout(widget());
    whole->setContentsMargins({});
    whole->addWidget(&panes);
    PlaceView(input);

    if (device) timingBar.SetInfoText(GetDeviceCaption());
    timingBar.onPlaced = [this] { MakeRoomForBar(); };
    connect(&desk, &RaceDesk::LineLogged, &timingBar, [this](const QString& text, LogKind kind) {
        timingBar.AddLogLine(text, ColoursOf(kind));
    });
}

CChronoChild::~CChronoChild()
{
    Unplug();
    input.grid.StopInPlaceEdit();
}

void CChronoChild::OnShown() { ToggleTimingBar(); }

// ---- Tool windows

void CChronoChild::ToggleTimingBar()
{
    if (timingBar.isVisible()) return timingBar.hide();
    const int left = main.width() - timingBar.sizeHint().width() - 4; // within the frame that the desktop adds
    if (!timingBar.testAttribute(Qt::WA_Moved))
        timingBar.move(main.geometry().left() + left, main.area.mapToGlobal(QPoint()).y());
    timingBar.show();
}

// The totals stand at the right of the ranking, where the bar would hide them.
void CChronoChild::MakeRoomForBar()
{
    const QRect pane(ranking.mapToGlobal(QPoint()), ranking.size());
    const QRect hidden = timingBar.isVisible() ? pane & timingBar.frameGeometry() : QRect();
    const bool isAtRight = !hidden.isEmpty() && hidden.left() > pane.center().x();
    ranking.setContentsMargins(0, 0, isAtRight ? pane.right() - hidden.left() + 1 : 0, 0);
}

void CChronoChild::resizeEvent(QResizeEvent* event)
{
    RaceFrame::resizeEvent(event);
    QMetaObject::invokeMethod(&timingBar, timingBar.onPlaced, Qt::QueuedConnection); // once the panes have followed
}

void CChronoChild::ToggleManualEntry()
{
    if (!manualEntry) manualEntry.emplace(desk, rules, this);
    if (manualEntry->isVisible()) manualEntry->hide();
    else manualEntry->Open(input.grid.GetBoat());
}

// ---- Files

void CChronoChild::Export()
{
    CBase base(desk.GetBase());
    const QString path = AskNewFile(this,
        "Exportation Course",
        ExchangeFolder("EXPORT") + ExportName(*base.GetTableRecord("Evenement")) + ".pce",
        "Fichiers ONDALIS (*.pce)|*.pce|Sauvegarde ONDALIS (*.sav)|*.sav||");
    if (path.endsWith(".sav", Qt::CaseInsensitive)) CSavFile(base).SaveCompetition(path);
    else if (!path.isEmpty()) CPceFile(base).Export(path);
}
