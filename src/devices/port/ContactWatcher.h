#pragma once
#include "devices/port/ImpulseClock.h"
#include "devices/port/LineSource.h"
#include <atomic>
#include <functional>
#include <thread>

/// The thread that stamps contacts, so that an impulse has its true time whatever the windows are doing.
/// It runs from construction to destruction.
class ContactWatcher {
public:
    struct Receiver { // both are called in that thread
        std::function<void(char channel, Stamp)> impulse;
        std::function<void()> lost;
    };

    ContactWatcher(
        std::unique_ptr<LineSource> source, const ModemLines& atRest, ContactWiring wiring, Receiver receiver);
    ~ContactWatcher();

private:
    void Watch(const ModemLines& atRest, ContactWiring wiring, const Receiver& receiver);

    const std::unique_ptr<LineSource> source;
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

/// Puts the calling thread before all ordinary ones. False where the user has no right to that.
bool AskForRealTime();
