#include "results/FinalRun.h"
#include "results/KnockOut.h"
#include "results/Ranks.h"
#include <QSet>

bool LastRunCounts(const CBase& race)
{
    return race.GetCodeActivite() == "SLA" && race.nbRuns > 1 && !IsKnockOut(race) &&
           race.GetTableRecord("Evenement")->GetString("Type_course").contains("Finale");
}

bool BestRunCounts(const CBase& race)
{
    return race.GetTableRecord("Epreuve")->GetString("Calcul_Total") == "M" && !LastRunCounts(race) &&
           !IsKnockOut(race);
}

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

static void FindFinalists(CSqlTableChrono& results)
{
    const QHash<QString, int> counts = GetQualifiedCounts(*results.base);
    if (counts.isEmpty()) return;
    RankTimes(results, {{results.GetRunColumn("Tps", 1), -1, results.GetRunColumn("Cltc", 1)}});
    const int category = results.GetColumnIndex("Code_categorie"), rank = results.GetRunColumn("Cltc", 1),
              eliminated = results.GetColumnIndex(eliminatedColumn);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int place = results.GetCellInt(row, rank);
        results.SetCellInt(row, eliminated, place < 1 || place > counts.value(results.GetCell(row, category)));
    }
}

static void SetTotalsOfFinal(CSqlTableChrono& results)
{
    if (results.selection.IsEverybody()) FindFinalists(results);
    const int category = results.GetColumnIndex("Code_categorie"),
              last = results.GetRunColumn("Tps_chrono", results.nbRuns);
    QSet<QString> begun; // the categories that have a result in the final
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (results.GetCellInt(row, last) != ChronoNone) begun << results.GetCell(row, category);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const bool isFinalist = !IsEliminated(results, row) && begun.contains(results.GetCell(row, category));
        for (const char* time : {"Tps", "Tps_chrono"})
            results.SetCellInt(row,
                results.GetColumnIndex(time),
                results.GetCellInt(row, results.GetRunColumn(time, isFinalist ? results.nbRuns : 1)));
    }
}

void SetTotalsOfStages(CSqlTableChrono& results)
{
    if (results.lastRunCounts) SetTotalsOfFinal(results);
    if (results.isKnockOut) SetTotalsOfRounds(results);
}

int GetStage(const CSqlTableChrono& results, int row, bool asJudged)
{
    if (results.isKnockOut) return GetStageOfKnockOut(results, row, asJudged);
    return results.lastRunCounts && !IsEliminated(results, row);
}
