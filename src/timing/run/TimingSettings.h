#pragma once
#include "core/EvenClock.h"
#include "timing/impulses/Channel.h"
#include <QString>

/// What holds for as long as a window of on-line timing is open.
struct TimingSettings {
    static TimingSettings FromProfile();

    // ---- From the profile

    Light light = Light::Closed; // of every channel, at first
    bool beeps = false;          // at first
    bool usesDeviceBibs = false;
    bool interIsFinish = false; // the device's first intermediate contact stands at the finish
    bool skiCross = false;      // a duplicated start is an impulse of its own

    bool showsRunningTime = false; // on the boards and the other computers
    bool runningTimeInSeconds = true;
    bool addsFirstRun = false; // to the running times and splits that are sent

    bool isClient = false; // of the event's network
    bool takesPeerImpulses = false;

    bool printsLines = false;
    bool keepsBackup = false;
    QString backupFolder{}, waitingFolder{}; // they end with a slash

    // ---- From the window, and the device that it has opened

    SwitchedOn switchedOn{}; // by the window's clock
    bool hasDevice = true;   // else there are no lights
    QString deviceCode{}, deviceModel{};
    bool impulseMode = false; // its port stamps contacts with this computer's clock

    int followsEvery = 5000; // milliseconds: the start list
};
