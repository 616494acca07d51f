#pragma once
#include "results/SqlTableChrono.h"

/// In a race by elimination each run is a round, and in the next one only those start who have beaten others. Who went
/// further is ahead, and the total of a boat is its time in its last round.

bool IsKnockOut(const CBase& race);
bool MarkKnockOut(const CBase& race, bool isKnockOut); // false when the database refused
bool FollowKnockOut(
    const CBase& race, bool isKnockOut, int nbRuns); // the same as another computer has it, with its runs

// For the table itself
void AddRoundColumns(CSqlTableChrono& results);
void ReadStartsOfRounds(CSqlTableChrono& results); // who raced against whom
QString GetStartColumn(int round);                 // the hour of day
void SetTotalsOfRounds(CSqlTableChrono& results);  // and how far each boat came, while the table holds all of them

/// The higher, the further a boat came. As judged, those are last in their round who may still win or lose by a penalty that
/// is not told yet: they have no total.
int GetStageOfKnockOut(const CSqlTable& results, int row, bool asJudged);
int GetStageInRound(const CSqlTableChrono& results, int row, int round); // 2: raced on, 1: for the places, 0: neither
int GetLastContest(const CSqlTable& results, int row); // the same for all who raced for the same places; 0: none yet

std::vector<bool> FindBeaten(
    const CSqlTableChrono& results, int round); // in the rounds before, by row; and who stayed away from the last one
bool IsInRound(const CSqlTableChrono& results, int row, int round); // it has a result there, or is still expected
