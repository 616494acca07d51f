#include "ui/BesideModal.h"
#include <QtWidgets>

// A modal dialog blocks all windows but its own. When it closes, the one below it may still stand.
void StandBesideModalDialog(QWidget& window)
{
    QWidget* dialog = QApplication::activeModalWidget();
    if (!window.isVisible() || (dialog && window.windowHandle()->isAncestorOf(dialog->windowHandle()))) return;
    window.windowHandle()->setTransientParent(dialog ? dialog->windowHandle() : nullptr);
    if (!dialog) return;
    const auto onceAndLater = Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection);
    QObject::connect(
        dialog->windowHandle(),
        &QWindow::visibleChanged,
        &window,
        [&window] { StandBesideModalDialog(window); },
        onceAndLater);
}
