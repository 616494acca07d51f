#pragma once
#include "results/SqlTableChrono.h"
#include <span>

/// Ranks: 1 is the best, equal times share the best of their places (1, 2, 2, 4), and who has no time has none (-1).

struct Ranks {
    std::vector<int> overall, inGroup;
};
Ranks RanksOf(std::span<const int> times, std::span<const int> groups); // groups count from 0

// ---- On the results of a race. Run -1 is the total

void ComputeRankings(CSqlTableChrono& results); // every time and every rank
void ComputeBestRun(CSqlTableChrono& results);  // @BEST_TIME, @BEST_TIME_CLT, @BEST_TIME_CLTC

void ComputeRawRank(CSqlTableChrono& results, int run);       // Clt_chrono<run> from Tps_chrono<run>
void ComputeRank(CSqlTableChrono& results, int run);          // Clt<run> from Tps<run>
void ComputeCategoryRanks(CSqlTableChrono& results, int run); // Cltc<run> from Tps<run>

void SortByTime(CSqlTableChrono& results, int run);
void ApplyFilterAndRank(CSqlTableChrono& results); // keeps the boats that the user chose to see
void CloseUpRanks(CSqlTableChrono& results);       // Clt and Clt<run>, once boats have left

// The catalogue's tables EmbarcationEvenement and CritereEvenement: the boat types and categories of the race.
void BuildBoatTypeList(const CSqlTableChrono& results);
void BuildCategoryList(CSqlTableChrono& results);

// ---- For the table itself

/// A time and its ranks; one whose column is -1 is left out.
struct RankColumns {
    int time, rank, categoryRank;
};
void AddBestRunColumns(CSqlTableChrono& results);
std::vector<RankColumns> GetRankColumns(const CSqlTableChrono& results); // of all runs, the totals and the best run
void RankTimes(CSqlTableChrono& results, const std::vector<RankColumns>& columns);
void RankAllTimes(CSqlTableChrono& results);

/// The same after the times of one boat changed: much faster, unless rows were removed since the last full ranking.
struct TimeChange {
    RankColumns columns;
    int before;
};
void MoveInRanks(CSqlTableChrono& results, int row, const std::vector<TimeChange>& changes);
