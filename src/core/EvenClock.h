#pragma once
#include "core/Clock.h"

/// The computer's hour as it is now, and from then on only as much later as time has passed. The network may set the
/// computer's clock in the middle of a race, and summer time may begin.
Clock EvenClock(const Clock& computer = SystemClock);
