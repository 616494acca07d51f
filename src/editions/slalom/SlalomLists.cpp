#include "editions/slalom/SlalomLists.h"
#include "editions/reports/CommonColumns.h"
#include "results/StartOrder.h"

bool CReportParticipantCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    AskPageBreaks();
    return true;
}

// A later run that starts at midnight and is over before the first one begins was given no hours.
static bool LacksHours(const CSqlTableChrono& results, int run)
{
    const auto startsOf = [&](int each) {
        std::vector<int> starts;
        for (int row = 0, start = results.GetRunColumn("Heure_depart", each); row < results.GetNbRows(); ++row)
            if (!results.IsCellNull(row, start)) starts.push_back(results.GetCellInt(row, start));
        return starts;
    };
    const std::vector<int> first = startsOf(1), own = startsOf(run);
    return run > 1 && !first.empty() && !own.empty() && std::ranges::min(own) == 0 &&
           std::ranges::max(own) < std::ranges::min(first);
}

bool CReportDepartCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    KeepStartsAtZero(race);
    if (!CReportParticipantCanoe::OpenEdition(code, race, given)) return false;
    if (base->nbRuns > 1 && !code.contains("DEPART_FINALE") && !code.contains("DEPART_CATEGORIE"))
        subtitle += RunLabel();

    for (int run = 2; run <= race.nbRuns; ++run)
        if (LacksHours(race, run) || AwaitsRunBefore(race, run))
            race.SetColumnsNull(race.GetRunColumn("Heure_depart", run), 1);

    const auto points = std::ranges::find(layout.columns, "Point", &CEditionCourse::code);
    if (Run() != 1 && points != layout.columns.end() && !points->isAdded)
        *points = {"Tps1", points->value + 1, "Tps M1", points->justification};
    std::erase_if(layout.columns,
        [&](const CEditionCourse& entry) { return !entry.isAdded && entry.code == OfRun("Tps%1", Run()); });
    return true;
}
