#pragma once
#include "plugins/Driver.h"
#include "timing/run/TimedRun.h"

/// What the timing device tells: it is acted on, answered, and an impulse is echoed to the other computers.
void DispatchRecord(TimedRun& run, const TimingRecord& record, SynchroReceiver::Stamp stamp);
