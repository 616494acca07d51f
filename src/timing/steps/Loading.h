#pragma once
#include "timing/run/TimedRun.h"

/// The whole run at once. The stored sequences are all that a load goes by: it computes no time and writes nothing.
/// Functions that answer a bool say false only when the database refused, and have then changed nothing.

QString OpenRun(TimedRun& run); // answers why it cannot be timed
void CloseRun(TimedRun& run);
bool ClearRun(TimedRun& run, std::optional<Channel> only);
int CountCleared(const TimedRun& run); // the boats that have a start, a time or a penalty
bool RegenerateNetTimes(TimedRun& run);

/// Another computer may write into the same database: what it has added, corrected and deleted since holds here too.
bool FollowDatabase(TimedRun& run);
bool FollowBibs(TimedRun& run); // whose they are now, before anything is stored or told: an impulse waits for one query
void FollowRegistration(TimedRun& run); // with the names and the new boats

void LogEntries(TimedRun& run); // which bibs keep what a person decided

bool SetLoadedMode(TimedRun& run, Mode mode, bool isOn);      // that says what is timed, or where its rows are shown
bool SetLoadedModes(TimedRun& run, const TimingModes& modes); // the same for all of them
bool SetRound(TimedRun& run, int round);

void FillLists(TimedRun& run);          // who remains and who is on course, as the sequences say
void ForgetLastImpulses(TimedRun& run); // the next one of each channel is no bounce
void ListToBoards(TimedRun& run);
