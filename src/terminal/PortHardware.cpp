#include "terminal/PortHardware.h"
#include <QThread>

bool PortHardware::SetRate(CSerial& port, int rate) const
{
    return port.Setup(rate, 8, QSerialPort::NoParity, QSerialPort::OneStop) == CSerial::Ok;
}

bool PortHardware::AnswersDtr(CSerial& port) const
{
    if (!port.SetDtr(true)) return false;
    QThread::msleep(100);
    const auto lines = port.GetModemStatus();
    port.SetDtr(false);
    return lines && lines->testFlag(QSerialPort::DataSetReadySignal);
}

static int UsualRate(int wanted)
{
    return *std::lower_bound(std::begin(baudRates), std::prev(std::end(baudRates)), wanted);
}

static bool SetLine(CSerial& port, int rate, const PortSettings& settings)
{
    static constexpr QSerialPort::Parity parities[] = {
        QSerialPort::NoParity, QSerialPort::EvenParity, QSerialPort::OddParity, QSerialPort::MarkParity};
    static constexpr QSerialPort::FlowControl flows[] = {QSerialPort::NoFlowControl,
        QSerialPort::HardwareControl,
        QSerialPort::NoFlowControl,
        QSerialPort::SoftwareControl};

    const auto stopBits = settings.stopBits == 2 ? QSerialPort::TwoStop : QSerialPort::OneStop;
    const bool isFramed = port.Setup(rate, settings.dataBits, parities[settings.parity], stopBits) == CSerial::Ok;
    // A pseudo terminal carries whole bytes and refuses any other frame, yet it must pass on those of a 7E1 device.
    if (!isFramed && port.GetModemStatus()) return false;
    if (port.SetHandshaking(flows[settings.flow]) != CSerial::Ok) return false;
    if (settings.flow == PortSettings::DtrDsr) port.SetDtr(true);
    return true;
}

Opening OpenSerialPort(CSerial& port, int number, const PortSettings& settings, const PortHardware& hardware)
{
    const CSerial::Result result = port.Open(PortName(number));
    if (result == CSerial::Missing) return {};
    if (result != CSerial::Ok) return {0, port.SystemErrorText()};

    for (const int rate : {settings.baud, UsualRate(settings.baud)})
        if (hardware.SetRate(port, rate) && SetLine(port, rate, settings)) return {rate, {}};
    const QString reason = port.SystemErrorText();
    port.Close();
    return {0, reason};
}

int DetectSerialPort(const PortHardware& hardware)
{
    for (const int number : EnumeratePorts())
        if (CSerial port; port.Open(PortName(number)) == CSerial::Ok && hardware.AnswersDtr(port)) return number;
    return 0;
}
