#pragma once
#include "timing/run/TimedRun.h"

/// The times of the first ten boats on course; that of the very first goes to the boards and the other computers.
void UpdateRunningTimes(TimedRun& run);
