#pragma once
#include "results/SqlTableChrono.h"

/// The order of a list that people read at any hour of the day.

/// As OrderBy, where two kinds of keys mean more than their column:
/// - "Tps", "Tps1" ...: who still has a run to go or a gate to be judged stands behind those who have that time, by the time
///   so far, and before the statuses. In a race with stages who came further is ahead, with a status too;
/// - "@DEPART_CATEGORIE1" ...: the categories follow each other as they start in that run.
void OrderAsRead(CSqlTableChrono& results, const QString& order);

/// The columns by which it sorts: "@EN_COURSE" (of a run "@EN_COURSE2") and "@DEPART_CATEGORIE<run>".
void AddTimesSoFar(CSqlTableChrono& results, int run);
void AddCategoryStarts(CSqlTableChrono& results, int run);

// Both are false without its column.
bool IsUnderway(const CSqlTable& results, int row, int run);
bool IsAmongResults(
    const CSqlTable& results, int row, int run); // also a status, of a boat that came further than others
