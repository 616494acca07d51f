#pragma once
#include "core/Clock.h"
#include "devices/drivers/DllChrono.h"
#include "devices/drivers/TimingHost.h"
#include "devices/port/ContactWatcher.h"
#include "devices/port/PortChrono.h"
#include <deque>
struct TimingPort;

/// The device codes that the program treats in a way of their own.
namespace DeviceCode {
constexpr const char* RadioReceiver = "DATASPRINT";
constexpr const char* CommandTimer = "THPTB";
constexpr const char* ContactBox = "QUIB_CHRONO";
}

/// The timing device of one timing window: its driver and its port, and what each kind of device is told when timing
/// begins and ends.
///
///     DeviceLink device(document.timing, DeviceLink::OnLine);
///     connect(&device, &DeviceLink::RecordReceived, this, [&](const TimingRecord& record) {
///         if (Store(record)) device.AnswerOK();
///     });
///     if (device.SuitsWindow() && !device.Open()) Tell(this, device.port.GetErrorText());
///
/// It is never re-entered: what arrives while the receiver of one of its signals runs, even under a dialog, waits until
/// that returns. A receiver may close and open the link, but not destroy it.
class DeviceLink : public QObject, private TimingHost {
    Q_OBJECT
public:
    enum Window { Slalom, LongDistance, OnLine };

    DeviceLink(const TimingPort& timing, Window window, Clock clock = SystemClock);
    ~DeviceLink() override; // tells the device and its driver that timing has ended

    bool SuitsWindow() const { return window == OnLine ? driver.IsTimeBase() : driver.GivesResults(); }
    bool HasCode(const char* code) const;   // letter case is ignored
    bool HasModel(const char* model) const; // here too

    void SetPort(const TimingPort& timing); // for the next opening
    bool Open();                            // anew when it is open; true also for a driver that needs no port
    void Close();                           // what had arrived by then is still handed over
    bool IsInImpulseMode() const { return contacts != nullptr; } // it stamps the contacts of a contact box

    // False when nothing was written
    bool Write(const QByteArray& bytes);
    bool AnswerOK() { return Write(driver.GetTrameReponseOK()); }
    bool AnswerKO() { return Write(driver.GetTrameReponseKO()); }
    bool SendCommand(char code, int time = 0) { return Write(driver.GetSendData({.code = code, .time = time})); }

    const CDllChrono driver;
    CPortChrono port;
    ImpulseClock impulseClock; // gives contacts their time; once synchronised, it outlasts a lost port
    std::function<std::unique_ptr<LineSource>(int descriptor)> findLines = ModemLinesOf; // a test has its own

Q_SIGNALS:
    void RecordReceived(const TimingRecord& record, Stamp stamp); // when the contact closed, or the frame was read
    void FrameLogged(const QString& line);                        // after its record: "* " and its text, "  " if bad
    void TextRead(const QByteArray& bytes);                       // before the driver gets them
    void PortStatusChanged(bool isOpen);
    void PortLost(); // once, after all that it had brought; the port is closed

private:
    struct Impulse {
        char channel;
        Stamp stamp;
    };

    struct Reading {
        QByteArray bytes;
        Stamp stamp;
        int opening;
    };

    void Greet();
    void TakeLeave();
    void ArmImpulseMode();
    void OnImpulse(char channel, Stamp stamp);
    void OnLoss();
    void ReadPort();
    void HandleWaiting();
    bool HandleNext();
    void Feed(const Reading& reading);
    void FeedText(const QByteArray& bytes);
    void FeedBinary(const QByteArray& bytes);

    void OnRecord(const TimingRecord& record) override { Q_EMIT RecordReceived(record, readAt); }
    void OnLogLine(const QString& line) override { Q_EMIT FrameLogged(line); }
    bool OnSendData(const QByteArray& text) override { return window == OnLine && Write(text); }

    PortSettings settings;
    const Window window;
    const Clock clock;
    std::unique_ptr<ContactWatcher> contacts;
    std::deque<Impulse> impulses;
    std::deque<Reading> readings;
    DriverBuffer carry;
    int carryLength = -1;
    Stamp readAt;
    int nbOpenings = 0, openingOfCarry = 0;
    bool isBusy = false, isLost = false;
};
