#pragma once
#include "devices/link/FrameDelays.h"
#include "devices/link/LinkSettings.h"
#include <functional>
#include <QSet>
#include <QTimer>
class QTcpSocket;

/// A window's connection to the server of the event. It never makes its window wait. When it breaks, or the server is not
/// there yet, the window is told once, and it tries again until it is closed.
///
///     connect(&peers, &CSocketTrameInfo::FramesReceived, this, &Window::OnNetworkFrames);
///     connect(&peers, &CSocketTrameInfo::Failed, this, [&] { Log("PAS DE RESEAU !!!"); });
///     peers.ConnectServer(ReadLinkSettings(72));
///     peers.SendFrame({.event = 12, .bib = 7, .run = 1, .code = 'd', .time = 36000123});
///
/// Frames that arrive while a receiver runs wait until it returns. A receiver may close and connect, but not destroy it.
class CSocketTrameInfo : public QObject {
    Q_OBJECT
public:
    CSocketTrameInfo();
    ~CSocketTrameInfo() override;

    /// Which competition the window has open. The frames of another one do not reach it.
    void SetRace(const RaceMark& own, std::function<bool(const RaceMark& heard)> isOther);

    void ConnectServer(const LinkSettings& settings); // in place of the connection that it had
    void Close();                                     // what was sent still leaves
    bool SendFrame(CInfoTrameTCPIP frame); // under this station's name, also while it connects; false without a link
    const QString& GetErrorText() const { return errorText; }

Q_SIGNALS:
    void Connected();                // also when it has come back
    void Failed(const QString& why); // to connect, within three seconds
    void Lost(const QString& why);
    // All that are there, whole and from other stations
    void FramesReceived(const std::vector<CInfoTrameTCPIP>& frames);
    void NamesakeFound(const QString& name);     // once: the frames of a station that has this one's name are dropped
    void OtherRaceFound(const QString& station); // once for each that it opens

private:
    enum State { Closed, Connecting, Open, Refused, Stopped }; // the last two until the owner has been told

    void Connect();
    bool IsUsable() const { return state == Connecting || state == Open; }
    void OnConnected();
    void OnError();
    void Break(State how, const QString& why);
    bool SendClock();
    bool Send(const CInfoTrameTCPIP& frame);
    void Receive();
    bool ReceiveFrames();
    bool Take(CInfoTrameTCPIP& frame); // false: it is not for the window
    void TakeClock(const CInfoTrameTCPIP& frame);
    bool TellBreak();

    LinkSettings settings;
    std::unique_ptr<QTcpSocket> socket;
    State state = Closed;
    QTimer patience, pause; // of an attempt, and before the next
    QByteArray received;
    FrameDelays delays;
    std::optional<qint32> clockSent;
    RaceMark race;
    std::function<bool(const RaceMark&)> isOtherRace = [](const RaceMark&) { return false; };
    QSet<std::pair<QString, int>> otherRaces; // by station, which may have several windows, and number
    QString errorText;
    bool isReceiving = false, hasNamesake = false, isMissed = false; // the window knows that there is no link
};
