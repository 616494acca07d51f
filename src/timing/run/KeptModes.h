#pragma once
struct TimedRun;

/// The lights, the delays, the modes and the device's hour of a run stand in a file beside its waiting impulses, since its
/// window may be opened again while boats are on course.

void KeepModes(TimedRun& run); // when they have changed
void TakeUpModes(TimedRun& run);
void ForgetClock(TimedRun& run); // an emptied run begins anew with the computer's hour, or with that of its device

/// Another computer has begun the run, and the next impulse may be a boat. False when a person has opened a light already.
bool OpenLights(TimedRun& run);
