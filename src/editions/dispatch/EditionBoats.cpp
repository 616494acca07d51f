#include "editions/dispatch/EditionBoats.h"
#include "core/Notify.h"
#include "data/values/Chrono.h"
#include "editions/slalom/QualifFinale.h"
#include "editions/slalom/SlalomMacros.h"
#include "results/Progress.h"
#include "results/Ranks.h"
#include "results/SaveResults.h"
#include <set>

static void RemoveRowsIf(CSqlTable& table, const std::function<bool(int row)>& leaves)
{
    for (int row = table.GetNbRows() - 1; row >= 0; --row)
        if (leaves(row)) table.RemoveRowAt(row);
}

static void KeepStarters(CSqlTableChrono& results, bool starters)
{
    std::vector<int> times;
    for (int run = 1; run <= results.nbRuns; ++run) times.push_back(results.GetRunColumn("Tps_chrono", run));
    RemoveRowsIf(results, [&](int row) {
        return starters != std::ranges::any_of(times, [&](int column) {
            const int status = GetChronoClass(results.GetCellInt(row, column));
            return status != ChronoNone && status != ChronoAbsent;
        });
    });
}

// Also by those who are not in this run, or did not reach this final.
static std::set<int> ReadWornBibs(CBase& race)
{
    const QString ofRace = " Where Dossard > 0 And Code_evenement = " + QString::number(race.GetIdEvenement());
    const auto worn = race.driver.SelectTable(
        "Select Dossard From Resultat" + ofRace + " Union Select Dossard From Resultat_Qualif" + ofRace);
    std::set<int> bibs;
    for (int row = 0; worn && row < worn->GetNbRows(); ++row) bibs.insert(worn->GetCellInt(row, 0));
    return bibs;
}

// Each boat is followed by the numbers that nobody wears up to the next bib of the race, selected or not, with what they
// take from it.
static void FillBibGaps(CSqlTable& results, const std::set<int>& worn, const QString& taken)
{
    constexpr int widestGap = 1000; // beyond it a bib is mistyped, and would print hundreds of empty pages
    const int bib = results.GetColumnIndex("Dossard");
    const std::vector<int> copied = results.ParseColumnList(taken);
    results.OrderBy("Dossard");
    results.GetRecord().SetNull();
    for (const auto [first, last] : results.GroupBy({bib})) {
        const int before = results.GetCellInt(last, bib);
        const auto next = worn.upper_bound(before);
        if (before < 1 || next == worn.end() || *next - before > widestGap) continue;
        for (int free = before + 1; free < *next; ++free) {
            const int row = results.AddRow();
            results.SetCellInt(row, bib, free);
            for (int column : copied) results.GetCellData(last, column)->CopyTo(*results.GetCellData(row, column));
        }
    }
    results.OrderBy("Dossard");
}

static CSqlTableChrono Selected(CSqlTableChrono results, const CSqlTableChrono::Selection& selection)
{
    results.selection = selection;
    ApplyFilterAndRank(results);
    return results;
}

// The place of a boat depends on its whole category, also when one club is printed.
static void KeepCategoriesOf(const CSqlTable& selected, CSqlTable& results)
{
    const int code = results.GetColumnIndex("Code_categorie");
    QSet<QString> categories;
    for (int row = 0; row < selected.GetNbRows(); ++row) categories << selected.GetCell(row, code);
    RemoveRowsIf(results, [&](int row) { return !categories.contains(results.GetCell(row, code)); });
}

EditionBoats::EditionBoats(CBase& race, const EditionPlan& plan, const CSqlTableChrono::Selection& selection)
    : results(LoadResults(race, plan.Has(EditionPlan::OfRun))), entrants(*results), selection(selection)
{
    using enum EditionPlan::Step;
    KeepCategoriesOf(Selected(*results, selection), entrants);
    if (plan.Has(AddQualification)) nonFinalists = LoadNonFinalists(*results);
    if (plan.Has(DropNonStarters)) {
        toStore = *results;
        if (!plan.Has(StoreRanking)) KeepStarters(toStore, false);
        KeepStarters(*results, true);
    }
    RankRunsSoFar(*results);
    if (!plan.Has(SelectLast)) *results = Selected(*results, selection);
    if (const int time = results->GetRunColumn("Tps_chrono", race.currentRun); plan.Has(DropUntimed))
        RemoveRowsIf(*results, [&](int row) { return results->GetCellInt(row, time) == ChronoNone; });
    QString taken = QString("Rang%1").arg(race.currentRun); // a place behind it in the start order
    if (plan.Has(CopyCategory)) taken += ",Categorie,Code_categorie,Code_embarcation,Embarcation";
    if (plan.Has(FillBibs)) FillBibGaps(*results, ReadWornBibs(race), taken);
}

void EditionBoats::KeepSelected()
{
    results->selection = selection;
    if (selection.IsEverybody()) return;
    const QHash<QString, int> kept = Selected(*results, selection).GetRowsByCode();
    const int code = results->GetColumnIndex("Code_coureur");
    RemoveRowsIf(*results, [&](int row) { return !kept.contains(results->GetCell(row, code)); });
    CloseUpRanks(*results);
    CompareAnew(*results);
}

void EditionBoats::Store()
{
    if (toStore.GetNbRows() > 0 && !SaveResults(toStore))
        Notify("Le classement officiel n'a pas pu être enregistré dans la base.", "Edition Course", Icon::Error);
}
