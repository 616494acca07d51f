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
