#include "Bench.h"
#include "core/Profile.h"
#include "PseudoTerminal.h"
#include <poll.h>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QThread>
#include <thread>
#include <unistd.h>

// The program itself between two pseudo terminals, beside socat between two others.

namespace {

struct Relay {
    Relay(const QString& first, const QString& second) : from(first), to(second) {}
    ~Relay()
    {
        process.kill();
        process.waitForFinished();
    }

    void PassAByte()
    {
        char byte = 'x';
        Require(write(from.descriptor, &byte, 1) == 1, "write");
        Require(Await(to, POLLIN) && read(to.descriptor, &byte, 1) == 1, "a byte comes through");
    }

    void Pass(const QByteArray& bytes)
    {
        const std::jthread writer([&] {
            for (qsizetype sent = 0; sent < bytes.size() && Await(from, POLLOUT);)
                sent += std::max<qsizetype>(write(from.descriptor, bytes.data() + sent, bytes.size() - sent), 0);
        });
        QByteArray passed;
        while (passed.size() < bytes.size() && Await(to, POLLIN)) passed += to.Receive(0);
        Require(passed == bytes, "all arrives unchanged");
    }

    static bool Await(const PseudoTerminal& end, short event)
    {
        pollfd line{end.descriptor, event, 0};
        return poll(&line, 1, 30000) > 0 && line.revents == event;
    }

    double ProcessorSeconds() const
    {
        QFile times(QString("/proc/%1/schedstat").arg(process.processId()));
        Require(times.open(QIODevice::ReadOnly), "the time of a process");
        return times.readAll().split(' ').first().toDouble() / 1e9;
    }

    PseudoTerminal from, to;
    QProcess process;
};

}

void Measure()
{
    const QTemporaryDir folder;
    QFile::copy(QCoreApplication::applicationDirPath() + "/kestrin", folder.filePath("kestrin"));
    Profile(folder.filePath("Kestrin.ini")).Write("Settings", {{"Port", 3}, {"ForwardPort", 4}});
    Relay ours("COM3", "COM4"), bare("COM5", "COM6");
    ours.process.start(folder.filePath("kestrin"), QStringList());
    bare.process.start("socat", {bare.from.path + ",rawer", bare.to.path + ",rawer"});
    QThread::sleep(3);

    constexpr int idleSeconds = 5;
    const double before = ours.ProcessorSeconds();
    QThread::sleep(idleSeconds);
    Report({"the terminal, idle", 100 * (ours.ProcessorSeconds() - before) / idleSeconds, 0, "%"}, AtMost(1));

    Compare("forward a byte", [&] { ours.PassAByte(); }, [&] { bare.PassAByte(); }, Ratio(2));

    QByteArray bytes(10'000'000, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(bytes.data()), bytes.size() / 4);
    Figure whole{"forward 10 MB whole, and log them", 0};
    for (const auto& [relay, time] : {std::pair(&ours, &whole.ours), {&bare, &whole.baseline}}) {
        QElapsedTimer timer;
        timer.start();
        relay->Pass(bytes);
        *time = double(timer.elapsed());
    }
    Report(whole);
}
