#pragma once
#include "core/FrameServer.h"
#include "devices/link/InfoTrameTCPIP.h"
#include <functional>
#include <QTcpServer>

/// The server of an event: it relays each whole frame of a client, byte for byte, to all the others. A client that
/// stalls, or sends what is no frame, is removed and holds up nobody. Nor does a crowd of them: each takes one of the files
/// that the program may open, and an impulse needs some too.
class CSocketMoteur : public FrameServer {
public:
    CSocketMoteur(FrameForm form, std::function<void()> clientsChanged);
    ~CSocketMoteur() override;

    bool Listen(int port); // 0: any that is free. Tells the user why it cannot
    int GetPort() const { return listener.serverPort(); }
    int GetNbClients() const override { return int(clients.size()); }
    static constexpr int mostClients = 50;

private:
    void Accept();
    void Receive(QTcpSocket* sender);
    void RelayToClients(const QByteArray& frames, const QTcpSocket* sender);
    void Remove(QTcpSocket* client);

    const FrameForm form;
    const std::function<void()> clientsChanged;
    QTcpServer listener; // owns the sockets
    QList<QTcpSocket*> clients;
};

/// In the form that the settings choose; nothing when it cannot listen.
std::unique_ptr<FrameServer> StartFrameServer(int port, std::function<void()> clientsChanged);
