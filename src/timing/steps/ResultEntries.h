#pragma once
#include "timing/run/TimedRun.h"

/// What is entered for a boat directly, beside its sequences. Each answers false only when the database refused; a bib
/// that is not among the results changes nothing, except by its status.

bool SetBibStatus(TimedRun& run, const QString& bib, int status);
bool EnterTime(TimedRun& run, const QString& bib, int time); // 0: what its sequences give holds again
bool SetBibTime(TimedRun& run, int bib, int time);
bool SetBibSplit(TimedRun& run, int bib, int time); // at the point that the run prompt chose
bool SetBibPenalty(TimedRun& run, int bib, int total);
bool SetBibGates(TimedRun& run, int bib, const std::vector<JudgedGate>& gates); // one at least
bool SetBoatName(TimedRun& run, int bib, const QString& name);
