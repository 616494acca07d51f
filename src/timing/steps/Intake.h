#pragma once
#include "timing/steps/Change.h"

/// From an impulse to its sequence. Its row is committed first and alone, then what follows from it. One that the database
/// refuses waits in a file and is tried again; one that comes during an edit is stored, and waits to be shown.

/// Calls `answer` as soon as the impulse is on a disk, or was dropped on purpose. Without a bib it takes that of its box.
void AddImpulse(TimedRun& run, Sequence row, const std::function<void()>& answer = [] {}, bool takesBib = true);

void AddManualImpulse(TimedRun& run, Channel channel, int time, bool isSecondClick);
void MarkStatus(TimedRun& run, int status, Channel channel);
void RefuseStatus(TimedRun& run, const QString& bib, Channel passed); // the boat has started, or finished

void EnterImpulse(Change& change, const Impulse& impulse);

bool StorePending(TimedRun& run, const std::function<void()>& answer = {}); // one try; false when refused
void FlushPending(TimedRun& run);                                           // now, or as soon as the database lets it
void TakeUpPending(TimedRun& run);                                          // what an earlier session left in the file
bool CatchUp(TimedRun& run); // impulses and corrections, whatever editor is open; false when some still wait
