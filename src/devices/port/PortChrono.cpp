#include "devices/port/PortChrono.h"
#include "core/Number.h"
#include "serial/SerialPorts.h"

static const QList rates{1200, 2400, 4800, 9600, 14400, 19200, 38400, 56000, 57600, 115200};
static const std::map<QString, QSerialPort::Parity> parities{
    {"N", QSerialPort::NoParity}, {"E", QSerialPort::EvenParity}, {"O", QSerialPort::OddParity}};
static const std::map<int, QSerialPort::StopBits> stops{{1, QSerialPort::OneStop}, {2, QSerialPort::TwoStop}};
static const std::map<QString, QSerialPort::FlowControl> flows{
    {"N", QSerialPort::NoFlowControl}, {"R", QSerialPort::HardwareControl}, {"X", QSerialPort::SoftwareControl}};

QString PortSettings::Text() const
{
    return QString("%1 (%2,%3%4%5,%6)").arg(port, rate, dataBits, parity.left(1), stopBits, flow);
}

QString PortOfSetting(const QString& text)
{
    if (text.startsWith('/')) return text;
    const int number = LeadingInt(text);
    return number < 1 ? QString() : "COM" + QString::number(number);
}

bool CPortChrono::Open(const PortSettings& settings)
{
    Result result = CSerial::Open(settings.port);
    if (result != AlreadyOpen) settingsText = settings.Text();
    if (result == Ok) {
        result = SetLine(settings);
        if (result != Ok) Close();
    }
    errorText = result == Ok ? "" : "Impossible d'ouvrir le port " + settings.Text() + " : " + Reason(result);
    return result == Ok;
}

CSerial::Result CPortChrono::SetLine(const PortSettings& settings)
{
    const int rate = LeadingInt(settings.rate);
    const auto parity = parities.find(settings.parity.left(1));
    const auto stop = stops.find(LeadingInt(settings.stopBits));
    const auto flow = flows.find(settings.flow.left(1));
    if (!rates.contains(rate) || parity == parities.end() || stop == stops.end() || flow == flows.end())
        return BadSettings;
    const Result result = Setup(rate, LeadingInt(settings.dataBits), parity->second, stop->second);
    return result == Ok ? SetHandshaking(flow->second) : result;
}

// An adapter that was out may come back under the next number.
static QString DescribeMissing()
{
    QStringList present;
    for (const SSerInfo& port : ListSerialPorts())
        present << port.name + (port.description.isEmpty() ? "" : " (" + port.description + ")");
    if (present.isEmpty()) return "il n'existe pas. L'appareil est-il branché ?";
    return "il n'existe pas.\nSi l'appareil est branché, il a pu changer de port. Ceux qui existent : " +
           present.join(", ") + ".";
}

QString CPortChrono::Reason(Result result) const
{
    switch (result) {
    case Missing: return DescribeMissing();
    case Forbidden: return "accès refusé. Votre compte doit faire partie du groupe « dialout ».";
    case Taken: return "il est utilisé par une autre fenêtre ou un autre programme.";
    case AlreadyOpen: return "il est déjà ouvert.";
    case BadSettings: return "ces paramètres de communication sont refusés.";
    default: return SystemErrorText();
    }
}
