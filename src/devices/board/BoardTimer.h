#pragma once
#include "core/Clock.h"
#include <QTimer>

QDateTime SteadyClock(); // only good for durations: it stays as it is when the computer's hour is set

/// Does something once, when a clock has gone on by so much.
class BoardTimer {
public:
    explicit BoardTimer(Clock clock);

    void Start(qint64 milliseconds, std::function<void()> run); // in place of what it waited for
    void Stop();
    void Poll(); // the event loop does so; and so does whoever turns the clock
    qint64 Now() const { return clock().toMSecsSinceEpoch(); }

private:
    const Clock clock;
    QTimer timer;
    qint64 due = 0;
    std::function<void()> action;
};
