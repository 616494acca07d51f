#pragma once
#include "results/SqlTableChrono.h"

/// In a competition of type "Finale" with several runs the last one is the final, for the best of each category in the
/// first. Its total is their time in the final, which alone ranks them; who was eliminated follows, by his first run. Until
/// a category has begun its final, the first run is its total.

bool LastRunCounts(const CBase& race); // it is such a final
bool BestRunCounts(const CBase& race); // the total is the best run

bool ChoosesFinalists(const CBase& race); // else everybody is one

inline constexpr const char* eliminatedColumn = "@DEMI_FINALE"; // 1: the boat came no further
bool IsEliminated(const CSqlTable& results, int row);

/// Where a race has stages, a final's or the rounds of a knock-out: tells how far each boat came, in a table that holds
/// every boat, and sets the totals.
void SetTotalsOfStages(CSqlTableChrono& results);
int GetStage(
    const CSqlTableChrono& results, int row, bool asJudged = true); // the higher, the further; 0 without stages
