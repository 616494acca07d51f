#include "timing/impulses/NetTime.h"
#include "core/Number.h"
#include "data/values/Chrono.h"

int TimeBetween(int from, int to)
{
    const qint64 time = qint64(to) - from;
    return Saturated(time < -millisecondsPerDay / 2 ? time + millisecondsPerDay : time);
}

int NetTime(int start, int finish, int precision)
{
    if (start <= 0 || finish <= 0) return ChronoNone;
    const int step = precision == 1 || precision == 100 || precision == 1000 ? precision : 10;
    return std::max(TimeBetween(start, finish), 0) / step * step;
}

int SplitTime(int start, int passage, int precision)
{
    return precision < 2 ? NetTime(start, passage, 1) : RoundToStep(NetTime(start, passage, 10), precision);
}

bool EndsRun(int finish) { return finish == ChronoAbandon || finish == ChronoDisqualified; }

int RunResult(int start, int finish, int precision)
{
    if (EndsRun(finish)) return finish;
    return start == ChronoAbsent ? start : NetTime(start, finish, precision);
}
