#include "devices/link/FrameDelays.h"
#include <chrono>

static constexpr int usual = 250, longest = 15000; // then the connection is broken: it is the clock that has changed

// The clocks go round after some weeks.
static qint32 Subtract(qint32 one, qint32 other) { return qint32(quint32(one) - quint32(other)); }

qint32 FrameDelays::GetClock()
{
    using namespace std::chrono;
    return qint32(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void FrameDelays::Take(const QString& name, qint32 sent, qint32 now)
{
    constexpr int steady = 10000; // so long they differ by less than a millisecond
    const bool isNew = !stations.contains(name);
    Station& station = stations[name];
    station.sent = sent;
    const qint32 difference = Subtract(now, sent), drift = Subtract(now, station.compared) / steady;
    const qint32 delay = Subtract(difference, station.difference) - drift;
    if (!isNew && delay >= 0 && delay <= longest) return;
    station.difference = difference;
    station.compared = now;
}

int FrameDelays::Get(const QString& name, qint32 now) const
{
    const auto station = stations.constFind(name);
    if (station == stations.cend()) return 0;
    const qint32 delay = Subtract(Subtract(now, station->sent), station->difference);
    return delay > usual ? delay : 0;
}
