#pragma once
#include "core/Clock.h"
#include <optional>

/// The time of day of the race, in milliseconds: the computer's, corrected to that of the timing device.
class RunningClock {
public:
    /// It wraps at midnight, unless it stands beside a port that stamps contacts and counts on.
    RunningClock(Clock computer, bool countsOn);

    int Now() const;
    void Set(int time);
    void Follow(int impulse, bool isOld = false); // of the device, which may come late; old: it tells no new hour

    /// The device's may have been set, also back: its next impulse tells it, and until then the known one stays.
    void AwaitHour(bool awaits) { awaitsHour = awaits; }

    /// How much later than usual an impulse was told. None: the device was not heard since it, or the clock, was set.
    std::optional<int> GetLateness(int impulse) const;
    void Trust(); // the cable is out: what is told next may be old, and nothing against this clock
    void Reset() { correction.reset(), assumed.reset(); }

    /// The correction that holds until the clock is set: after a restart, that of the former window.
    void Assume(int former) { assumed = former; }
    int GetOffset() const { return correction.value_or(assumed.value_or(0)); }
    bool IsKnown() const { return correction || assumed; }
    std::optional<int> GetCorrection() const { return correction; } // none: it was never set

private:
    Clock computer;
    bool countsOn;
    QDate firstDay;
    std::optional<int> correction, assumed;
    bool awaitsHour = false;
    std::optional<int> usualDelay; // between an impulse and this clock, which may be ahead of the device
};
