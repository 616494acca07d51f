#include "views/race/ClassView.h"
#include "results/Penalties.h"
#include "ui/Legend.h"
#include "ui/Openers.h"

CClassView::CClassView(RaceDesk& desk, SlalomRules& rules, CBestClassView& ranking, const Tools& tools)
    : RaceView(1016, desk, ranking), rules(rules)
{
    AddButton("Saisie @F2@", tools.toggleManualEntry);
    AddSearchButtons();
    AddEditionsButton("SLALOM_RESULTAT");
    AddButton("Infos @F11@", tools.toggleTimingBar);
    AddDeleteButton();
    AddButton("&Fiche", [this] { PrintJudgeSheet(); });
    AddButton("&Export", tools.exportRace);

    using Grid = CGridTableCourse;
    if (desk.isGateByGate)
        legends->addWidget(new Legend{{{}, "Portes : 0, 2, 5 ; * = 0 aux autres"},
            {Grid::touched, QString::number(gateTouched)},
            {Grid::missed, QString::number(gateMissed)},
            {Grid::incomplete, "Il reste des portes à juger"}});
    else legends->addWidget(new Legend{{Grid::incomplete, "Pénalités non saisies"}});

    connect(&grid, &Grid::TimeTyped, &rules, [&rules](int bib, int time) { rules.ApplyBibTime(bib, time, true); });
    connect(&grid, &Grid::GateTyped, &rules, &SlalomRules::SetGate);
    connect(&grid, &Grid::GatesFilled, &rules, &SlalomRules::FillGates);
    connect(&grid, &Grid::TotalTyped, &rules, &SlalomRules::SetTotal);
}

void CClassView::Delete(int firstBib, int lastBib, int kind)
{
    rules.Delete(firstBib, lastBib, SlalomRules::Deleted(kind));
}

void CClassView::PrintJudgeSheet()
{
    if (grid.GetBoat() < 0) return QApplication::beep();
    openers.judgeSheets(this, desk.GetBase(), desk.GetResults().GetCell(grid.GetBoat(), "Code_coureur"));
}
