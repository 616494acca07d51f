#include "core/EvenClock.h"
#include <ctime>
#include <QSysInfo>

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

SwitchedOn::SwitchedOn(const Clock& clock) : id(QSysInfo::bootUniqueId())
{
    const QDateTime now = clock(); // as it is shown: the time zone may be what was wrong
    hour = QDateTime(now.date(), now.time(), Qt::UTC).toMSecsSinceEpoch() - MillisecondsSinceBoot();
}
