#include "devices/terminals/TerminalLink.h"
#include "core/Profile.h"
#include "core/Text1252.h"
#include <QPointer>

static constexpr auto section = "DIRECTPENA";
static constexpr int longestLine = 4096, nbLetters = 26, shortestPeriod = 10;

TerminalLink::TerminalLink(Store store)
    : isTeamMode(profile().Text(section, "Mode", "I") == "E"),
      pollPeriod(std::max(profile().Number(section, "TimerEmission", 400), shortestPeriod)),
      store(std::move(store)),
      sectors(size_t(std::clamp(profile().Number(section, "Secteur", 5), 1, nbLetters)))
{
    connect(&port, &CSerial::DataArrived, this, &TerminalLink::Receive);
    connect(&port, &CSerial::Lost, this, &TerminalLink::PortChanged);
    connect(&pollTimer, &QTimer::timeout, this, &TerminalLink::Poll);
    connect(&listTimer, &QTimer::timeout, this, &TerminalLink::SendNext);
    listTimer.setSingleShot(true);
}

void TerminalLink::Open()
{
    port.Close();
    OpenPort();
    pollTimer.start(pollPeriod);
    Q_EMIT PortChanged();
}

bool TerminalLink::OpenPort()
{
    unended.clear();
    return port.Open({PortOfSetting(profile().Text(section, "Port", "1")), profile().Text(section, "Vitesse", "9600")});
}

void TerminalLink::Poll()
{
    if (!port.IsOpen() && OpenPort()) Q_EMIT PortChanged(); // plugged in again
    if (listTimer.isActive() || profile().Number(section, "Emission", 1) == 0) return;
    const int polled = std::exchange(nextSector, (nextSector + 1) % int(sectors.size()));
    port.Write(PollFrame(polled, sectors[polled].lastBib));
    sectors[polled].state = Sector::Waiting;
    Q_EMIT SectorChanged(polled);
}

// ---- Answers

void TerminalLink::Receive()
{
    for (QByteArray bytes; !(bytes = port.Read()).isEmpty();)
        for (const char byte : std::as_const(bytes)) {
            if (byte == '\r' && !unended.isEmpty()) HandleLine(FromPlain1252(std::exchange(unended, {})));
            else if (byte != '\r' && byte != 0 && unended.size() <= longestLine) unended += byte;
        }
}

void TerminalLink::HandleLine(const QString& line)
{
    const auto report = line.size() > longestLine ? std::nullopt : ReadTerminalLine(line, isTeamMode);
    const bool isRead = report && report->sector < std::ssize(sectors);
    if (isRead && !report->battery) return TakePenalties(line, *report);
    if (isRead) SetAnswered(*report, -1);
    Q_EMIT LineHandled(line, isRead);
}

void TerminalLink::TakePenalties(const QString& line, const TerminalReport& report)
{
    sectors[report.sector].lastBib = -1; // the same bib from an earlier line would acknowledge this one
    if (waiting.contains(line)) return Q_EMIT LineHandled(line, false); // it is repeated until it is stored
    waiting << line;
    store(report, [=, this, alive = QPointer(this)](bool isWhole) {
        if (!alive) return;
        waiting.remove(line);
        if (report.list != TerminalReport::BrokenOff) SetAnswered(report, report.bib);
        Q_EMIT LineHandled(line, isWhole && report.list == TerminalReport::Whole);
    });
    if (waiting.contains(line)) Q_EMIT LineHandled(line, false);
}

void TerminalLink::SetAnswered(const TerminalReport& report, int bib)
{
    Sector& sector = sectors[report.sector];
    sector.state = report.battery.value_or(0) < 0 ? Sector::Neutral : Sector::Answered;
    std::ranges::copy(report.counters, sector.counters);
    sector.battery = report.battery.value_or(sector.battery);
    sector.lastBib = bib;
    Q_EMIT SectorChanged(report.sector);
}

// ---- Lists

void TerminalLink::Send(std::vector<ListFrame> list)
{
    unsent.assign(list.begin(), list.end());
    listTimer.start(0);
}

void TerminalLink::SendNext()
{
    if (unsent.empty()) return Q_EMIT ListEnded(port.IsOpen());
    const ListFrame frame = std::move(unsent.front());
    unsent.pop_front();
    if (port.Write(frame.bytes) != CSerial::Ok) return Q_EMIT ListEnded(false);
    listTimer.start(std::max(frame.pause, 0));
    if (!frame.progress.isEmpty()) Q_EMIT ListProgress(frame.progress);
}
