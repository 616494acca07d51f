#include "editions/slalom/SlalomLists.h"
#include <ranges>

bool CReportParticipantCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCanoe::OpenEdition(code, race, given)) return false;
    AskPageBreaks();
    return true;
}

// Starts are counted from 00h00:00 unless a time is given, and to the results that is no time: the first boat would
// come last, without one.
static void KeepStartAtZero(CSqlTableChrono& results, int run)
{
    const int start = results.GetRunColumn("Heure_depart", run), code = results.GetColumnIndex("Code_categorie");
    const auto rows = std::views::iota(0, results.GetNbRows());
    if (std::ranges::all_of(rows, [&](int row) { return results.IsCellNull(row, start); })) return;
    const QHash<QString, int> firstStarts = GetSettingsByCode(*results.base->GetTable("Epreuve_Manche_Categorie"),
        "Code_manche = " + QString::number(run),
        "Code_critere",
        "Heure_depart");

    results.InsertColumnAt(
        start, {CSqlChronoOk0(), results.GetColumnName(start), results.GetColumn(start)->GetFormat()});
    for (int row : rows)
        if (!results.IsCellNull(row, start + 1) || firstStarts.value(results.GetCell(row, code), -1) == 0)
            results.SetCellInt(row, start, results.GetCellInt(row, start + 1));
    results.RemoveColumns(start + 1);
}

bool CReportDepartCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    for (int run = 1; run <= race.nbRuns; ++run) KeepStartAtZero(race, run);
    if (!CReportParticipantCanoe::OpenEdition(code, race, given)) return false;
    if (base->nbRuns > 1 && !code.contains("DEPART_FINALE") && !code.contains("DEPART_CATEGORIE"))
        subtitle += RunLabel();

    const auto points = std::ranges::find(layout.columns, "Point", &CEditionCourse::code);
    if (Run() != 1 && points != layout.columns.end())
        *points = {"Tps1", points->value + 1, "Tps M1", points->justification};
    return true;
}
