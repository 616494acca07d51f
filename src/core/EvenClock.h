#pragma once
#include "core/Clock.h"

/// The computer's hour as it is now, and from then on only as much later as time has passed. The network may set the
/// computer's clock in the middle of a race, and summer time may begin.
Clock EvenClock(const Clock& computer = SystemClock);

/// When this computer was switched on, by the hour of a clock. If that changes before it is switched off, somebody has
/// set the computer's clock by as much.
struct SwitchedOn {
    SwitchedOn() = default;
    explicit SwitchedOn(const Clock& clock);

    QString id{}; // of this time
    qint64 hour = 0;
};
