#pragma once
#include "timing/run/TimedRun.h"

/// What the operator corrects in a sequence. Each answers false only when the database refused.

bool EditBib(TimedRun& run, Channel channel, int seq, const QString& text);
bool EditTime(TimedRun& run, Channel channel, int seq, const QString& text);
bool CancelLastBib(TimedRun& run, Channel channel);
bool ValidateFinish(TimedRun& run, int seq);
