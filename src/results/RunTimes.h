#pragma once
#include "results/Penalties.h"
#include <span>

/// Times of runs and totals, in milliseconds: above 0 a time, 0 none yet, below 0 a status (data/values/Chrono.h).

// ---- The rules

int RunTime(int raw, int penalty);           // with its penalty in seconds; none while that is -1, not known
int SumOfRuns(std::span<const int> runs);    // the first run without a time decides
int BestOfRuns(std::span<const int> runs);   // without any time, what the first run says
int SumOfBestTwo(std::span<const int> runs); // 0 without two times
bool HasRaced(int time);                     // it has a time or a status, and was not only absent

/// What a person entered for a boat stands, whatever is measured, repeated, received or rebuilt. Only an absence or an
/// abandon gives way, to a time: the boat is there after all.
bool Stands(int entered, int measured);

// ---- On the results of a race

/// Takes the time at the finish line, before penalties, or a status: every time and rank that depends on it follows.
/// A run of -1 is the current one.
Replaced SetRunTime(CSqlTableChrono& results, int bib, int run, int time, bool manual = false);
void RecomputeBib(CSqlTableChrono& results, int row); // the same after any other change to the times of a boat

struct TimeRange {
    int best = 0, slowest = 0; // 0 if no boat has a time
};
TimeRange RangeOfOthers(const CSqlTableChrono& results, const QString& column, int bib);

void ComputeTotalTimes(CSqlTableChrono& results, int nbRuns = -1); // of every boat, with the run times; -1: all runs
void ComputeBestTimes(CSqlTableChrono& results);                   // @BEST_TIME
void ComputeBest2Time(CSqlTableChrono& results);                   // Best2Time, when a report added that column
