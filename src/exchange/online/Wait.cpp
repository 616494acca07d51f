#include "exchange/online/Wait.h"
#include <QTimer>

bool Wait::Until(const std::function<bool()>& isOver)
{
    QTimer silence;
    silence.setSingleShot(true);
    QObject::connect(&silence, &QTimer::timeout, &loop, &QEventLoop::quit);
    while (!isOver()) {
        isWoken = false;
        silence.start(patience);
        loop.exec(); // returns at once when the program is ending
        if (!isWoken) return isOver();
    }
    return true;
}

void Wait::Wake()
{
    isWoken = true;
    if (loop.isRunning()) loop.quit();
}
