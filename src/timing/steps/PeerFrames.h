#pragma once
#include "devices/link/InfoTrameTCPIP.h"
#include "timing/run/TimedRun.h"

/// What another computer of the event sends: its impulses, its penalties, and its requests for times.
void AskForWords(TimedRun& run); // what was said there while they were not linked
void DispatchFrame(TimedRun& run, const CInfoTrameTCPIP& frame);
