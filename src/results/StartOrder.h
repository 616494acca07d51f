#pragma once
#include "results/SqlTableChrono.h"

/// The start list of a run: Rang<run>, its order, and Heure_depart<run>, from the settings of the run and of its
/// categories and, after the first run, from the results of the one before. It sorts the rows: by hour, as soon as a
/// category has one. A run below 1 is the current one. The profile's [BDD] GestionRang turns it off.
void ManageStartRanks(CSqlTableChrono& results, int run = 0);

/// The ranks and hours of all runs, and every boat stays: a start list leaves out who has no start.
void ManageAllStartRanks(CSqlTableChrono& results);

/// Whether the order within a category is that of the stored ranks, as in a final that came with a file. Then those that
/// are computed from them are not stored: boats that get other bibs would keep them.
bool HasGivenRanks(const CSqlTableChrono& results, int run);

/// Whether the boats of a run start one after the other from its own hour, as a file may say: no category has one.
bool StartsAsOne(const CBase& base, int run);

/// When the first boat of each category starts, of those that start by the clock, as it is stored now. None: the database
/// did not answer.
using CategoryHours = QHash<QString, int>;
std::optional<CategoryHours> ReadCategoryHours(const CBase& base, int run);

/// The Type_depart of a final in which the last of the round before starts first.
inline constexpr int reversedStart = 100;
bool HasReversedStart(const CBase& base); // as it is stored now: another window may have changed it

/// For a start list. Starts are counted from 00h00:00 unless a time is given, and to the results that is no time: the
/// first boat would come last, without one.
void KeepStartsAtZero(CSqlTableChrono& results);

/// For a start list too: leaves out the hours of a later run that were never given, or that the run before still decides.
/// On the list of that run alone they stand as soon as the one before has begun. `entrants` are all boats of its categories.
void DropUnknownStarts(CSqlTableChrono& list, const CSqlTableChrono& entrants, int listedRun = 0);
