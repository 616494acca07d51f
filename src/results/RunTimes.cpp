#include "results/RunTimes.h"
#include "core/Number.h"
#include "results/FinalRun.h"
#include "results/Ranks.h"
#include <algorithm>

// ---- The rules

int RunTime(int raw, int penalty)
{
    if (raw <= 0) return raw;
    return penalty < 0 ? ChronoNone : Saturated(raw + qint64(penalty) * 1000);
}

int SumOfRuns(std::span<const int> runs)
{
    int total = 0;
    for (int time : runs) {
        if (time <= 0) return time;
        total = Saturated(qint64(total) + time);
    }
    return total;
}

int BestOfRuns(std::span<const int> runs)
{
    int best = 0;
    for (int time : runs)
        if (time > 0 && (best == 0 || time < best)) best = time;
    return best > 0 || runs.empty() ? best : runs.front();
}

int SumOfBestTwo(std::span<const int> runs)
{
    std::vector<int> times;
    std::copy_if(runs.begin(), runs.end(), std::back_inserter(times), [](int time) { return time > 0; });
    if (times.size() < 2) return 0;
    std::partial_sort(times.begin(), times.begin() + 2, times.end());
    return SumOfRuns(std::span(times).first(2));
}

bool HasRaced(int time)
{
    const int kind = GetChronoClass(time);
    return kind != ChronoNone && kind != ChronoAbsent;
}

bool Stands(int entered, int measured)
{
    const int kind = GetChronoClass(entered);
    return entered != ChronoNone && (measured <= 0 || (kind != ChronoAbsent && kind != ChronoAbandon));
}

// ---- On the results of a race

namespace {

/// The runs of a race in the order in which they count.
class Runs {
public:
    explicit Runs(const CSqlTableChrono& results, int nbRuns = -1)
        : rawTotal(results.GetColumnIndex("Tps_chrono")), total(results.GetColumnIndex("Tps"))
    {
        for (int run = 1; run <= (nbRuns < 0 ? results.nbRuns : nbRuns); ++run) {
            raw.push_back(results.GetRunColumn("Tps_chrono", run));
            times.push_back(results.GetRunColumn("Tps", run));
            penalties.emplace_back(results, run);
        }
    }

    void Compute(CSqlTableChrono& results, int row) const
    {
        if (times.empty()) return;
        for (size_t run = 0; run < times.size(); ++run) {
            const int penalty = SumPenalties(results, row, penalties[run]);
            results.SetCellInt(row, times[run], RunTime(results.GetCellInt(row, raw[run]), penalty));
        }
        const auto totalOf = results.bestRunCounts ? BestOfRuns : SumOfRuns;
        results.SetCellInt(row, rawTotal, totalOf(Values(results, row, raw)));
        results.SetCellInt(row, total, totalOf(Values(results, row, times)));
    }

    static std::vector<int> Values(const CSqlTableChrono& results, int row, const std::vector<int>& columns)
    {
        std::vector<int> values;
        for (int column : columns) values.push_back(results.GetCellInt(row, column));
        return values;
    }

    std::vector<int> times;

private:
    int rawTotal, total;
    std::vector<int> raw;
    std::vector<PenaltyColumns> penalties;
};

// Changes the times of a boat, and the ranks with those that came out different.
template <class Apply> void ChangeTimes(CSqlTableChrono& results, int row, Apply apply)
{
    std::vector<TimeChange> times;
    for (const RankColumns& columns : GetRankColumns(results))
        times.push_back({columns, results.GetCellInt(row, columns.time)});

    apply();
    const Runs runs(results);
    runs.Compute(results, row);
    results.SetCellInt(row, "@BEST_TIME", BestOfRuns(Runs::Values(results, row, runs.times)));

    std::erase_if(
        times, [&](const TimeChange& time) { return results.GetCellInt(row, time.columns.time) == time.before; });
    MoveInRanks(results, row, times);
}

}

Replaced SetRunTime(CSqlTableChrono& results, int bib, int run, int time, bool manual)
{
    const int row = results.FindRowByBib(bib);
    if (row < 0) return {};
    if (run < 0) run = results.base->currentRun;
    const int column = results.GetRunColumn("Tps_chrono", run), before = results.GetCellInt(row, column);
    ChangeTimes(results, row, [&] {
        results.SetCellInt(row, column, time);
        const int entered = results.GetRunColumn("Modif_manuel", run); // a round that stands in for a run has none
        manual ? results.SetCellString(row, entered, "X") : results.SetCellNull(row, entered);
    });
    return {row, before};
}

void RecomputeBib(CSqlTableChrono& results, int row)
{
    ChangeTimes(results, row, [] {});
}

void ComputeTotalTimes(CSqlTableChrono& results, int nbRuns)
{
    const Runs runs(results, nbRuns);
    for (int row = 0; row < results.GetNbRows(); ++row) runs.Compute(results, row);
    SetTotalsOfStages(results, nbRuns);
}

TimeRange RangeOfOthers(const CSqlTableChrono& results, const QString& column, int bib)
{
    TimeRange range;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int time = results.GetCellInt(row, column);
        if (time <= 0 || results.GetCellInt(row, "Dossard") == bib) continue;
        range.best = range.best == 0 ? time : std::min(range.best, time);
        range.slowest = std::max(range.slowest, time);
    }
    return range;
}

void ComputeBestTimes(CSqlTableChrono& results)
{
    const Runs runs(results);
    const int best = results.GetColumnIndex("@BEST_TIME");
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellInt(row, best, BestOfRuns(Runs::Values(results, row, runs.times)));
}

void ComputeBest2Time(CSqlTableChrono& results)
{
    const Runs runs(results);
    const int sum = results.GetColumnIndex("Best2Time");
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellInt(row, sum, SumOfBestTwo(Runs::Values(results, row, runs.times)));
}
