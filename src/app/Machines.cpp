#include "app/Machines.h"
#include <QFile>
#include <QHostAddress>
#include <QNetworkInterface>
#include <QProcess>
#include <QThread>
#include <QUdpSocket>

static QList<QNetworkAddressEntry> OwnAddresses()
{
    QList<QNetworkAddressEntry> found;
    for (const QNetworkInterface& card : QNetworkInterface::allInterfaces())
        for (const QNetworkAddressEntry& entry : card.addressEntries())
            if (const QHostAddress address = entry.ip(); card.flags() & QNetworkInterface::IsUp &&
                                                         address.protocol() == QAbstractSocket::IPv4Protocol &&
                                                         !address.isLoopback() && !address.isLinkLocal())
                found << entry;
    return found;
}

QString OwnAddress()
{
    const auto own = OwnAddresses();
    return own.isEmpty() ? QString() : own.first().ip().toString();
}

QStringList MachinesIn(const QString& neighbours)
{
    QStringList machines;
    for (const QString& line : neighbours.split('\n').mid(1)) {
        const QStringList fields = line.simplified().split(' ');
        if (fields.value(2).toInt(nullptr, 16) & 2) machines << fields[0];
    }
    return machines;
}

// To send a machine anything the system must find it first, and then lists it among its neighbours.
QStringList SearchMachines()
{
    QUdpSocket socket;
    for (const QNetworkAddressEntry& own : OwnAddresses()) {
        if (own.prefixLength() < 22) continue; // too many to ask
        const quint32 count = 1u << (32 - own.prefixLength()), first = own.ip().toIPv4Address() & ~(count - 1);
        for (quint32 i = 1; i + 1 < count; ++i) socket.writeDatagram("", 1, QHostAddress(first + i), 9);
    }
    QThread::sleep(1);
    QFile table("/proc/net/arp");
    return table.open(QFile::ReadOnly) ? MachinesIn(table.readAll()) : QStringList();
}

bool Ping(const QString& host)
{
    QProcess ping;
    ping.start("ping", {"-q", "-c", "1", "-W", "1", "--", host});
    return !host.isEmpty() && ping.waitForFinished(5000) && ping.exitStatus() == QProcess::NormalExit &&
           ping.exitCode() == 0;
}
