#include "timing/run/WaitingWork.h"
#include <QTimer>

void WaitingWork::Do(Step step)
{
    steps.push_back(std::move(step));
    if (steps.size() > 1) return;
    for (; !steps.empty(); steps.pop_front()) {
        sinceStepBegan.start();
        steps.front()();
        afterEach();
    }
}

void WaitingWork::Store(Write write)
{
    Do([this, write = std::move(write)] {
        refused.push_back(write);
        KeepTrying();
    });
}

bool WaitingWork::StoreRefused()
{
    while (!refused.empty() && refused.front()()) refused.pop_front();
    return refused.empty();
}

void WaitingWork::KeepTrying()
{
    if (willTryAgain || StoreRefused()) return;
    willTryAgain = true;
    Later([this] {
        willTryAgain = false;
        KeepTrying();
    });
}

void WaitingWork::Later(Step step, int shortest)
{
    const int pause = int(std::clamp<qint64>(4 * sinceStepBegan.elapsed(), shortest, 15000));
    QTimer::singleShot(pause, &timers, [this, step = std::move(step)] { Do(step); });
}
