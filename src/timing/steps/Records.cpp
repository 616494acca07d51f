#include "timing/steps/Records.h"
#include "timing/steps/Intake.h"

static bool Is(const QString& text, const char* name) { return text.compare(name, Qt::CaseInsensitive) == 0; }

// The channel into which a contact is wired is not always the one that it times.
static Channel GetTimedChannel(const TimedRun& run, Channel wired)
{
    const bool isFinish = wired == Channel::Inter1 && run.settings.interIsFinish && !run.modes.IsParallel();
    return isFinish ? Channel::Finish : run.modes.GetShown(wired);
}

static void TakeImpulse(TimedRun& run, Channel wired, const TimingRecord& record)
{
    const Channel channel = GetTimedChannel(run, wired);
    const bool hasBib = run.settings.usesDeviceBibs && record.bib > 0 && channel == wired;
    const QString given = hasBib ? NormalBib(QString::number(record.bib)) : QString();
    AddImpulse(
        run, {channel, record.time, Provenance::Device, given, record.extra}, [&] { run.listener.Answer(true); });
}

static void TakeDeviceHour(TimedRun& run, int time, bool wasSet)
{
    run.listener.Answer(true);
    if (run.synchro) run.synchro->TakeDeviceHour(time, wasSet);
    if (wasSet && Is(run.settings.deviceModel, "IMHP870")) run.clock.Set(time);
}

void DispatchRecord(TimedRun& run, const TimingRecord& record, SynchroReceiver::Stamp stamp)
{
    using namespace TimingCode;
    if (const auto wired = ChannelNamed(&ChannelNames::record, record.code))
        if (!run.synchro || !run.synchro->TakeImpulse(stamp)) TakeImpulse(run, *wired, record);

    switch (record.code) {
    case Status:
        run.listener.Answer(true);
        run.listener.ShowReceiverLevel(record.time);
        [[fallthrough]];
    case Start:
    case Finish:
        if (record.extra >= 0 && Is(run.settings.deviceCode, "DATASPRINT"))
            run.listener.ShowReceiverStatus(record.extra);
        break;
    case DeviceHour: return TakeDeviceHour(run, record.time, false);
    case ClockSet: return TakeDeviceHour(run, record.time, true);
    case Empty: return run.listener.Answer(true);
    case Rejected: return run.listener.Answer(false);
    }
}
