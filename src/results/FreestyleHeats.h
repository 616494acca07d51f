#pragma once
#include "results/SqlTableChrono.h"
#include <span>

/// A freestyle race goes through heat levels, from 32, 16 ... down to the final, 1. At each, the boats of a category stand
/// in heats, with a start rank and the colour of their bib.

// ---- The rules

/// The heat of a placement, both counted from 0 and 1; a short heat is the last, or the first when reversed.
int HeatOf(int placement, int boats, int boatsPerHeat, bool reversed);

struct FreestyleScore {
    std::optional<double> total;
    int tieBreak = 0; // among equal totals the larger comes first; below 1 there is none
    bool absent = false;
};
bool SharesPlace(int tieBreak, int before); // with the boat before, whose total is the same

/// Places by total: equal ones share theirs unless different tie values part them. 0 for who has none, -1 for a negative
/// total.
std::vector<int> PlacesByScore(std::span<const FreestyleScore> scores);

// ---- On the results of a race

/// Keeps other stations from drawing and judging the current competition until the transaction ends, and waits for those
/// that are at it.
void TakeFreestyleTurn(CBase& base);

/// Draws the heats of a level as long as nobody was judged there, stores them, and takes the boats out of the table that
/// have no place at the level. Below 1 it is the current one. Answers false, with nothing stored, where heats would change
/// outside a transaction: take a turn, and load the results anew.
bool ManageFreestyleHeats(CSqlTableChrono& results, Random random, int level = 0);
QString DescribeUndecided(
    const CSqlTableChrono& results); // what the level before left open, and what to do; else empty

/// The places of a category at a level, or in one of its runs: in Cltc<level> or Cltc<level>_<run>. Answers that of a
/// boat, -1 without one.
int RankFreestyleCategory(
    CSqlTableChrono& results, const QString& category, int level, int run = -1, const QString& boat = {});
void RankFreestyleLevel(CSqlTableChrono& results, int level, int run = -1); // all categories
void RankFreestyleLevels(CSqlTableChrono& results);                         // all levels with all their runs
void RankFreestyleOverall(CSqlTableChrono& results);                        // Cltc: finalists first
