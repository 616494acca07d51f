#include "timing/windows/race/ChronoLDChild.h"
#include "timing/windows/online/StateColours.h"

CChronoLDChild::CChronoLDChild(MainFrame& main, std::shared_ptr<COrpaDoc> shared)
    : RaceFrame(main, std::move(shared), DeviceLink::LongDistance)
{
    PlacePanes();
    const auto count = [this] { raceBar.SetCounters(rules.GetCounters()); };
    for (const auto change : {&RaceDesk::StartListChanged, &RaceDesk::RowsChanged})
        connect(&desk, change, &raceBar, count);
    connect(&desk, &RaceDesk::LineLogged, &log, [this](const QString& text, LogKind kind) {
        log.AddLine(text, ColoursOf(kind));
    });
    connect(&rules, &LongDistanceRules::Listed, this, &CChronoLDChild::ShowInList);
    rules.FillRankingList();
    count();
}

CChronoLDChild::~CChronoLDChild()
{
    Unplug();
    input.grid.StopInPlaceEdit();
    panes.setParent(widget()); // it outlives the splitter that holds it
}

void CChronoLDChild::PlacePanes()
{
    auto* rows = new QVBoxLayout(widget());
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(&columns, 1);
    rows->addWidget(&raceBar);
    columns.addWidget(&panes);
    columns.addWidget(&lists);
    KeepPaneSizes(columns, {{"FrameClass", 2. / 3}, {nullptr}});
    PlaceView(input);
    PlaceLists();
}

void CChronoLDChild::PlaceLists()
{
    const auto add = [this](CChronoView& list, const char* name, const QColor& hue) {
        list.caption.SetText(name);
        list.lines.setAccessibleName(QString("Liste ") + name);
        Tint(list.caption, hue);
        lists.addWidget(&list);
    };
    add(toStart, "Au départ", StateColours::toStart);
    add(onCourse, "En course", StateColours::onCourse);
    add(finished, "Arrivés", StateColours::finished);
    log.caption.SetText("Journal – " + GetDeviceCaption());
    lists.addWidget(&log);
    KeepPaneSizes(lists, {{"FrameStart", .2}, {"FrameRace", .2}, {"FrameFinish", .4}, {"FrameChrono", .2}});
}

void CChronoLDChild::ShowInList(LongDistanceRules::List list, int boat, const QString& line)
{
    for (CChronoView* each : {&toStart, &onCourse, &finished}) each->RemoveBoat(boat);
    if (list == LongDistanceRules::Start) toStart.AppendBoat(boat, line);
    if (list == LongDistanceRules::Race) onCourse.InsertBoat(boat, line);
    if (list == LongDistanceRules::Finish) finished.InsertBoat(boat, line);
}

QString CChronoLDChild::GetClosingWarning() const
{
    QStringList warnings{RaceFrame::GetClosingWarning()};
    if (const int untreated = rules.GetCounters().untreated; untreated > 0)
        warnings << QString("Attention, il y a %1 concurrent(s) qui sont NON TRAITES.").arg(untreated);
    warnings.removeAll(QString());
    return warnings.join("\n\n");
}
