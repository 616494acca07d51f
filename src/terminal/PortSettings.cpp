#include "terminal/PortSettings.h"
#include "core/Number.h"
#include "serial/SerialPorts.h"
#include <climits>

namespace {

struct Field {
    int PortSettings::* member;
    const char *section, *key;
    int lowest, highest;

    void Take(PortSettings& settings, int value) const
    {
        if (value >= lowest && value <= highest) settings.*member = value;
    }
};

constexpr Field fields[] = {
    {&PortSettings::port, "Settings", "Port", 1, INT_MAX},
    {&PortSettings::baud, "Settings", "Baud", 1, INT_MAX},
    {&PortSettings::dataBits, "Settings", "DataBits", 5, 8},
    {&PortSettings::stopBits, "Settings", "StopBits", 1, 2},
    {&PortSettings::parity, "Settings", "Parity", 0, PortSettings::Mark},
    {&PortSettings::flow, "Settings", "Handshake", 0, PortSettings::XonXoff},
    {&PortSettings::forwardPort, "Settings", "ForwardPort", 0, INT_MAX},
    {&PortSettings::localEcho, "Options", "LocalEcho", 0, 1},
    {&PortSettings::append, "Options", "AppendLine", 0, PortSettings::CrLf},
};

}

PortSettings LoadPortSettings(const Profile& file)
{
    PortSettings settings;
    for (const Field& field : fields) field.Take(settings, file.Number(field.section, field.key, -1));
    return settings;
}

void SavePortSettings(PortSettings& settings, Profile& file, const PortSettings& wanted)
{
    for (const Field& field : fields) {
        field.Take(settings, wanted.*field.member);
        file.Write(field.section, {{field.key, settings.*field.member}});
    }
}

QString PortName(int number) { return "COM" + QString::number(number); }

int PortNumber(const QString& name)
{
    const QString text = name.trimmed();
    return text.startsWith("COM", Qt::CaseInsensitive) ? std::max(LeadingInt(text.mid(3)), 0) : 0;
}

QList<int> EnumeratePorts()
{
    QList<int> numbers;
    for (const SSerInfo& port : ListSerialPorts())
        if (port.number > 0) numbers << port.number;
    return numbers;
}

QString PortsComplaint(const PortSettings& settings)
{
    if (settings.port <= 0) return "Invalid (primary) port.";
    if (settings.port == settings.forwardPort) return "Forwarding port may not be the same as the primary port.";
    return {};
}
