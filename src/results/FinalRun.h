#pragma once
#include "results/SqlTableChrono.h"

/// In a competition of type "Finale" with several runs the last one is the final, for the best of each category in the
/// first. Their time there is their total, which alone ranks them, unless the user has chosen that the runs add up; who was
/// eliminated follows, by his first run. Until a category has begun its final, the runs so far are its total.

bool IsTypeFinale(const CBase& race);  // also with one run, which is then the final
bool HasFinal(const CBase& race);      // it is such a competition
bool LastRunCounts(const CBase& race); // the total of its finalists is the last run
bool BestRunCounts(const CBase& race); // the total is the best run

bool ChoosesFinalists(const CBase& race); // else everybody is one

/// Equal times share their place, so a tie at the cut goes on whole.
constexpr bool IsQualified(int place, int count) { return place >= 1 && place <= count; }

bool IsEliminated(const CSqlTable& results, int row);
bool KeepFinalists(CSqlTableChrono& results, int run); // false: everybody starts in that run

/// A correction of the run before changes the finalists of a category until its final has begun. So whoever stores a first
/// result there also keeps who was to start, within the same transaction; false when the database refused.
bool KeepStarters(const CSqlTableChrono& results, int run, const std::vector<int>& bibs); // that get a time or a status

// For the table itself
void AddFinalColumns(CSqlTableChrono& results);
void ReadStarters(CSqlTableChrono& results); // as they are stored, before the start ranks are found anew

/// Where a race has stages, a final's or the rounds of a knock-out: tells how far each boat came, in a table that holds
/// every boat, and sets the totals.
void SetTotalsOfStages(CSqlTableChrono& results, int nbRuns = -1); // so far; -1: all
int GetStage(const CSqlTableChrono& results, int row, int run,
    bool asJudged = true); // the higher, the further, also among the boats of one round; 0 without stages
