#pragma once
#include "devices/port/PortChrono.h"
#include "devices/terminals/TerminalFrames.h"
#include <deque>
#include <QSet>
#include <QTimer>

/// The one serial line that the penalty terminals share, as the section DIRECTPENA of the settings describes it. It
/// polls the sectors in turn, and a poll names a bib to its terminal only once that boat's penalties are stored.
class TerminalLink : public QObject {
    Q_OBJECT
public:
    /// Calls `done` once it has stored what can be, which may be much later; with false when something was left out.
    using Store = std::function<void(const TerminalReport& report, std::function<void(bool isWhole)> done)>;
    explicit TerminalLink(Store store);

    struct Sector {
        enum { Neutral, Waiting, Answered } state = Neutral;
        int counters[2]{1, 0};
        int battery = -1; // in percent; negative: not reported
        int lastBib = -1;
    };
    const std::vector<Sector>& GetSectors() const { return sectors; }
    const CPortChrono& GetPort() const { return port; }
    const bool isTeamMode;
    const int pollPeriod; // in milliseconds

    void Open();                            // anew; also without a port it then polls, and takes it up once it is there
    void HandleLine(const QString& line);   // as if it was received
    void Send(std::vector<ListFrame> list); // nobody is polled until it has ended

Q_SIGNALS:
    void PortChanged();
    void SectorChanged(int sector);
    void LineHandled(const QString& line, bool isAccepted); // twice for one that had to wait for the database
    void ListProgress(const QString& text);
    void ListEnded(bool isSent);

private:
    bool OpenPort();
    void Poll();
    void Receive();
    void TakePenalties(const QString& line, const TerminalReport& report);
    void SetAnswered(const TerminalReport& report, int bib);
    void SendNext();

    const Store store;
    std::vector<Sector> sectors;
    int nextSector = 0;
    CPortChrono port;
    QByteArray unended;      // no more than one byte beyond the longest line
    QSet<QString> waiting{}; // lines, for the database
    std::deque<ListFrame> unsent;
    QTimer pollTimer, listTimer;
};
