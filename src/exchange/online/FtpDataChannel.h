#pragma once
#include "exchange/online/Wait.h"
#include <memory>
#include <QTcpServer>
#include <QTcpSocket>

/// The connection over which FtpClient moves one file. It is either awaited or made, and ends with this object.
class FtpDataChannel {
public:
    explicit FtpDataChannel(Wait& wait) : wait(wait) {}
    ~FtpDataChannel();

    quint16 Listen(const QHostAddress& own, const QHostAddress& peer); // for that peer only; the port, or 0
    void Connect(const QHostAddress& host, quint16 port);
    bool IsMade() const { return descriptor >= 0; }
    bool HasFailed() const { return socket && !IsMade() && IsClosed(); }

    enum Outcome { Whole, NetworkFailed, FileFailed };
    Outcome Send(QIODevice& file);
    Outcome Receive(QIODevice& file);

private:
    void Adopt(std::unique_ptr<QTcpSocket> connection);
    void KeepDescriptor();
    bool IsClosed() const { return socket->state() == QAbstractSocket::UnconnectedState; }
    int Unconfirmed() const; // bytes that the system has taken and the peer has not

    Wait& wait;
    QTcpServer listener;
    std::unique_ptr<QTcpSocket> socket;
    int descriptor = -1; // a second one: Qt closes its own on a reset as on an orderly end, and tells neither apart
    bool isWhole = false;
};
