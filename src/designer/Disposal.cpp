#include "designer/Disposal.h"
#include <QtWidgets>

// A handler that waits runs an event loop of its own, within the program's.
static void DeleteOutsideInnerLoops(QWidget* window)
{
    if (QThread::currentThread()->loopLevel() <= 1) window->deleteLater();
    else QTimer::singleShot(1000, window, [window] { DeleteOutsideInnerLoops(window); });
}

void DisposeOf(std::unique_ptr<QWidget> window)
{
    if (!window) return;
    for (QWidget* child : window->findChildren<QWidget*>())
        if (child->isWindow()) child->hide();
    window->hide();
    DeleteOutsideInnerLoops(window.release());
}
