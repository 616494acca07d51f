#pragma once
#include "results/SqlTableChrono.h"

bool HasBegun(const CSqlTableChrono& results, int run); // a boat has a result there, and was not only absent

/// How far a race has come, for the results that people read meanwhile. A freestyle has phases in place of runs, and in
/// each its own runs.
struct RaceProgress {
    int run = 0;                 // the last one in which a boat has started; 0: none
    int nbBoats = 0, nbDone = 0; // of those that are still in the race then: those that have all their results so far
    int missingIn = 0;           // the last run in which one of them has none
};
RaceProgress GetProgress(const CSqlTableChrono& results, int run = 0, int runOfPhase = 0); // or how far that one has

/// What a result says that is pinned up before the end: "Après la manche 1", "Provisoire, manche 2 : 143 / 300 bateaux".
QString DescribeProgress(const CSqlTableChrono& results, int run = 0, int runOfPhase = 0);

/// Of these boats of a freestyle category, those without a score in a run of the phase that has begun.
std::vector<int> FindUnscored(const CSqlTableChrono& results, const std::vector<int>& rows, int phase);

/// Totals and their ranks over the runs so far. Where the runs are added up nobody has a total before the last one.
void RankRunsSoFar(CSqlTableChrono& results);

/// A line on what a race whose runs are added up needs when one of them was never held; else nothing.
QString AdviseOnMissingRun(const CBase& race);
