#pragma once
#include <functional>
#include <QDateTime>

/// What time it is. Logic that needs it receives a clock, so that a test can decide it.
using Clock = std::function<QDateTime()>;

inline QDateTime SystemClock() { return QDateTime::currentDateTime(); }
