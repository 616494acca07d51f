#include "devices/port/ImpulseClock.h"

using namespace std::chrono;

qint64 ElapsedMs(Stamp start, Stamp end) { return duration_cast<milliseconds>(end - start).count(); }

void ImpulseClock::Start(int time, Stamp at)
{
    if (isSynchronised) return;
    origin = at;
    originTime = time;
}

void ImpulseClock::ResetOrigin(int time, Stamp at)
{
    origin = at;
    originTime = time;
    isSynchronised = true;
}

bool ImpulseClock::SetRateCorrection(int measured, int reference)
{
    const bool isValid = measured >= 1 && reference >= 1;
    rateMeasured = isValid ? measured : 1;
    rateReference = isValid ? reference : 1;
    return isValid;
}

qint64 ImpulseClock::TimeOf(Stamp stamp) const
{
    __extension__ using Wide = __int128; // microseconds times a count of milliseconds
    const Wide elapsed = duration_cast<microseconds>(stamp - origin).count();
    return originTime + floor<milliseconds>(microseconds(qint64(elapsed * rateReference / rateMeasured))).count();
}
