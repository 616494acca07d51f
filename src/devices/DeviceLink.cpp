#include "devices/DeviceLink.h"
#include "core/Profile.h"
#include "data/OrpaDoc.h"
#include "devices/port/Calibration.h"
#include <QScopedValueRollback>

static constexpr char endOfText = 0x03, enquiry = 0x05;
static constexpr std::string_view transmitOn = "\x11", transmitOff = "\x13";

DeviceLink::DeviceLink(const TimingPort& timing, Window window, Clock clock)
    : driver(timing.dll), window(window), clock(std::move(clock))
{
    SetPort(timing);
    driver.InitDll();
    const Calibration calibration = Calibration::FromProfile();
    impulseClock.SetRateCorrection(calibration.computed, calibration.reference);
    connect(&port, &CSerial::DataArrived, this, &DeviceLink::HandleWaiting);
    connect(&port, &CSerial::Lost, this, &DeviceLink::OnLoss);
}

DeviceLink::~DeviceLink()
{
    blockSignals(true); // its owner is half gone
    if (window == OnLine && nbOpenings > 0) TakeLeave();
    Close();
}

bool DeviceLink::HasCode(const char* code) const { return driver.GetCode().compare(code, Qt::CaseInsensitive) == 0; }

bool DeviceLink::HasModel(const char* model) const
{
    return driver.GetModele().compare(model, Qt::CaseInsensitive) == 0;
}

// ---- Opening and closing

void DeviceLink::SetPort(const TimingPort& timing)
{
    settings = {timing.port, timing.vitesse, timing.bits, timing.parite, timing.stop, timing.flux};
}

bool DeviceLink::Open()
{
    Close();
    isLost = false;
    const bool isFirst = ++nbOpenings == 1, needsPort = driver.UsesSerialPort();
    if (needsPort && port.Open(settings) && window == OnLine) Greet();
    if (isFirst && window == OnLine) driver.StartChrono(this);
    if (needsPort) Q_EMIT PortStatusChanged(port.IsOpen());
    return !needsPort || port.IsOpen();
}

void DeviceLink::Close()
{
    if (isBusy) ReadPort();
    contacts.reset();
    if (!port.IsOpen()) return;
    port.Close();
    Q_EMIT PortStatusChanged(false);
}

void DeviceLink::Greet()
{
    if (HasCode(DeviceCode::ContactBox)) ArmImpulseMode();
    else if (HasCode(DeviceCode::RadioReceiver)) SendCommand('P');
    else if (HasCode(DeviceCode::CommandTimer)) Write(driver.GetSendData({.code = 'P'}, transmitOn));
}

void DeviceLink::TakeLeave()
{
    if (HasCode(DeviceCode::RadioReceiver)) Write("\x1BQ\r");
    else if (HasCode(DeviceCode::CommandTimer)) Write(driver.GetSendData({.code = 'P'}, transmitOff));
    driver.EndChrono();
}

bool DeviceLink::Write(const QByteArray& bytes) { return !bytes.isEmpty() && port.Write(bytes) == CSerial::Ok; }

void DeviceLink::OnLoss()
{
    ReadPort();
    contacts.reset();
    isLost = true;
    HandleWaiting();
}

// ---- Contacts

void DeviceLink::ArmImpulseMode()
{
    auto lines = findLines(port.Descriptor());
    const auto atRest = lines->Read();
    if (!atRest) return;
    impulseClock.Start(clock().time().msecsSinceStartOfDay(), StampNow());
    port.SetDtr(true); // it feeds the contacts
    port.SetRts(false);

    const ContactWiring wiring{HasModel("QUIB CONTACTOR BOX"), profile().Number("PORT1", "PRINTER_DOUBLAGE") != 0};
    const auto impulse = [this](char channel, Stamp stamp) {
        QMetaObject::invokeMethod(this, [=, this] { OnImpulse(channel, stamp); });
    };
    const auto lost = [this, opening = nbOpenings] {
        QMetaObject::invokeMethod(this, [=, this] {
            if (opening == nbOpenings && port.IsOpen()) OnLoss();
        });
    };
    contacts =
        std::make_unique<ContactWatcher>(std::move(lines), *atRest, wiring, ContactWatcher::Receiver{impulse, lost});
}

void DeviceLink::OnImpulse(char channel, Stamp stamp)
{
    impulses.push_back({channel, stamp});
    HandleWaiting();
}

// ---- What arrives

void DeviceLink::ReadPort()
{
    const QByteArray bytes = port.Read();
    if (bytes.isEmpty() || IsInImpulseMode()) return; // what a contact box seems to send is noise
    readings.push_back({bytes, StampNow(), nbOpenings});
}

void DeviceLink::HandleWaiting()
{
    if (isBusy) return;
    const QScopedValueRollback busy(isBusy, true);
    while (HandleNext()) {}
}

bool DeviceLink::HandleNext()
{
    if (!impulses.empty()) {
        const auto [channel, stamp] = impulses.front();
        impulses.pop_front();
        Q_EMIT RecordReceived({.code = channel, .time = qint32(impulseClock.TimeOf(stamp))}, stamp);
        return true;
    }
    ReadPort();
    if (!readings.empty()) {
        const Reading reading = std::move(readings.front());
        readings.pop_front();
        Feed(reading);
        return true;
    }
    if (!std::exchange(isLost, false)) return false;
    port.Close();
    Q_EMIT PortStatusChanged(false);
    Q_EMIT PortLost();
    return true;
}

void DeviceLink::Feed(const Reading& reading)
{
    readAt = reading.stamp;
    // Here and not in Open, which may run while the driver is at work on its carry.
    if (std::exchange(openingOfCarry, reading.opening) != reading.opening) {
        carry = DriverBuffer();
        carryLength = -1;
    }
    if (driver.IsBinary()) FeedBinary(reading.bytes);
    else FeedText(reading.bytes);
}

void DeviceLink::FeedText(const QByteArray& bytes)
{
    Q_EMIT TextRead(bytes);
    std::string text = bytes.toStdString();
    std::erase(text, '\0');
    if (text.empty()) return;
    driver.SetTrameDll(text, carry, this);
    if (window == Slalom) Write(QByteArray("\x06").repeated(std::ranges::count(text, enquiry)));
}

void DeviceLink::FeedBinary(const QByteArray& bytes)
{
    if (window == OnLine) carryLength = -1;
    driver.SetTrameDllBinary(bytes, carry, carryLength, this);
    if (window == Slalom) Write(QByteArray("\x01\x06").repeated(bytes.count(endOfText)));
}
