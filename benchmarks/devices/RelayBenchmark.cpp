// A frame relayed to eight clients, beside a bare server that copies bytes.
#include "Bench.h"
#include "devices/link/SocketMoteur.h"
#include "PseudoTerminal.h"
#include <arpa/inet.h>
#include <malloc.h>
#include <netinet/tcp.h>
#include <QCoreApplication>
#include <QTcpSocket>
#include <span>
#include <unistd.h>

namespace {

constexpr int nbReceivers = 8;

struct BareServer : QTcpServer {
    BareServer()
    {
        listen();
        connect(this, &QTcpServer::newConnection, [this] { Add(nextPendingConnection()); });
    }

    void Add(QTcpSocket* sender)
    {
        clients << sender;
        sender->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        connect(sender, &QTcpSocket::readyRead, [this, sender] {
            const QByteArray bytes = sender->readAll();
            for (QTcpSocket* client : clients)
                if (client != sender && client->write(bytes) > 0) client->flush();
        });
    }

    QList<QTcpSocket*> clients;
};

// Plain sockets, which add nothing to the event loop.
class Stations {
public:
    explicit Stations(int port) : sender(Connect(port))
    {
        for (int& receiver : receivers) receiver = Connect(port);
    }

    void Relay(const QByteArray& frames, int nbReading)
    {
        Require(write(sender, frames.data(), frames.size()) == frames.size(), "sending");
        for (const int receiver : std::span(receivers).first(nbReading))
            for (qsizetype left = frames.size(); left > 0;) {
                char bytes[16384];
                if (const ssize_t size = recv(receiver, bytes, sizeof bytes, MSG_DONTWAIT); size > 0) left -= size;
                else QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            }
    }

private:
    static int Connect(int port)
    {
        const int client = socket(AF_INET, SOCK_STREAM, 0), on = 1;
        const sockaddr_in server{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        Require(connect(client, reinterpret_cast<const sockaddr*>(&server), sizeof server) == 0, "connecting");
        return client;
    }

    int sender, receivers[nbReceivers];
};

double MegabytesInUse()
{
    const auto memory = mallinfo2();
    return double(memory.uordblks + memory.hblkhd) / 1e6;
}

}

void Measure()
{
    CSocketMoteur server(FrameForm::Plain, [] {});
    BareServer bare;
    Require(server.Listen(0), "listening");
    Stations ours(server.GetPort()), others(bare.serverPort());
    WaitUntil([&] { return server.GetNbClients() > nbReceivers && bare.clients.size() > nbReceivers; });

    const QByteArray frame = EncodeFrame({12, 7, 1, 'd', 36000123, -1, "PC1"}, FrameForm::Plain);
    for (const auto& [work, nbReading] : {std::pair{"a frame relayed to eight clients", nbReceivers},
             {"the same while one of them reads nothing", nbReceivers - 1}})
        Compare(work, [&] { ours.Relay(frame, nbReading); }, [&] { others.Relay(frame, nbReading); }, Ratio(1.5));

    const double before = MegabytesInUse();
    double most = 0;
    for (const QByteArray frames = frame.repeated(100); server.GetNbClients() > nbReceivers;) {
        ours.Relay(frames, nbReceivers - 1);
        most = std::max(most, MegabytesInUse() - before);
    }
    Report({"memory for that client until it is removed", most, 0, "MB"}, AtMost(5));
}
