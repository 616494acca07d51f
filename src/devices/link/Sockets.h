#pragma once
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <QTcpSocket>

/// The peer has reset the connection, which the socket will tell once it has read what came before. To write to it now
/// would close it with those last frames unread.
inline bool IsCutOff(const QTcpSocket& socket)
{
    pollfd connection{int(socket.socketDescriptor()), 0, 0};
    return socket.state() == QAbstractSocket::ConnectedState && poll(&connection, 1, 0) > 0;
}

/// An end that only listens would never learn that the other computer has lost its power or its cable. So the two systems
/// ask each other, and the connection breaks after four seconds without an answer: what is said then comes late, as if it
/// was new, while what is told after the next connection has its age.
inline void WatchPeer(const QTcpSocket& socket)
{
    const std::tuple<int, int, int> options[] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
        {IPPROTO_TCP, TCP_KEEPIDLE, 2},
        {IPPROTO_TCP, TCP_KEEPINTVL, 1},
        {IPPROTO_TCP, TCP_KEEPCNT, 2},
        {IPPROTO_TCP, TCP_USER_TIMEOUT, 4000}}; // when something was sent
    for (const auto& [level, option, value] : options)
        setsockopt(int(socket.socketDescriptor()), level, option, &value, sizeof value);
}

/// How both ends of the link write: never waiting. False when the peer has stalled, with a megabyte left unread.
inline bool SendTo(QTcpSocket& socket, const QByteArray& bytes)
{
    constexpr qint64 mostUnsent = 1024 * 1024;
    if (socket.bytesToWrite() + bytes.size() > mostUnsent || socket.write(bytes) != bytes.size()) return false;
    if (socket.state() == QAbstractSocket::ConnectedState) socket.flush();
    return true;
}
