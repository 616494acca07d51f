#include "results/Progress.h"
#include "data/ExportName.h"
#include "results/FinalRun.h"
#include "results/HeatLevels.h"
#include "results/KnockOut.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <map>
#include <ranges>
#include <set>

// ---- Runs

bool HasBegun(const CSqlTableChrono& results, int run)
{
    for (int row = 0, time = results.GetRunColumn("Tps_chrono", run); row < results.GetNbRows(); ++row) {
        const int status = GetChronoClass(results.GetCellInt(row, time));
        if (status != ChronoNone && status != ChronoAbsent) return true;
    }
    return false;
}

static int LastRunStarted(const CSqlTableChrono& results)
{
    int run = results.nbRuns;
    while (run > 0 && !HasBegun(results, run)) --run;
    return run;
}

// Where it has nothing it is as good as absent: no key can say so any more.
static bool HasLostBib(const CSqlTableChrono& results, int row)
{
    return results.withLostBibs.contains(results.GetCell(row, "Code_coureur"));
}

static RaceProgress GetRunProgress(const CSqlTableChrono& results, int run)
{
    RaceProgress progress{run > 0 ? run : LastRunStarted(results)};
    const bool addsUp = run < 1 && !results.bestRunCounts && !results.lastRunCounts;
    std::set<int> awaited; // the runs that nobody may lack: what stands on a forgotten slip may be the best of all
    for (int each = 1; each <= progress.run; ++each)
        if (addsUp || each == progress.run || (results.bestRunCounts && HasBegun(results, each))) awaited.insert(each);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const bool isEliminated = results.hasFinal && progress.run > 1 && IsEliminated(results, row);
        bool isOut = false;
        int missingIn = 0;
        for (int each = run > 0 ? run : 1; each <= (isEliminated ? 1 : progress.run); ++each) {
            int time = results.GetCellInt(row, results.GetRunColumn("Tps", each)),
                raw = results.GetCellInt(row, results.GetRunColumn("Tps_chrono", each));
            const bool hasRaced =
                raw > 0 || !results.GetCell(row, results.GetRunColumn("Penalite", each)).trimmed().isEmpty();
            if (raw == ChronoNone && !hasRaced && HasLostBib(results, row)) time = raw = ChronoAbsent;
            if (time == ChronoNone && (hasRaced || awaited.contains(each))) missingIn = each;
            if (raw == ChronoNone || (isOut && addsUp)) continue;
            isOut = each < progress.run && time < 0 && (addsUp || GetChronoClass(time) == ChronoAbsent);
        }
        if (isOut || (isEliminated && missingIn == 0)) continue;
        ++progress.nbBoats;
        progress.nbDone += missingIn == 0;
        progress.missingIn = std::max(progress.missingIn, missingIn);
    }
    return progress;
}

// ---- Rounds of a knock-out

static RaceProgress GetRoundProgress(const CSqlTableChrono& results, int round)
{
    RaceProgress progress{round > 0 ? round : LastRunStarted(results)};
    for (int row = 0, time = results.GetRunColumn("Tps", progress.run); row < results.GetNbRows(); ++row) {
        if (!IsInRound(results, row, progress.run)) continue;
        ++progress.nbBoats;
        progress.nbDone += results.GetCellInt(row, time) != ChronoNone || HasLostBib(results, row);
    }
    return progress;
}

static bool IsLastRun(const CSqlTableChrono& results, int run)
{
    if (!results.isKnockOut) return run == results.nbRuns;
    return std::ranges::none_of(
        std::views::iota(0, results.GetNbRows()), [&](int row) { return IsInRound(results, row, run + 1); });
}

// ---- Phases of a freestyle

static bool IsInPhase(const CSqlTableChrono& results, int row, int phase)
{
    return phase == firstLevel || !results.GetCell(row, results.GetRunColumn("Info", phase)).isEmpty() ||
           !results.IsCellNull(row, results.GetRunColumn("Total_freestyle", phase));
}

struct RunsOfPhase {
    int first = 1, last = 99; // all
};

// In the final a boat rides once, or until it is out.
static int GetNbRuns(const CSqlTableChrono& results, int row, int phase)
{
    return phase == finalLevel ? 1 : results.base->GetFreestyleLevelRuns(results.GetCell(row, "Code_categorie"), phase);
}

static int GetNbRuns(const CSqlTableChrono& results, int phase)
{
    int most = 1;
    for (int row = 0; row < results.GetNbRows(); ++row) most = std::max(most, GetNbRuns(results, row, phase));
    return most;
}

static bool HasScore(const CSqlTableChrono& results, int row, int phase, int run)
{
    return !results.IsCellNull(row, results.GetRunColumn(QString("Total_freestyle%1_").arg(phase), run));
}

static int LastRunRidden(const CSqlTableChrono& results, int phase)
{
    const int nbRuns = GetNbRuns(results, phase);
    for (int run = nbRuns; run >= 1; --run)
        for (int row = 0; row < results.GetNbRows(); ++row)
            if (HasScore(results, row, phase, run)) return run;
    return nbRuns; // there are totals alone
}

// A file may not tell the runs one by one.
static bool HasRidden(const CSqlTableChrono& results, int row, int phase, const RunsOfPhase& asked)
{
    if (results.GetCellInt(row, results.GetRunColumn("Tps_chrono", phase)) == ChronoAbsent) return true;
    if (results.IsCellNull(row, results.GetRunColumn("Total_freestyle", phase))) return false;
    int nbRidden = 0, nbMissing = 0;
    for (int run = GetNbRuns(results, row, phase); run >= 1; --run) {
        const bool hasScore = HasScore(results, row, phase, run);
        nbRidden += hasScore;
        nbMissing += !hasScore && run >= asked.first && run <= asked.last;
    }
    return nbRidden == 0 || nbMissing == 0;
}

std::vector<int> FindUnscored(const CSqlTableChrono& results, const std::vector<int>& rows, int phase)
{
    const auto hasBegun = [&](int run) { // its rows are there from the first note on
        const int column = results.GetRunColumn(QString("Code_run%1_").arg(phase), run);
        return std::ranges::any_of(rows, [&](int row) { return !results.IsCellNull(row, column); });
    };
    int last = GetNbRuns(results, rows.front(), phase);
    while (last > 0 && !hasBegun(last)) --last;
    std::vector<int> unscored;
    std::ranges::copy_if(rows, std::back_inserter(unscored), [&](int row) {
        return last > 0 && IsInPhase(results, row, phase) && !HasRidden(results, row, phase, {1, last});
    });
    return unscored;
}

// Of the whole race, each category in its last phase: with its places there while its boats are not drawn.
static RaceProgress GetPhaseProgress(const CSqlTableChrono& results, int phase, int run)
{
    const CBase& base = *results.base;
    const RunsOfPhase runs = run > 0     ? RunsOfPhase{run, run}
                             : phase > 0 ? RunsOfPhase{1, LastRunRidden(results, phase)}
                                         : RunsOfPhase{};
    std::map<QString, RaceProgress> categories;
    bool hasBegun = false;
    for (int row = 0, code = results.GetColumnIndex("Code_categorie"); row < results.GetNbRows(); ++row) {
        const QString category = results.GetCell(row, code);
        const int last = phase > 0 ? phase : base.GetNextFreestyleLevel(category, 0);
        if (last < 1) continue;
        RaceProgress& progress = categories[category];
        progress.run = last;
        if (!IsInPhase(results, row, last)) continue;
        ++progress.nbBoats;
        progress.nbDone += HasRidden(results, row, last, runs);
        hasBegun |= !results.IsCellNull(row, results.GetRunColumn("Total_freestyle", last));
    }
    RaceProgress all{hasBegun ? runs.last : 0};
    for (const auto& [category, own] : categories) {
        all.nbBoats += own.nbBoats > 0 ? own.nbBoats : base.GetFreestyleBoatsPerPool(category, own.run);
        all.nbDone += own.nbDone;
    }
    return all;
}

// ---- All

RaceProgress GetProgress(const CSqlTableChrono& results, int run, int runOfPhase)
{
    if (results.IsFreestyle()) return GetPhaseProgress(results, run, runOfPhase);
    return results.isKnockOut ? GetRoundProgress(results, run) : GetRunProgress(results, run);
}

static bool LeadsToFinal(const CSqlTableChrono& results)
{
    const CBase& base = *results.base;
    if (!results.IsFreestyle())
        return GetNbRoundsBefore(base) > 0 || !base.GetTableRecord("Evenement")->IsNull("Code_evt_qualif");
    const auto settings = base.GetTable("Epreuve_Freestyle_Categorie")->SelectRows("Code_manche = 1");
    return settings && !settings->empty();
}

// Then it need not be named.
static bool IsOnlyRun(const CSqlTableChrono& results, int run, int runOfPhase)
{
    if (results.IsFreestyle()) return run < 1 || runOfPhase > 0 || GetNbRuns(results, run) == 1;
    return run > 0 || (results.nbRuns == 1 && !results.isKnockOut);
}

QString DescribeProgress(const CSqlTableChrono& results, int run, int runOfPhase)
{
    const auto [last, nbBoats, nbDone, missingIn] = GetProgress(results, run, runOfPhase);
    if (last == 0) return run < 1 && LeadsToFinal(results) ? "Avant la finale" : "";
    const bool isFreestyle = results.IsFreestyle(), isOnlyRun = IsOnlyRun(results, run, runOfPhase);
    if (nbDone < nbBoats)
        return QString("Provisoire%1 : %2 / %3 bateaux")
            .arg(isOnlyRun ? QString()
                           : QString(isFreestyle ? ", run %1" : ", manche %1").arg(missingIn > 0 ? missingIn : last))
            .arg(nbDone)
            .arg(nbBoats);
    if (isOnlyRun || (isFreestyle ? last == GetNbRuns(results, run) : IsLastRun(results, last))) return {};
    return QString(isFreestyle ? "Après le run %1" : "Après la manche %1").arg(last);
}

void RankRunsSoFar(CSqlTableChrono& results)
{
    const int runs = results.IsFreestyle() ? 0 : LastRunStarted(results);
    if (runs < 1 || runs == results.nbRuns) return;
    ComputeTotalTimes(results, runs);
    ComputeRank(results, -1);
    ComputeCategoryRanks(results, -1);
}

QString AdviseOnMissingRun(const CBase& race)
{
    const int nbTimed = race.driver.SelectInt("Select Count(Distinct Code_manche) From Resultat_Manche "
                                              "Where Tps_chrono > 0 And Code_evenement = " +
                                              QString::number(race.GetIdEvenement()));
    if (nbTimed == 0 || nbTimed >= race.nbRuns) return {};
    return "\nSi une manche n'a pas été courue, corrigez leur nombre dans les paramètres (F3).";
}
