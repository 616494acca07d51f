#pragma once
#include "devices/DeviceLink.h"
#include "devices/port/Calibration.h"
#include "timing/RunTiming.h"
#include <QTimer>

/// Gives a timing device and the running clock the same time of day, and measures the pace of the computer's clock.
/// Until it has ended, the impulses of a contact box are its own and none is stored; so are all during a calibration.
///
///     ClockSynchro synchro(timing, &device, clock);
///     connect(&synchro, &ClockSynchro::Synchronised, this, &QDialog::close);
///     if (!synchro.SetDeviceClock("10:00:00")) ...
///
/// Its signals may come from within a step of the timing: a receiver that opens a box is connected queued.
class ClockSynchro : public QObject, private SynchroReceiver {
    Q_OBJECT
public:
    ClockSynchro(RunTiming& timing, DeviceLink* device, Clock clock); // null: timing by hand
    ~ClockSynchro() override { End(); }
    void End(); // nothing that waited will happen

    enum Kind { Other, RadioReceiver, CommandTimer, ContactBox };
    const Kind kind;

    /// A receiver is sent the time and confirms it; a timer is sent it; a contact box starts the chronometer behind it
    /// when that time has come. False: the device cannot be reached.
    bool SetDeviceClock(const QString& hour); // "hh:mm:ss"
    void AwaitTop(const QString& hour);       // of a contact box: its next impulse is at this time

    enum CalibrationStep { Idle, FirstTop, SecondTop };
    void Calibrate() { SetStep(FirstTop); }
    bool Apply(const Calibration& calibration); // false: it could not be kept for the next time

    std::function<bool(bool)> setRts = [this](bool isRaised) { return device->port.SetRts(isRaised); }; // or a test's

Q_SIGNALS:
    void HourChanged(const QString& hour); // of the clock that the operator goes by
    void Synchronised();                   // and ended
    void StartFailed();                    // the port was lost before the time had come
    void StepChanged(ClockSynchro::CalibrationStep step);
    void Measured(int duration); // between the two impulses of a calibration

private:
    bool TakeImpulse(SynchroReceiver::Stamp stamp) override;
    void TakeDeviceHour(int time, bool wasSet) override;

    void ShowHour(qint64 time);
    void Tick();
    void StartWhenDue();
    void ResyncOnImpulse(SynchroReceiver::Stamp stamp);
    void Finish();
    void SetStep(CalibrationStep next);
    void CountTop(SynchroReceiver::Stamp stamp);

    RunTiming& timing;
    DeviceLink* const device;
    const Clock clock;
    QTimer ticker, starter;
    qint64 startTime = 0; // on the clock of the port
    std::optional<int> topTime;
    CalibrationStep step = Idle;
    SynchroReceiver::Stamp firstTop;
    bool hasEnded = false;
};
