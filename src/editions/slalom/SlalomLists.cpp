#include "editions/slalom/SlalomLists.h"
#include "editions/reports/CommonColumns.h"
#include "results/StartOrder.h"

bool CReportParticipantCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    AskPageBreaks();
    return true;
}

bool CReportDepartCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    KeepStartsAtZero(race);
    if (!CReportParticipantCanoe::OpenEdition(code, race, given)) return false;
    const bool isOfAllRuns = code.contains("DEPART_CATEGORIE");
    if (base->nbRuns > 1 && !code.contains("DEPART_FINALE") && !isOfAllRuns) subtitle += RunLabel();
    DropUnknownStarts(race, options.entrants ? *options.entrants : race, isOfAllRuns ? 0 : Run());

    const auto points = std::ranges::find(layout.columns, "Point", &CEditionCourse::code);
    if (Run() != 1 && points != layout.columns.end() && !points->isAdded)
        *points = {"Tps1", points->value + 1, "Tps M1", points->justification};
    std::erase_if(layout.columns,
        [&](const CEditionCourse& entry) { return !entry.isAdded && entry.code == OfRun("Tps%1", Run()); });
    return true;
}
