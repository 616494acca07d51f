#include "serial/SerialPorts.h"
#include <map>
#include <QDir>
#include <QMap>
#include <QRegularExpression>
#include <QSerialPortInfo>

static constexpr const char* families[] = {"/dev/ttyS", "/dev/ttyUSB", "/dev/ttyACM"};
static constexpr int portsOfAFamily = 10, lastUsualPort = std::size(families) * portsOfAFamily;

static int NumberOf(const QString& name)
{
    static const QRegularExpression form(R"(^(?:\\\\\.\\)?COM(\d{1,9})$)", QRegularExpression::CaseInsensitiveOption);
    return form.match(name.trimmed()).captured(1).toInt();
}

static QString UsualPath(int number)
{
    if (number < 1 || number > lastUsualPort) return {};
    return families[(number - 1) / portsOfAFamily] + QString::number((number - 1) % portsOfAFamily);
}

// A link whose adapter is unplugged keeps its number: another device must not answer in its place.
static std::map<int, QString> NamedPorts()
{
    const QString chosen = qEnvironmentVariable("ONDALIS_PORTS");
    std::map<int, QString> paths;
    for (const QFileInfo& file :
        QDir(chosen.isEmpty() ? "/dev" : chosen).entryInfoList({"COM*"}, QDir::Files | QDir::System))
        if (const int number = NumberOf(file.fileName())) paths.emplace(number, file.absoluteFilePath());
    return paths;
}

QString SerialDevicePath(const QString& name)
{
    if (name.startsWith('/')) return name;
    const int number = NumberOf(name);
    const auto named = NamedPorts();
    return named.contains(number) ? named.at(number) : UsualPath(number);
}

QList<SSerInfo> ListSerialPorts()
{
    // /dev holds ttyS files that have no port behind them; Qt asks the system.
    QMap<QString, QString> descriptions;
    for (const QSerialPortInfo& port : QSerialPortInfo::availablePorts())
        descriptions.insert(port.systemLocation(), port.description());

    auto paths = NamedPorts();
    for (int number = 1; number <= lastUsualPort; ++number)
        if (descriptions.contains(UsualPath(number))) paths.emplace(number, UsualPath(number));

    QList<SSerInfo> ports;
    QMap<QString, QString> withoutNumber = descriptions;
    for (const auto& [number, path] : paths) {
        const QString device = QFileInfo(path).canonicalFilePath();
        if (device.isEmpty()) continue;
        ports << SSerInfo{number, "COM" + QString::number(number), path, descriptions.value(device)};
        withoutNumber.remove(device);
    }
    for (const auto& [path, description] : withoutNumber.asKeyValueRange())
        ports << SSerInfo{0, path, path, description};
    return ports;
}
