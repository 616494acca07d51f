#pragma once
#include <deque>
#include <functional>
#include <QElapsedTimer>
#include <QObject>

/// What a timing window has to do, first in, first out: records, keys, frames and edits. No step runs inside another,
/// whatever a driver, a board or a grid calls back, and none runs once this object is gone.
///
///     work.Do([=] { Dispatch(record); });
///     work.Store([=] { return TryTransaction(driver, ...); });
class WaitingWork {
public:
    using Step = std::function<void()>;
    using Write = std::function<bool()>; // false: the database refused, and nothing has changed

    explicit WaitingWork(Step afterEach = [] {}) : afterEach(std::move(afterEach)) {}

    void Do(Step step); // at once, or when those before it are done
    bool IsRunning() const { return !steps.empty(); }

    /// The same for a write. One that is refused is tried again until it is stored; later writes wait behind it, steps
    /// go on.
    void Store(Write write);
    int GetNbRefused() const { return int(refused.size()); }
    bool StoreRefused(); // within a step: tries them now; true when none is left

    /// Within a step: after a pause that leaves the window most of its time, however long it took.
    void Later(Step step, int shortest = 200);

private:
    void KeepTrying();

    Step afterEach;
    std::deque<Step> steps; // the first is running
    std::deque<Write> refused;
    bool willTryAgain = false;
    QElapsedTimer sinceStepBegan;
    QObject timers;
};
