#pragma once
#include <QTcpSocket>

/// How both ends of the link write: never waiting. False when the peer has stalled, with a megabyte left unread.
inline bool SendTo(QTcpSocket& socket, const QByteArray& bytes)
{
    constexpr qint64 mostUnsent = 1024 * 1024;
    if (socket.bytesToWrite() + bytes.size() > mostUnsent || socket.write(bytes) != bytes.size()) return false;
    if (socket.state() == QAbstractSocket::ConnectedState) socket.flush();
    return true;
}
