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
}
