#pragma once
#include <QObject>

/// Runs once the present event is over, unless the owner is gone by then: for a menu or a dialog that answers a click
/// which a grid is still handling, or that must wait until its window is there.
inline void Later(QObject* owner, auto run) { QMetaObject::invokeMethod(owner, std::move(run), Qt::QueuedConnection); }
