#pragma once
#include "devices/port/LineSource.h"
#include <condition_variable>
#include <deque>

/// Modem lines that a test changes, since a pseudo terminal has none. The watching thread sees each state in turn.
///
///     link.findLines = [&](int) { return lines.Source(); };
///     lines.Toggle({Cts, Dsr});
class ScriptedLines {
public:
    std::unique_ptr<LineSource> Source() { return std::make_unique<Watched>(*this); }

    void Toggle(std::initializer_list<ModemLineName> names)
    {
        for (const ModemLineName name : names) latest[name] = {!latest[name].isOn, latest[name].changes + 1};
        Push(latest);
    }

    void Unplug() { Push(std::nullopt); }

    /// Blocks, as a busy window does, until the watching thread is done with every state.
    void WaitUntilSeen()
    {
        Push(latest);
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return states.empty(); });
    }

private:
    class Watched : public LineSource {
    public:
        explicit Watched(ScriptedLines& script) : script(script), seen(script.latest) {}
        std::optional<ModemLines> Read() override { return seen; }

        bool Wait(const ModemLines&) override
        {
            std::unique_lock lock(script.mutex);
            script.changed.wait(lock, [this] { return isInterrupted || !script.states.empty(); });
            if (isInterrupted) return false;
            seen = script.states.front();
            script.states.pop_front();
            script.changed.notify_all();
            return true;
        }

        void Interrupt() override
        {
            const std::lock_guard lock(script.mutex);
            isInterrupted = true;
            script.changed.notify_all();
        }

    private:
        ScriptedLines& script;
        std::optional<ModemLines> seen;
        bool isInterrupted = false;
    };

    void Push(std::optional<ModemLines> state)
    {
        std::unique_lock lock(mutex);
        states.push_back(state);
        lock.unlock();
        changed.notify_all();
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::optional<ModemLines>> states;
    ModemLines latest;
};
