#include "results/FinalRun.h"
#include "results/KnockOut.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <QSet>

static bool IsTotalOfOneRun(const CBase& race)
{
    return race.GetTableRecord("Epreuve")->GetString("Calcul_Total") == "M";
}

bool HasFinal(const CBase& race)
{
    return race.GetCodeActivite() == "SLA" && race.nbRuns > 1 && !IsKnockOut(race) &&
           race.GetTableRecord("Evenement")->GetString("Type_course").contains("Finale");
}

bool LastRunCounts(const CBase& race) { return HasFinal(race) && IsTotalOfOneRun(race); }
bool BestRunCounts(const CBase& race) { return !HasFinal(race) && !IsKnockOut(race) && IsTotalOfOneRun(race); }

static QHash<QString, int> GetQualifiedCounts(const CBase& race)
{
    return GetSettingsByCode(
        *race.GetTable("Epreuve_Manche_Categorie_Qualifie"), "Code_manche = 2", "Code_categorie", "Nombre_qualifie");
}

bool ChoosesFinalists(const CBase& race) { return !GetQualifiedCounts(race).isEmpty(); }

bool IsEliminated(const CSqlTable& results, int row)
{
    return results.GetCellInt(row, results.GetColumnIndex(eliminatedColumn)) == 1;
}

bool KeepFinalists(CSqlTableChrono& results, int run)
{
    if (run < 2 || !results.hasFinal || !ChoosesFinalists(*results.base)) return false;
    for (int row = results.GetNbRows() - 1; row >= 0; --row)
        if (IsEliminated(results, row)) results.RemoveRowAt(row);
    return true;
}

// Whoever has run the final was in it: some are called up for others.
static void FindFinalists(CSqlTableChrono& results)
{
    const QHash<QString, int> counts = GetQualifiedCounts(*results.base);
    if (counts.isEmpty()) return;
    RankTimes(results, {{results.GetRunColumn("Tps", 1), -1, results.GetRunColumn("Cltc", 1)}});
    const int category = results.GetColumnIndex("Code_categorie"), rank = results.GetRunColumn("Cltc", 1),
              last = results.GetRunColumn("Tps_chrono", results.nbRuns),
              eliminated = results.GetColumnIndex(eliminatedColumn);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int place = results.GetCellInt(row, rank);
        const bool isQualified = place >= 1 && place <= counts.value(results.GetCell(row, category));
        results.SetCellInt(row, eliminated, !isQualified && !HasRaced(results.GetCellInt(row, last)));
    }
}

static void SetTotalsOfFinal(CSqlTableChrono& results, int nbRuns)
{
    if (results.selection.IsEverybody()) FindFinalists(results);
    const int category = results.GetColumnIndex("Code_categorie"),
              last = results.GetRunColumn("Tps_chrono", results.nbRuns);
    QSet<QString> begun; // the categories that have a result in the final
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (results.GetCellInt(row, last) != ChronoNone) begun << results.GetCell(row, category);
    const auto countedRuns = [&](int row) { // from the first to the last
        const bool hasBegun = begun.contains(results.GetCell(row, category));
        if (hasBegun && IsEliminated(results, row)) return std::pair(1, 1);
        if (!results.lastRunCounts) return std::pair(1, nbRuns);
        return hasBegun ? std::pair(results.nbRuns, results.nbRuns) : std::pair(1, 1);
    };
    for (int row = 0; row < results.GetNbRows(); ++row)
        for (const char* time : {"Tps", "Tps_chrono"}) {
            std::vector<int> times;
            for (auto [run, to] = countedRuns(row); run <= to; ++run)
                times.push_back(results.GetCellInt(row, results.GetRunColumn(time, run)));
            results.SetCellInt(row, results.GetColumnIndex(time), SumOfRuns(times));
        }
}

void SetTotalsOfStages(CSqlTableChrono& results, int nbRuns)
{
    if (results.hasFinal) SetTotalsOfFinal(results, nbRuns < 0 ? results.nbRuns : nbRuns);
    if (results.isKnockOut) SetTotalsOfRounds(results);
}

int GetStage(const CSqlTableChrono& results, int row, int run, bool asJudged)
{
    if (results.isKnockOut && run > 0) return GetStageInRound(results, row, run);
    if (results.isKnockOut) return GetStageOfKnockOut(results, row, asJudged);
    return results.hasFinal && run < 1 && !IsEliminated(results, row);
}
