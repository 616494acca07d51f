#pragma once
#include "results/SqlTableChrono.h"

/// Writes what was computed back to the database. Each of these writes all or, answering false, nothing; several can be
/// joined in a transaction of the caller.
///
///     Transaction transaction(base.driver);
///     if (SaveResults(results) && SaveRunResults(results, 1)) transaction.Commit();

bool SaveResults(CSqlTableChrono& results); // ranks, points and total of each boat; sorts the rows by total
bool SaveRowResult(const CSqlTableChrono& results, int row);
bool SaveResultsByColumns(const CSqlTableChrono& results, int time, int rank, int categoryRank); // total from others
bool SaveRunResults(const CSqlTableChrono& results, int run);
bool SaveRunStart(const CSqlTableChrono& results, int run); // start rank and time of each boat

/// Only these columns of a boat's run, which is made when it is not there: others may be timing it.
bool SaveRunColumns(const CSqlTableChrono& results, int row, int run, std::initializer_list<const char*> columns);

/// Makes the totals (run below 1) or one run of this race a run of another competition, where boats are registered as
/// needed. With points, each gets those of its place in the other competition's grid.
bool CopyResultsToChallenge(const CSqlTableChrono& results, int run, int targetRun, int competition, bool withPoints);
