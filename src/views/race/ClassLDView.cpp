#include "views/race/ClassLDView.h"
#include "ui/Frame.h"

CClassLDView::CClassLDView(RaceDesk& desk, LongDistanceRules& rules, CBestClassView& ranking)
    : RaceView(16, desk, ranking, std::make_unique<CGridTableCourse>(desk)), rules(rules)
{
    AddSearchButtons();
    AddEditionsButton("DES_RESULTAT");
    AddDeleteButton();
    OnCommand(
        this,
        Command::Buttons,
        [this] { buttons.setHidden(!buttons.isHidden()); },
        [this](QAction& item) { item.setChecked(!buttons.isHidden()); });

    for (QAction* option : {&scrolls, &follows}) {
        option->setCheckable(true);
        grid.addAction(option);
    }
    connect(&scrolls, &QAction::toggled, &ranking, &CBestClassView::SetScrolling);
    connect(&desk, &RaceDesk::ResultStored, this, [this, &desk](int bib) {
        if (follows.isChecked()) grid.FollowBoat(desk.FindRow(bib));
    });
    connect(&grid, &CGridTableCourse::TimeTyped, &rules, [&](int bib, int time) {
        if (desk.post > 0) rules.StoreInterTime(bib, time);
        else rules.ApplyBibTime(bib, time, true);
    });
}

// So few digits are a bib, and so are more that somebody has: it comes before the key in a slalom too. The cursor stays:
// the next time is for its boat.
void CClassLDView::SetStatus(int status)
{
    static const QRegularExpression bib(R"(^[\d"']{1,3}$|[&é(\-è_çà])"); // also without Shift
    const QString typed = grid.GetOpenText();
    if (typed.isEmpty()) return grid.SetStatus(status);
    const int boat = FindBoat(typed.toInt());
    const bool isBib = typed.contains(bib) || (boat >= 0 && !typed.startsWith('0')); // else it is half a time
    if (!isBib || typed.toInt() == desk.GetBib(grid.GetBoat())) return grid.SetStatus(status);
    grid.DropEdit();
    if (boat < 0) return Refuse(UnknownBib(typed));
    const bool isNew = grid.GetTimeOfBoat(boat) == ChronoNone && status != ChronoNone;
    if (!isNew || Ask(this, QString("Dossard %1 : %2 ?").arg(typed, FormatChrono(status, {}))))
        grid.EnterTime(boat, status);
}
