#include "results/FinalRun.h"
#include "data/values/SqlText.h"
#include "results/KeyedRow.h"
#include "results/KnockOut.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <QSet>

static constexpr const char *eliminatedColumn = "@DEMI_FINALE", // 1: the boat came no further
    *starterColumn = "@FINALISTE";                              // 1: it is, or was, to start in the final

static bool IsTotalOfOneRun(const CBase& race)
{
    return race.GetTableRecord("Epreuve")->GetString("Calcul_Total") == "M";
}

bool IsTypeFinale(const CBase& race)
{
    return race.GetTableRecord("Evenement")->GetString("Type_course").contains("Finale");
}

bool HasFinal(const CBase& race)
{
    return race.GetCodeActivite() == "SLA" && race.nbRuns > 1 && !IsKnockOut(race) && IsTypeFinale(race);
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

void AddFinalColumns(CSqlTableChrono& results)
{
    for (const char* column : {eliminatedColumn, starterColumn}) results.AddColumn({CSqlLong(0), column});
}

void ReadStarters(CSqlTableChrono& results)
{
    const int rank = results.GetRunColumn("Rang", results.nbRuns), starter = results.GetColumnIndex(starterColumn);
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellInt(row, starter, results.GetCellInt(row, rank) > 0);
}

bool KeepStarters(const CSqlTableChrono& results, int run, const std::vector<int>& bibs)
{
    if (!results.hasFinal || run != results.nbRuns || !ChoosesFinalists(*results.base)) return true;
    const int code = results.GetColumnIndex("Code_categorie"), time = results.GetRunColumn("Tps_chrono", run),
              rank = results.GetRunColumn("Rang", run);
    QSet<QString> beginning, begun;
    for (int bib : bibs)
        if (const int row = results.FindRowByBib(bib); row >= 0) beginning << results.GetCell(row, code);
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (HasRaced(results.GetCellInt(row, time))) begun << results.GetCell(row, code);
    beginning -= begun;

    CSqlDriver& driver = results.base->driver;
    const int competition = results.base->GetIdEvenement();
    KeyedRows ranks = KeyedRows("Resultat_Manche", competition, {"Rang"}).With("Code_manche", run);
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (beginning.contains(results.GetCell(row, code)) && !IsEliminated(results, row))
            ranks.Set(results.GetCell(row, "Code_coureur"), {results.GetCellData(row, rank)->GetSqlValue()});
    const auto forget = [&](const QString& category) {
        return driver.Execute(QString("Update Resultat_Manche Set Rang = Null Where Code_evenement = %1 And "
                                      "Code_manche = %2 And Code_coureur In (Select Code_coureur From Resultat Where "
                                      "Code_evenement = %1 And Coalesce(Code_categorie, '') = ")
                                  .arg(competition)
                                  .arg(run) +
                              SqlText(category) + ")");
    };
    return std::ranges::all_of(beginning, forget) && (beginning.isEmpty() || ranks.Write(driver));
}

bool KeepFinalists(CSqlTableChrono& results, int run)
{
    if (run < 2 || !results.hasFinal || !ChoosesFinalists(*results.base)) return false;
    for (int row = results.GetNbRows() - 1; row >= 0; --row)
        if (IsEliminated(results, row)) results.RemoveRowAt(row);
    return true;
}

static QString DescribeLate(const CSqlTable& results, int row)
{
    return QString("Dossard %1 (%2) serait qualifié, mais la finale a commencé sans lui. S'il part, tapez son dossard")
        .arg(results.GetCell(row, "Dossard"), results.GetCell(row, "Bateau"));
}

// Who was to start when the final began, and whoever has run it: some are called up for others. What is corrected in the
// run before since changes that no more.
static void FindFinalists(CSqlTableChrono& results)
{
    const QHash<QString, int> counts = GetQualifiedCounts(*results.base);
    if (counts.isEmpty()) return;
    RankTimes(results, {{results.GetRunColumn("Tps", 1), -1, results.GetRunColumn("Cltc", 1)}});
    const int category = results.GetColumnIndex("Code_categorie"), rank = results.GetRunColumn("Cltc", 1),
              first = results.GetRunColumn("Tps_chrono", 1), last = results.GetRunColumn("Tps_chrono", results.nbRuns),
              eliminated = results.GetColumnIndex(eliminatedColumn), starter = results.GetColumnIndex(starterColumn);
    QHash<QString, int> nbBoats, nbStarters; // the latter of the categories whose final has begun
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString code = results.GetCell(row, category);
        ++nbBoats[code];
        if (HasRaced(results.GetCellInt(row, last))) nbStarters[code] = 0;
    }
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const auto found = nbStarters.find(results.GetCell(row, category)); found != nbStarters.end())
            *found += results.GetCellInt(row, starter);
    QStringList late;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString code = results.GetCell(row, category);
        const int place = results.GetCellInt(row, rank), count = counts.value(code), known = nbStarters.value(code);
        const bool isQualified = IsQualified(place, count);
        const bool areKnown = known >= 1 && known <= count; // an older list ranks others too
        if (!areKnown) results.SetCellInt(row, starter, isQualified);
        // Where all qualify, an older list names those too who gave up before.
        const bool isOut = nbBoats.value(code) <= count && results.GetCellInt(row, first) <= 0;
        const bool starts = (results.GetCellInt(row, starter) && !isOut) || HasRaced(results.GetCellInt(row, last));
        results.SetCellInt(row, eliminated, !starts);
        if (isQualified && !starts) late << DescribeLate(results, row);
    }
    if (results.GetNbRows() >= results.nbEntrants) results.lateFinalists = late;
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
