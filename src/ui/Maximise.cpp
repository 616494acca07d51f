#include "ui/Maximise.h"
#include <QtWidgets>

namespace {

// GNOME maximises no window of X before it stands on the screen.
class OnceExposed : public QObject {
    using QObject::QObject;
    bool eventFilter(QObject* handle, QEvent* event) override
    {
        if (event->type() != QEvent::Expose || !static_cast<QWindow*>(handle)->isExposed()) return false;
        handle->removeEventFilter(this);
        static_cast<QWidget*>(parent())->setWindowState(Qt::WindowMaximized);
        deleteLater();
        return false;
    }
};

}

void ShowMaximised(QWidget& window)
{
    const bool opens = !window.isVisible();
    window.showMaximized();
    if (opens) window.windowHandle()->installEventFilter(new OnceExposed(&window));
}
