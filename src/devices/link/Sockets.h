#pragma once
#include <poll.h>
#include <QTcpSocket>

/// The peer has reset the connection, which the socket will tell once it has read what came before. To write to it now
/// would close it with those last frames unread.
inline bool IsCutOff(const QTcpSocket& socket)
{
    pollfd connection{int(socket.socketDescriptor()), 0, 0};
    return socket.state() == QAbstractSocket::ConnectedState && poll(&connection, 1, 0) > 0;
}

/// How both ends of the link write: never waiting. False when the peer has stalled, with a megabyte left unread.
inline bool SendTo(QTcpSocket& socket, const QByteArray& bytes)
{
    constexpr qint64 mostUnsent = 1024 * 1024;
    if (socket.bytesToWrite() + bytes.size() > mostUnsent || socket.write(bytes) != bytes.size()) return false;
    if (socket.state() == QAbstractSocket::ConnectedState) socket.flush();
    return true;
}
