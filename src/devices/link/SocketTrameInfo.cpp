#include "devices/link/SocketTrameInfo.h"
#include "core/Text1252.h"
#include "devices/link/Sockets.h"
#include <QCoreApplication>
#include <QNetworkProxy>
#include <QScopedValueRollback>
#include <sys/socket.h>

static constexpr std::chrono::seconds longestWait(3), betweenAttempts(3);
static constexpr char serverStopped[] = "Le serveur est stoppé.";

// The socket lives on until the server has read all and closed its side. To close it with frames unread would reset the
// connection, and the server could lose the last that were sent.
static void SeeOff(std::unique_ptr<QTcpSocket> owned)
{
    owned->setParent(QCoreApplication::instance());
    QTcpSocket* socket = owned.release();
    const auto finish = [socket] {
        if (socket->state() == QAbstractSocket::ConnectedState && socket->bytesToWrite() == 0)
            shutdown(int(socket->socketDescriptor()), SHUT_WR);
    };
    QObject::connect(socket, &QTcpSocket::connected, socket, finish);
    QObject::connect(socket, &QTcpSocket::bytesWritten, socket, finish);
    QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    QTimer::singleShot(longestWait, socket, &QObject::deleteLater);
    finish();
}

CSocketTrameInfo::CSocketTrameInfo()
{
    patience.setSingleShot(true);
    patience.setTimerType(Qt::PreciseTimer);
    patience.callOnTimeout(this, &CSocketTrameInfo::OnError);
    pause.setSingleShot(true);
    pause.callOnTimeout(this, &CSocketTrameInfo::Connect);
}

CSocketTrameInfo::~CSocketTrameInfo() { Close(); }

// ---- The connection

void CSocketTrameInfo::SetRace(const RaceMark& own, std::function<bool(const RaceMark&)> isOther)
{
    race = own;
    isOtherRace = std::move(isOther);
}

void CSocketTrameInfo::ConnectServer(const LinkSettings& chosen)
{
    Close();
    settings = chosen;
    settings.ownName = From1252(To1252(chosen.ownName)); // as it would come back
    hasNamesake = isMissed = false;
    Connect();
}

void CSocketTrameInfo::Connect()
{
    state = Connecting;
    socket = std::make_unique<QTcpSocket>();
    socket->setProxy(QNetworkProxy::NoProxy);
    connect(socket.get(), &QTcpSocket::connected, this, &CSocketTrameInfo::OnConnected);
    connect(socket.get(), &QTcpSocket::errorOccurred, this, &CSocketTrameInfo::OnError);
    connect(socket.get(), &QTcpSocket::readyRead, this, &CSocketTrameInfo::Receive);
    patience.start(longestWait);
    if (settings.port == quint16(settings.port)) socket->connectToHost(settings.server, quint16(settings.port));
    else OnError();
}

void CSocketTrameInfo::Close()
{
    patience.stop();
    pause.stop();
    state = Closed;
    received.clear();
    if (!socket) return;
    socket->disconnect(this);
    SeeOff(std::move(socket));
}

void CSocketTrameInfo::OnConnected()
{
    patience.stop();
    state = Open;
    isMissed = false;
    socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    WatchPeer(*socket);
    Q_EMIT Connected();
}

void CSocketTrameInfo::OnError()
{
    if (state == Open) Break(Stopped, "Le serveur est stoppé.\nLa connexion est terminée.");
    if (state != Connecting) return;
    Break(Refused,
        QString("Le serveur n'est pas en fonctionnement. (%1, Port n°%2)")
            .arg(settings.server, QString::number(settings.port)));
}

// The owner is told from the event loop, never in the middle of one of its own calls, and after the frames that came.
void CSocketTrameInfo::Break(State how, const QString& why)
{
    patience.stop();
    state = how;
    errorText = why;
    if (socket->bytesAvailable() > 0) received += socket->readAll();
    socket->abort();
    QMetaObject::invokeMethod(this, &CSocketTrameInfo::Receive, Qt::QueuedConnection);
}

// ---- Frames

bool CSocketTrameInfo::SendFrame(CInfoTrameTCPIP frame)
{
    if (!IsUsable()) return false;
    if (IsCutOff(*socket)) {
        errorText = serverStopped;
        return false;
    }
    frame.client = settings.nameInFrames;
    if (clockSent != FrameDelays::GetClock()) SendClock();
    return Send(frame);
}

bool CSocketTrameInfo::SendClock()
{
    clockSent = FrameDelays::GetClock();
    return Send({.event = race.number,
        .bib = race.server,
        .run = race.kind,
        .code = clockCode,
        .time = *clockSent,
        .extra = race.title,
        .client = settings.nameInFrames});
}

bool CSocketTrameInfo::Send(const CInfoTrameTCPIP& frame)
{
    if (IsUsable() && !SendTo(*socket, EncodeFrame(frame, settings.form)) && IsUsable())
        Break(state == Open ? Stopped : Refused, serverStopped);
    return IsUsable();
}

void CSocketTrameInfo::Receive()
{
    if (isReceiving) return;
    const QScopedValueRollback receiving(isReceiving, true);
    while (ReceiveFrames() || TellBreak()) {}
}

bool CSocketTrameInfo::ReceiveFrames()
{
    if (state == Open) received += socket->readAll();
    std::vector<CInfoTrameTCPIP> frames;
    DecodedFrame next = DecodeFrame(received, settings.form);
    for (; next.state == DecodedFrame::Whole; next = DecodeFrame(received, settings.form)) {
        received.remove(0, next.size);
        if (Take(next.frame)) frames.push_back(next.frame);
    }
    if (!frames.empty()) Q_EMIT FramesReceived(frames);
    else if (next.state == DecodedFrame::Closing) OnError();
    return !frames.empty();
}

bool CSocketTrameInfo::Take(CInfoTrameTCPIP& frame)
{
    if (frame.client == settings.ownName) {
        if (!std::exchange(hasNamesake, true)) Q_EMIT NamesakeFound(settings.ownName);
        return false;
    }
    if (frame.code == clockCode) return TakeClock(frame), false;
    if (otherRaces.contains({frame.client, frame.event})) {
        if (frame.code == LateFrame::Linked) SendClock(); // who has just opened the other one is to hear of this one
        return false;
    }
    frame.delay = delays.Get(frame.client);
    return true;
}

void CSocketTrameInfo::TakeClock(const CInfoTrameTCPIP& frame)
{
    delays.Take(frame.client, frame.time);
    const std::pair window(frame.client, frame.event);
    if (!isOtherRace({frame.event, frame.bib, frame.run, frame.extra})) {
        otherRaces.remove(window);
    } else if (!otherRaces.contains(window)) {
        otherRaces.insert(window);
        Q_EMIT OtherRaceFound(frame.client);
    }
}

bool CSocketTrameInfo::TellBreak()
{
    const State was = state;
    if (was != Refused && was != Stopped) return false;
    Close();
    pause.start(betweenAttempts);
    if (std::exchange(isMissed, true)) return true;
    if (was == Refused) Q_EMIT Failed(errorText);
    else Q_EMIT Lost(errorText);
    return true;
}
