#pragma once
#include "timing/run/TimedRun.h"

/// A knock-out: each round stands in for the run of its number.

QSet<QString> FindBeaten(const TimedRun& run); // who is out before this round, by bib

/// Other windows would take the start of a second lane for an intermediate passage.
void TellLane(TimedRun& run, const Sequence& start);

/// The results and the reports know the runs of the race, so a round beyond them adds one. When nobody has started there,
/// it goes again: with a run more, no boat would have a total.
bool FitNbRuns(TimedRun& run, int round); // within a transaction; false when the database refused
