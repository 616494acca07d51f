#include "pagelib/devices/WaitCursor.h"
#include <QCursor>
#include <QGuiApplication>
#include <QThread>

namespace tyx {

static bool HostHasWindowsHere()
{
    const auto* application = qobject_cast<QGuiApplication*>(QCoreApplication::instance());
    return application && application->thread() == QThread::currentThread() && !QGuiApplication::allWindows().isEmpty();
}

WaitCursor::WaitCursor() : shown(HostHasWindowsHere())
{
    if (shown) QGuiApplication::setOverrideCursor(Qt::WaitCursor);
}

WaitCursor::~WaitCursor()
{
    if (shown) QGuiApplication::restoreOverrideCursor();
}

}
