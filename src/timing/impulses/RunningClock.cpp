#include "timing/impulses/RunningClock.h"
#include "core/Number.h"
#include "timing/impulses/NetTime.h"

RunningClock::RunningClock(Clock clock, bool countsOn)
    : computer(std::move(clock)), countsOn(countsOn), firstDay(computer().date())
{}

int RunningClock::Now() const
{
    const QDateTime now = computer();
    const qint64 time =
        firstDay.daysTo(now.date()) * millisecondsPerDay + now.time().msecsSinceStartOfDay() + GetOffset();
    if (countsOn && time >= 0) return Saturated(time);
    return int((time % millisecondsPerDay + millisecondsPerDay) % millisecondsPerDay);
}

void RunningClock::Set(int time)
{
    const QDateTime now = computer();
    firstDay = now.date();
    correction = Saturated(qint64(time) - now.time().msecsSinceStartOfDay());
    usualDelay = 0;
    awaitsHour = false;
}

// The first one may be old, repeated to a computer that was started again. None comes from the future.
void RunningClock::Follow(int impulse, bool isOld)
{
    constexpr int longestDelay = 3600000; // more is no hour of today
    constexpr int jump = 1000, drift = 10;
    const int ahead = TimeBetween(Now(), impulse);
    const bool isFirst = !IsKnown() || (awaitsHour && !isOld);
    if (isFirst || (ahead > 0 && ahead < longestDelay)) {
        Set(impulse);
        if (isFirst || ahead > jump) usualDelay.reset(); // the next ones tell whether this hour was the true one
    } else {
        usualDelay = std::min(-ahead, usualDelay.value_or(-ahead) + drift);
    }
}

void RunningClock::Trust()
{
    if (IsKnown() && !usualDelay) usualDelay = 0;
}

std::optional<int> RunningClock::GetLateness(int impulse) const
{
    return usualDelay ? std::optional(TimeBetween(impulse, Now()) - *usualDelay) : std::nullopt;
}
