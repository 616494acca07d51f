#include "devices/port/ContactWatcher.h"
#include <pthread.h>

bool AskForRealTime()
{
    const sched_param lowest{sched_get_priority_min(SCHED_FIFO)}; // the system's own threads bring the interrupts
    return pthread_setschedparam(pthread_self(), SCHED_FIFO, &lowest) == 0;
}

ContactWatcher::ContactWatcher(
    std::unique_ptr<LineSource> source, const ModemLines& atRest, ContactWiring wiring, Receiver receiver)
    : source(std::move(source)), thread(&ContactWatcher::Watch, this, atRest, wiring, std::move(receiver))
{}

ContactWatcher::~ContactWatcher()
{
    isEnding = true;
    source->Interrupt();
    thread.join();
}

void ContactWatcher::Watch(const ModemLines& atRest, ContactWiring wiring, const Receiver& receiver)
{
    AskForRealTime();
    for (ModemLines known = atRest; source->Wait(known);) {
        const Stamp stamp = StampNow(); // first: a USB adapter takes a millisecond to tell its lines
        const auto lines = source->Read();
        if (!lines) break;
        for (const char channel : FiredChannels(wiring, atRest, known, *lines)) receiver.impulse(channel, stamp);
        known = *lines;
    }
    if (!isEnding) receiver.lost();
}
