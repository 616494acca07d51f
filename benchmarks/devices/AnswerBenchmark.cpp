// From a frame of the radio receiver to its answer, over a pseudo terminal, beside a bare port that echoes.
#include "Bench.h"
#include "data/OrpaDoc.h"
#include "devices/DeviceLink.h"
#include "PseudoTerminal.h"
#include <QEventLoop>
#include <QSocketNotifier>
#include <unistd.h>

namespace {

struct Device : PseudoTerminal {
    explicit Device(const QString& port) : PseudoTerminal(port)
    {
        QObject::connect(&answered, &QSocketNotifier::activated, &loop, &QEventLoop::quit);
    }

    void Exchange()
    {
        constexpr std::string_view frame = "I000701 10:00:00.000 0*34\r";
        char answer[64];
        Require(write(descriptor, frame.data(), frame.size()) > 0, "sending a frame");
        loop.exec();
        Require(read(descriptor, answer, sizeof answer) > 0, "an answer");
    }

    QEventLoop loop;
    QSocketNotifier answered{descriptor, QSocketNotifier::Read};
};

}

void Measure()
{
    Device receiver("COM3"), echoed("COM4");
    DeviceLink link({1, "Rendax", "COM3", "2400"}, DeviceLink::OnLine);
    QObject::connect(&link, &DeviceLink::RecordReceived, [&](const TimingRecord& record) {
        if (record.code == TimingCode::Start) link.AnswerOK();
    });
    QSerialPort bare(echoed.path);
    QObject::connect(&bare, &QSerialPort::readyRead, [&] {
        bare.write(bare.readAll());
        bare.flush();
    });
    Require(link.Open() && bare.open(QIODevice::ReadWrite), "opening the ports");
    receiver.Receive(3); // the greeting

    Compare(
        "a device's frame in, its answer out", [&] { receiver.Exchange(); }, [&] { echoed.Exchange(); }, Ratio(1.5));
}
