#include "core/EvenClock.h"
#include <ctime>

static qint64 MillisecondsSinceBoot() // also while it slept
{
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return qint64(now.tv_sec) * 1000 + now.tv_nsec / 1'000'000;
}

Clock EvenClock(const Clock& computer)
{
    const QDateTime hour = computer();
    return [begin = hour.toOffsetFromUtc(hour.offsetFromUtc()), since = MillisecondsSinceBoot()] {
        return begin.addMSecs(MillisecondsSinceBoot() - since);
    };
}
