#include "results/Progress.h"
#include "results/FinalRun.h"
#include "results/HeatLevels.h"
#include "results/KnockOut.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <map>
#include <ranges>

// ---- Runs

static int LastRunStarted(const CSqlTableChrono& results)
{
    for (int run = results.nbRuns; run >= 1; --run)
        for (int row = 0, time = results.GetRunColumn("Tps_chrono", run); row < results.GetNbRows(); ++row) {
            const int status = GetChronoClass(results.GetCellInt(row, time));
            if (status != ChronoNone && status != ChronoAbsent) return run;
        }
    return 0;
}

static RaceProgress GetRunProgress(const CSqlTableChrono& results, int run)
{
    RaceProgress progress{run > 0 ? run : LastRunStarted(results)};
    const bool addsUp = run < 1 && !results.bestRunCounts && !results.lastRunCounts;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const bool isEliminated = results.lastRunCounts && progress.run > 1 && IsEliminated(results, row);
        bool isOut = false, isWaitedFor = false;
        for (int each = run > 0 ? run : 1; each <= (isEliminated ? 1 : progress.run); ++each) {
            const int time = results.GetCellInt(row, results.GetRunColumn("Tps", each)),
                      raw = results.GetCellInt(row, results.GetRunColumn("Tps_chrono", each));
            isWaitedFor |= time == ChronoNone && (addsUp || each == progress.run || raw > 0);
            if (raw == ChronoNone || (isOut && addsUp)) continue;
            isOut = each < progress.run && time < 0 && (addsUp || GetChronoClass(time) == ChronoAbsent);
        }
        isOut |= isEliminated && !isWaitedFor;
        progress.nbBoats += !isOut;
        progress.nbDone += !isOut && !isWaitedFor;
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
        progress.nbDone += results.GetCellInt(row, time) != ChronoNone;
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

// All its runs, which a file may not tell one by one. In the final it rides once, or until it is out.
static bool HasRidden(const CSqlTableChrono& results, int row, int phase)
{
    if (results.GetCellInt(row, results.GetRunColumn("Tps_chrono", phase)) == ChronoAbsent) return true;
    const QString total = QString("Total_freestyle%1").arg(phase);
    if (results.IsCellNull(row, results.GetColumnIndex(total))) return false;
    const int nbRuns =
        phase == finalLevel ? 0 : results.base->GetFreestyleLevelRuns(results.GetCell(row, "Code_categorie"), phase);
    int nbRidden = 0;
    for (int run = 1; run <= nbRuns; ++run)
        nbRidden += !results.IsCellNull(row, results.GetRunColumn(total + "_", run));
    return nbRidden == 0 || nbRidden == nbRuns;
}

// Of the whole race, each category in its last phase: with its places there while its boats are not drawn.
static RaceProgress GetPhaseProgress(const CSqlTableChrono& results, int phase)
{
    const CBase& base = *results.base;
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
        progress.nbDone += HasRidden(results, row, last);
        hasBegun |= !results.IsCellNull(row, results.GetRunColumn("Total_freestyle", last));
    }
    RaceProgress all;
    for (const auto& [category, own] : categories) {
        all.run = hasBegun ? std::max(all.run, own.run) : 0;
        all.nbBoats += own.nbBoats > 0 ? own.nbBoats : base.GetFreestyleBoatsPerPool(category, own.run);
        all.nbDone += own.nbDone;
    }
    return all;
}

// ---- All

RaceProgress GetProgress(const CSqlTableChrono& results, int run)
{
    if (results.IsFreestyle()) return GetPhaseProgress(results, run);
    return results.isKnockOut ? GetRoundProgress(results, run) : GetRunProgress(results, run);
}

static bool HasFinal(const CBase& freestyle)
{
    const auto settings = freestyle.GetTable("Epreuve_Freestyle_Categorie")->SelectRows("Code_manche = 1");
    return settings && !settings->empty();
}

QString DescribeProgress(const CSqlTableChrono& results, int run)
{
    const auto [last, nbBoats, nbDone] = GetProgress(results, run);
    const bool isFreestyle = results.IsFreestyle(),
               isOneRun = isFreestyle || run > 0 || (results.nbRuns == 1 && !results.isKnockOut);
    if (last == 0) return isFreestyle && run < 1 && HasFinal(*results.base) ? "Avant la finale" : "";
    if (nbDone == nbBoats)
        return isOneRun || IsLastRun(results, last) ? "" : "Après la manche " + QString::number(last);
    return QString("Provisoire%1 : %2 / %3 bateaux")
        .arg(isOneRun ? "" : ", manche " + QString::number(last))
        .arg(nbDone)
        .arg(nbBoats);
}

void RankRunsSoFar(CSqlTableChrono& results)
{
    const int runs = results.IsFreestyle() ? 0 : LastRunStarted(results);
    if (runs < 1 || runs == results.nbRuns) return;
    ComputeTotalTimes(results, runs);
    ComputeRank(results, -1);
    ComputeCategoryRanks(results, -1);
}
