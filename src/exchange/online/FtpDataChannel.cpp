#include "exchange/online/FtpDataChannel.h"
#include <fcntl.h>
#include <linux/sockios.h>
#include <QNetworkProxy>
#include <QTimer>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

static constexpr qint64 blockSize = 1 << 18;

FtpDataChannel::~FtpDataChannel()
{
    if (!IsMade()) return;
    // What is given up ends with a reset: after an orderly end the server would take the cut file for a whole one.
    const linger ending{!isWhole, 0};
    setsockopt(descriptor, SOL_SOCKET, SO_LINGER, &ending, sizeof ending);
    close(descriptor);
}

// ---- Opening

quint16 FtpDataChannel::Listen(const QHostAddress& own, const QHostAddress& peer)
{
    QObject::connect(&listener, &QTcpServer::pendingConnectionAvailable, &listener, [=, this] {
        std::unique_ptr<QTcpSocket> caller(listener.nextPendingConnection());
        if (!caller || socket || caller->peerAddress() != peer) return;
        Adopt(std::move(caller));
        KeepDescriptor();
    });
    listener.setProxy(QNetworkProxy::NoProxy);
    return listener.listen(own) ? listener.serverPort() : 0;
}

void FtpDataChannel::Connect(const QHostAddress& host, quint16 port)
{
    Adopt(std::make_unique<QTcpSocket>());
    QObject::connect(socket.get(), &QTcpSocket::connected, socket.get(), [this] { KeepDescriptor(); });
    socket->setProxy(QNetworkProxy::NoProxy);
    socket->connectToHost(host, port);
}

void FtpDataChannel::Adopt(std::unique_ptr<QTcpSocket> connection)
{
    socket = std::move(connection);
    socket->setReadBufferSize(blockSize);
    wait.WakeOn(socket.get(), &QTcpSocket::readyRead, &QTcpSocket::bytesWritten, &QTcpSocket::stateChanged);
}

void FtpDataChannel::KeepDescriptor()
{
    descriptor = fcntl(int(socket->socketDescriptor()), F_DUPFD_CLOEXEC, 0);
    wait.Wake();
}

// ---- Moving the file

int FtpDataChannel::Unconfirmed() const
{
    int bytes = 0;
    ioctl(descriptor, SIOCOUTQ, &bytes);
    return bytes;
}

FtpDataChannel::Outcome FtpDataChannel::Send(QIODevice& file)
{
    // On a slow link the system may need minutes for what it has taken at once, and no signal tells that it advances.
    QTimer watch;
    QObject::connect(&watch, &QTimer::timeout, &watch, [this, before = 0]() mutable {
        const int now = Unconfirmed();
        if (std::exchange(before, now) != now || now == 0) wait.Wake();
    });
    watch.start(50);

    QByteArray block(blockSize, 0);
    while (const qint64 size = file.read(block.data(), block.size())) {
        if (size < 0) return FileFailed;
        if (IsClosed() || socket->write(block.constData(), size) != size) return NetworkFailed;
        if (!wait.Until([&] { return IsClosed() || socket->bytesToWrite() == 0; }) || IsClosed()) return NetworkFailed;
    }
    shutdown(descriptor, SHUT_WR);
    wait.Until([&] { return IsClosed() || Unconfirmed() == 0; });
    isWhole = Unconfirmed() <= 1; // the end counts as a byte
    return isWhole ? Whole : NetworkFailed;
}

FtpDataChannel::Outcome FtpDataChannel::Receive(QIODevice& file)
{
    do {
        if (!wait.Until([&] { return IsClosed() || socket->bytesAvailable() > 0; })) return NetworkFailed;
        if (const QByteArray block = socket->readAll(); file.write(block) != block.size()) return FileFailed;
    } while (!IsClosed());

    sockaddr peer{};
    socklen_t size = sizeof peer;
    isWhole = getpeername(descriptor, &peer, &size) == 0; // a connection that was reset has no peer any more
    return isWhole ? Whole : NetworkFailed;
}
