// How late a contact is stamped while the thread of the windows is blocked and every core is busy, beside a bare thread
// that is woken in the same way.
#include "Bench.h"
#include "data/OrpaDoc.h"
#include "devices/DeviceLink.h"
#include "devices/ScriptedLines.h"
#include "PseudoTerminal.h"
#include <future>
#include <QCoreApplication>

using namespace std::chrono_literals;

namespace {

constexpr int nbSeconds = 5, contactsASecond = 500;

struct Contact {
    void Pulse()
    {
        closed.push_back(StampNow());
        lines.Toggle({Cts});
        std::this_thread::sleep_for(250'000us / contactsASecond);
        lines.Toggle({Cts});
        std::this_thread::sleep_for(250'000us / contactsASecond);
    }

    double LateMs() const
    {
        Require(stamped.size() == closed.size(), "a stamp for each contact");
        std::vector<double> delays;
        for (size_t i = 0; i < closed.size(); ++i) delays.push_back((stamped[i] - closed[i]) / 1.0ms);
        return Percentile(delays, 99);
    }

    ScriptedLines lines;
    std::vector<Stamp> closed, stamped;
};

std::vector<std::jthread> KeepCoresBusy()
{
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
        threads.emplace_back([](const std::stop_token& stop) {
            while (!stop.stop_requested()) {}
        });
    return threads;
}

}

void Measure()
{
    qputenv("TRIAL_CODE", DeviceCode::ContactBox);
    const PseudoTerminal box;
    Contact ours, bare;
    DeviceLink link({1, "tests/Trial/Trial.so", "COM3"}, DeviceLink::OnLine);
    link.findLines = [&](int) { return ours.lines.Source(); };
    QObject::connect(&link, &DeviceLink::RecordReceived, [&](auto, Stamp stamp) { ours.stamped.push_back(stamp); });
    Require(link.Open() && link.IsInImpulseMode(), "impulse mode");

    const auto source = bare.lines.Source();
    auto isRealTime = std::async(std::launch::async, [&] {
        const bool isGranted = AskForRealTime();
        while (source->Wait({}))
            if (const Stamp stamp = StampNow(); source->Read()->at(Cts).isOn) bare.stamped.push_back(stamp);
        return isGranted;
    });

    const auto busy = KeepCoresBusy();
    for (int second = 0; second < nbSeconds; ++second) {
        std::jthread([&] {
            AskForRealTime(); // as an interrupt, it is never held up between its clock and its contact
            for (int i = 0; i < contactsASecond; ++i)
                for (Contact* contact : {&ours, &bare}) contact->Pulse();
        }).join();
        QCoreApplication::processEvents();
    }
    for (Contact* contact : {&ours, &bare}) contact->lines.WaitUntilSeen();
    source->Interrupt();
    QCoreApplication::processEvents();

    const bool isGranted = isRealTime.get();
    Report({"a contact's stamp on a busy machine, 99th percentile", ours.LateMs(), bare.LateMs()}, Ratio(1.2));
    if (isGranted) Report({"the same, with real-time priority granted", ours.LateMs()}, AtMost(1));
}
