#pragma once
#include "results/SqlTableChrono.h"

/// The start list of a run: Rang<run>, its order, and Heure_depart<run>, from the settings of the run and of its
/// categories and, after the first run, from the results of the one before. It sorts the rows. A run below 1 is the
/// current one. The profile's [BDD] GestionRang turns it off.
void ManageStartRanks(CSqlTableChrono& results, int run = 0);

/// Those of all runs, and every boat stays: a start list leaves out who has no start.
void ManageAllStartRanks(CSqlTableChrono& results);

void AssignStartTimes(CSqlTableChrono& results, int run); // of each category, in the order that Rang<run> has already

/// For a start list. Starts are counted from 00h00:00 unless a time is given, and to the results that is no time: the
/// first boat would come last, without one.
void KeepStartsAtZero(CSqlTableChrono& results);
