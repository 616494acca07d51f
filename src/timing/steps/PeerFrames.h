#pragma once
#include "devices/link/InfoTrameTCPIP.h"
#include "timing/run/TimedRun.h"

/// What another computer of the event sends: its impulses, its penalties, and its requests for times.
void DispatchFrame(TimedRun& run, const CInfoTrameTCPIP& frame);
