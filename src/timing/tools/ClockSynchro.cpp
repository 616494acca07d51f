#include "timing/tools/ClockSynchro.h"
#include "timing/impulses/NetTime.h"
#include <QThread>

static constexpr char askHour = 'H', setHour = 'S', leaveHour = 'C'; // commands of the radio receiver
static constexpr int tickInterval = 100, pulseLength = 5, shortestCalibration = 1000;

static ClockSynchro::Kind KindOf(const DeviceLink* device)
{
    if (!device) return ClockSynchro::Other;
    if (device->HasCode(DeviceCode::RadioReceiver)) return ClockSynchro::RadioReceiver;
    if (device->HasCode(DeviceCode::CommandTimer)) return ClockSynchro::CommandTimer;
    return device->HasCode(DeviceCode::ContactBox) ? ClockSynchro::ContactBox : ClockSynchro::Other;
}

static int TimeOfHour(const QString& hour)
{
    return ((hour.mid(0, 2).toInt() * 60 + hour.mid(3, 2).toInt()) * 60 + hour.mid(6, 2).toInt()) * 1000;
}

ClockSynchro::ClockSynchro(RunTiming& timing, DeviceLink* device, Clock clock)
    : kind(KindOf(device)), timing(timing), device(device), clock(std::move(clock))
{
    starter.setSingleShot(true);
    starter.setTimerType(Qt::PreciseTimer);
    connect(&starter, &QTimer::timeout, this, &ClockSynchro::StartWhenDue);
    connect(&ticker, &QTimer::timeout, this, &ClockSynchro::Tick);

    timing.SetSynchroReceiver(this);
    if (kind == RadioReceiver) device->SendCommand(askHour);
    if (kind == ContactBox) ticker.start(tickInterval);
}

void ClockSynchro::End()
{
    if (std::exchange(hasEnded, true)) return;
    timing.SetSynchroReceiver(nullptr);
    ticker.stop();
    starter.stop();
    if (kind == RadioReceiver) device->SendCommand(leaveHour);
}

void ClockSynchro::Finish()
{
    End();
    Q_EMIT Synchronised();
}

void ClockSynchro::ShowHour(qint64 time)
{
    Q_EMIT HourChanged(QTime::fromMSecsSinceStartOfDay(int(time % millisecondsPerDay)).toString("HH:mm:ss"));
}

void ClockSynchro::Tick()
{
    ShowHour(starter.isActive() ? device->impulseClock.CurrentTime() : clock().time().msecsSinceStartOfDay());
}

// ---- The device takes the time that was typed

bool ClockSynchro::SetDeviceClock(const QString& hour)
{
    if (kind == RadioReceiver) return device->SendCommand(setHour, TimeOfHour(hour));
    if (kind == CommandTimer) {
        if (!device->Write(("BDMY" + clock().toString("dd.MM.yy ") + hour.left(5) + " \r").toLatin1())) return false;
        Finish();
        return true;
    }
    if (kind != ContactBox || !device->IsInImpulseMode()) return false;
    const qint64 now = device->impulseClock.CurrentTime(); // it counts on after midnight
    startTime = now - now % millisecondsPerDay + TimeOfHour(hour) - 1;
    StartWhenDue();
    return true;
}

// In short waits: the clock of the port may not keep the pace of the timer.
void ClockSynchro::StartWhenDue()
{
    const qint64 left = startTime - device->impulseClock.CurrentTime();
    if (left > 0) return starter.start(int(std::min<qint64>(left, tickInterval)));
    if (!setRts(true)) return Q_EMIT StartFailed();
    QThread::msleep(pulseLength);
    setRts(false);
    Finish();
}

void ClockSynchro::TakeDeviceHour(int time, bool wasSet)
{
    if (kind != RadioReceiver && kind != ContactBox) return;
    if (wasSet) return Finish();
    ShowHour(time);
    if (!timing.GetClockCorrection()) timing.SyncClockToImpulse(time);
}

// ---- An impulse gives the time

void ClockSynchro::AwaitTop(const QString& hour) { topTime = TimeOfHour(hour); }

bool ClockSynchro::TakeImpulse(SynchroReceiver::Stamp stamp)
{
    if (step != Idle) CountTop(stamp);
    else if (kind != ContactBox) return false;
    else if (topTime) ResyncOnImpulse(stamp);
    else
        timing.Log("Impulsion ignorée pendant la synchronisation : " +
                   FormatChrono(int(device->impulseClock.TimeOf(stamp)), sequenceTimeFormat));
    return true;
}

void ClockSynchro::ResyncOnImpulse(SynchroReceiver::Stamp stamp)
{
    timing.Resynchronise(*topTime, stamp);
    device->impulseClock.ResetOrigin(*topTime, stamp);
    Finish();
}

// ---- Calibration

void ClockSynchro::SetStep(CalibrationStep next) { Q_EMIT StepChanged(step = next); }

void ClockSynchro::CountTop(SynchroReceiver::Stamp stamp)
{
    if (step == FirstTop) {
        firstTop = stamp;
        return SetStep(SecondTop);
    }
    const qint64 duration = ElapsedMs(firstTop, stamp);
    if (duration < shortestCalibration) return;
    SetStep(Idle);
    if (device && device->driver.UsesSerialPort()) Q_EMIT Measured(int(duration));
}

bool ClockSynchro::Apply(const Calibration& calibration)
{
    if (device) device->impulseClock.SetRateCorrection(calibration.computed, calibration.reference);
    return calibration.Save();
}
