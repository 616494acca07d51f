#pragma once
#include "results/SqlTableChrono.h"

/// Which run of a race is to be timed next, in a table that holds every boat. On line a boat has its result with its time,
/// else with its penalties too. 0: that is not clear, and in a wrong one starts would take the times of other boats.
int FindRunToTime(const CSqlTableChrono& results, bool isOnLine);

bool HasBoatsToTime(const CSqlTableChrono& results, int run); // that start there, and have neither a time nor a status
bool HasAllResults(const CSqlTableChrono& results, int run);  // each boat its time and its penalties, or a status
int GetLastRunBegun(const CSqlTableChrono& results);          // also by its starts alone; at least the first

/// "Manche 1 : 70 bateaux sur 72 ont un temps". Run 0: the last one that has begun.
QString DescribeRunToTime(const CSqlTableChrono& results, int run, bool isOnLine);
