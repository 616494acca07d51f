#include "results/Progress.h"
#include "results/HeatLevels.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"

static int LastRunStarted(const CSqlTableChrono& results)
{
    for (int run = results.nbRuns; run >= 1; --run)
        for (int row = 0, time = results.GetRunColumn("Tps_chrono", run); row < results.GetNbRows(); ++row) {
            const int status = GetChronoClass(results.GetCellInt(row, time));
            if (status != ChronoNone && status != ChronoAbsent) return run;
        }
    return 0;
}

Progress GetProgress(const CSqlTableChrono& results, int run)
{
    if (results.IsFreestyle()) return {};
    Progress progress{run > 0 ? run : LastRunStarted(results)};
    const bool addsUp = run < 1 && !results.bestRunCounts;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        bool isOut = false, isWaitedFor = false;
        for (int each = run > 0 ? run : 1; each <= progress.run; ++each) {
            const int time = results.GetCellInt(row, results.GetRunColumn("Tps", each)),
                      raw = results.GetCellInt(row, results.GetRunColumn("Tps_chrono", each));
            isWaitedFor |= time == ChronoNone && (addsUp || each == progress.run || raw > 0);
            if (raw == ChronoNone || (isOut && addsUp)) continue;
            isOut = each < progress.run && time < 0 && (addsUp || GetChronoClass(time) == ChronoAbsent);
        }
        progress.nbBoats += !isOut;
        progress.nbDone += !isOut && !isWaitedFor;
    }
    return progress;
}

static bool IsFinalAwaited(const CSqlTableChrono& freestyle)
{
    const auto settings = freestyle.base->GetTable("Epreuve_Freestyle_Categorie")->SelectRows("Code_manche = 1");
    if (!settings || settings->empty()) return false;
    for (int row = 0, total = freestyle.GetRunColumn("Total_freestyle", finalLevel); row < freestyle.GetNbRows(); ++row)
        if (!freestyle.IsCellNull(row, total)) return false;
    return true;
}

QString DescribeProgress(const CSqlTableChrono& results, int run)
{
    if (results.IsFreestyle()) return run < 1 && IsFinalAwaited(results) ? "Avant la finale" : "";
    const auto [last, nbBoats, nbDone] = GetProgress(results, run);
    const bool isOneRun = run > 0 || results.nbRuns == 1;
    if (last == 0 || (results.IsFinal() && !isOneRun && last > 1)) return {}; // not everybody starts in its second run
    if (nbDone == nbBoats) return isOneRun || last == results.nbRuns ? "" : "Après la manche " + QString::number(last);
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
