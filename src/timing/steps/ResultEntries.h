#pragma once
#include "timing/race/Gates.h"
#include "timing/run/TimedRun.h"

/// What is entered for a boat directly, beside its sequences. Each answers false only when the database refused; a bib
/// that is not among the results changes nothing, except by its status.

bool SetBibStatus(TimedRun& run, const QString& bib, int status);
bool SetBibTime(TimedRun& run, int bib, int time);
bool SetBibSplit(TimedRun& run, int bib, int time); // at the point that the run prompt chose
Gates GetGates(const TimedRun& run);
bool SetBibPenalty(TimedRun& run, int bib, int total);
bool EmptyBibPenalty(TimedRun& run, int bib);
bool SetBibGates(TimedRun& run, const std::vector<LastWords::Word>& gates); // of one boat, one at least
bool SetBoatName(TimedRun& run, int bib, const QString& name);

/// A time or a status that a person decided, so many milliseconds ago when it is known late; 0 takes back the one before it,
/// else what a key or an impulse gave.
bool EnterTime(TimedRun& run, const QString& bib, int time, int age = 0);
Entry MakeEntry(const TimedRun& run, const QString& bib, int time, int age); // for that
void SetPeerTime(TimedRun& run, const QString& bib, int time, int age);      // by another computer
enum class TakenBack { Entry, Passage }; // what a person decided, or a status of a key and a passage with it
bool TakeBack(TimedRun& run, const QString& bib, TakenBack what, int age = 0);
bool LearnDecision(TimedRun& run, int bib, int time, int age); // the same, as another computer tells it (LateFrame)
