#include "ui/Keys.h"
#include <QCoreApplication>
#include <QPointer>

namespace {

struct LastRelease : QObject {
    LastRelease() : QObject(qApp) { qApp->installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyRelease) return false;
        key = static_cast<QKeyEvent*>(event)->key();
        time = static_cast<QKeyEvent*>(event)->timestamp();
        return false;
    }

    int key = 0;
    quint64 time = 0;
};

}

// X repeats a key by a release and a press of the same instant. Qt only sees that when both have come in one read, which
// on a busy computer is every other time.
bool IsHeldKey(const QKeyEvent& press)
{
    static QPointer<LastRelease> release;
    if (!release) release = new LastRelease;
    return press.isAutoRepeat() ||
           (release->time != 0 && release->time == press.timestamp() && release->key == press.key());
}
