#include "views/InputAge.h"
#include <chrono>
#include <QCoreApplication>
#include <QInputEvent>
#include <QPointer>

namespace {

struct LastInput : QObject {
    LastInput() : QObject(qApp) { qApp->installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonRelease)
            time = static_cast<QInputEvent*>(event)->timestamp();
        return false;
    }

    quint64 time = 0;
};

}

// Desktops stamp their events with the clock that counts since the machine was started, in 32 bits. Another one, or a key
// that a program made, is of no use.
int GetInputAge()
{
    using namespace std::chrono;
    static QPointer<LastInput> input;
    if (!input) input = new LastInput;
    constexpr quint32 longest = 60000;
    const quint32 now = quint32(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
    const quint32 age = now - quint32(input->time);
    return input->time == 0 || age > longest ? 0 : int(age);
}
