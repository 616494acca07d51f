#include "ui/Sounds.h"
#include "core/LateLibrary.h"
#include "ui/Later.h"
#include <atomic>
#include <canberra.h>
#include <QApplication>
#include <thread>

namespace {

struct LibCanberra : LateLibrary {
    LibCanberra() : LateLibrary("canberra", 0)
    {
        if (isComplete) create(&context);
    }
    LATE_FUNCTION(ca_context_, create);
    LATE_FUNCTION(ca_context_, play);
    ca_context* context = nullptr;
};

bool Play(const char* name)
{
    static const auto& canberra = *new LibCanberra; // a thread may still be in it when the program ends
    return canberra.context && canberra.play(canberra.context, 0, CA_PROP_EVENT_ID, name, nullptr) == CA_SUCCESS;
}

}

// A service that hangs keeps one thread, for which nobody waits. The sounds that come meanwhile are bells.
void PlaySound(const char* name)
{
    static std::atomic<bool> isBusy = false;
    if (isBusy.exchange(true)) return QApplication::beep();
    std::thread([=] {
        if (!Play(name)) Later(qApp, [] { QApplication::beep(); });
        isBusy = false;
    }).detach();
}
