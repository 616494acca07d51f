#include "devices/link/SocketMoteur.h"
#include "core/Notify.h"
#include "devices/link/LinkSettings.h"
#include "devices/link/Sockets.h"
#include <QNetworkProxy>

// Room for the longest frame, with two wide texts; and too little for one burst to make every client look stalled.
static constexpr qint64 readBufferSize = 320 * 1024;

CSocketMoteur::CSocketMoteur(FrameForm form, std::function<void()> clientsChanged)
    : form(form), clientsChanged(std::move(clientsChanged))
{
    listener.setProxy(QNetworkProxy::NoProxy);
    QObject::connect(&listener, &QTcpServer::newConnection, &listener, [this] { Accept(); });
}

CSocketMoteur::~CSocketMoteur()
{
    for (QTcpSocket* client : clients) client->disconnect(&listener); // they close with it, and would say so
}

bool CSocketMoteur::Listen(int port)
{
    const bool isPort = port == quint16(port);
    if (isPort && listener.listen(QHostAddress::Any, quint16(port))) return true;
    const QString reason = isPort ? listener.errorString() : "ce numéro n'existe pas";
    Notify("Port déjà utilisé\nPort n°" + QString::number(port) + " : " + reason, "ONDALIS", Icon::Error);
    return false;
}

void CSocketMoteur::Accept()
{
    while (QTcpSocket* client = listener.nextPendingConnection()) {
        if (GetNbClients() >= mostClients) {
            delete client;
            continue;
        }
        client->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        WatchPeer(*client);
        client->setReadBufferSize(readBufferSize);
        QObject::connect(client, &QTcpSocket::readyRead, &listener, [this, client] { Receive(client); });
        QObject::connect(client, &QTcpSocket::disconnected, &listener, [this, client] { Remove(client); });
        clients << client;
        clientsChanged();
    }
}

// The beginning of a frame stays in the socket until its end has come.
void CSocketMoteur::Receive(QTcpSocket* sender)
{
    const QByteArray bytes = sender->peek(sender->bytesAvailable());
    qsizetype whole = 0;
    DecodedFrame next;
    while ((next = DecodeFrame(QByteArrayView(bytes).sliced(whole), form)).state == DecodedFrame::Whole)
        whole += next.size;
    if (whole > 0) RelayToClients(sender->read(whole), sender);
    if (next.state == DecodedFrame::Closing) Remove(sender);
}

void CSocketMoteur::RelayToClients(const QByteArray& frames, const QTcpSocket* sender)
{
    for (QTcpSocket* client : QList(clients)) // one may go meanwhile
        if (client != sender && !IsCutOff(*client) && !SendTo(*client, frames)) Remove(client);
}

void CSocketMoteur::Remove(QTcpSocket* client)
{
    if (!clients.removeOne(client)) return;
    client->disconnect(&listener);
    client->abort();
    client->deleteLater();
    clientsChanged();
}

std::unique_ptr<FrameServer> StartFrameServer(int port, std::function<void()> clientsChanged)
{
    auto server = std::make_unique<CSocketMoteur>(ReadFrameForm(), std::move(clientsChanged));
    if (!server->Listen(port)) return {};
    return server;
}
