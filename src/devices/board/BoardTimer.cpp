#include "devices/board/BoardTimer.h"
#include "core/Number.h"
#include <QDeadlineTimer>

QDateTime SteadyClock() { return QDateTime::fromMSecsSinceEpoch(QDeadlineTimer::current().deadline(), Qt::UTC); }

BoardTimer::BoardTimer(Clock clock) : clock(std::move(clock))
{
    timer.setSingleShot(true);
    timer.setTimerType(Qt::PreciseTimer);
    timer.callOnTimeout([this] { Poll(); });
}

void BoardTimer::Start(qint64 milliseconds, std::function<void()> run)
{
    due = Now() + milliseconds;
    action = std::move(run);
    timer.start(Saturated(std::max<qint64>(milliseconds, 0)));
}

void BoardTimer::Stop()
{
    action = nullptr;
    timer.stop();
}

void BoardTimer::Poll()
{
    if (!action) return;
    if (const qint64 left = due - Now(); left > 0) timer.start(Saturated(left));
    else std::exchange(action, nullptr)();
}
