#include "timing/race/RaceRules.h"
#include "results/BoardTimeFormat.h"
#include "results/RunTimes.h"

// ---- Times

void RaceRules::ApplyBibTime(int bib, int time, bool manual)
{
    const RunEntry entry{bib == -1 ? lastFinishBib : bib, time, manual};
    desk.Queue([=, this] { return StoreFinish(entry); });
}

bool RaceRules::StoreFinish(const RunEntry& entry)
{
    if (!IsStorable(entry.bib, *entry.time) || !MayReplace(entry)) return true;
    if (!desk.Store({entry})) return false;
    OnTimeStored(entry.bib, entry.manual);
    return true;
}

// The device prints a time again, the timer reckons anew: neither changes what a person decided.
bool RaceRules::MayReplace(const RunEntry& entry)
{
    const EnteredTime known = desk.GetTime(desk.FindRow(entry.bib));
    if (entry.manual || !known.manual || known.time == *entry.time || !Stands(known.time, *entry.time)) return true;
    const QString format = desk.GetResults().GetTimeColumnFormat();
    desk.Log(QString("Dossard %1 : %2 reçu, mais %3 a été saisi et reste")
                 .arg(QString::number(entry.bib), FormatChrono(*entry.time, format), FormatChrono(known.time, format)),
        LogKind::Error);
    return false;
}

static bool IsTimeOrStatus(int time)
{
    return time >= 0 || (GetChronoClass(time) != 0 && !FormatChrono(time, {}).startsWith('?'));
}

bool RaceRules::IsStorable(int bib, int time)
{
    const bool isKnown = desk.Knows(bib);
    if (isKnown && IsTimeOrStatus(time)) return true;
    const bool isShared = desk.GetResults().FindRowByBib(bib) >= 0;
    LogRefusal(bib, time, isKnown ? "temps incorrect" : isShared ? "dossard en double" : "dossard inconnu");
    return false;
}

void RaceRules::LogRefusal(int bib, int time, const QString& why)
{
    const QString text =
        IsTimeOrStatus(time) ? FormatChrono(time, desk.GetResults().GetTimeColumnFormat()) : QString::number(time);
    desk.Log(QString("ERREUR Dossard %1 Temps %2 : %3").arg(QString::number(bib), text, why), LogKind::Error);
}

QString RaceRules::GetResultLine(int bib, const char* timeColumn) const
{
    const int row = desk.FindRow(bib), rank = desk.GetInt(row, "Clt");
    return QString("%1 %2 : %3 %4")
        .arg(QString::number(bib),
            desk.GetResults().GetCell(row, "Bateau"),
            desk.GetText(row, timeColumn),
            rank < 0 ? "(-)" : QString("(%1) ").arg(rank));
}

void RaceRules::Delete(int firstBib, int lastBib, RunEntry emptied)
{
    std::vector<RunEntry> entries;
    for (int row = 0; row < desk.GetResults().GetNbRows(); ++row) {
        emptied.bib = desk.GetBib(row);
        if (emptied.bib >= firstBib && emptied.bib <= lastBib) entries.push_back(emptied);
    }
    desk.Queue([=, this] { return desk.Store(entries); });
}

// ---- From the device

// A finish takes one time. The next without a bib is another boat's, and only the log can say so. What the race does not
// count must not part boats either.
void RaceRules::TakeTime(int bib, int time)
{
    ApplyBibTime(bib, time > 0 ? time - time % desk.GetPrecision() : time);
    lastFinishBib = -1;
}

void RaceRules::TakeTimeOfRun(const TimingRecord& record)
{
    const bool knowsRuns = deviceBrand == "Quorva";
    if (!knowsRuns || record.run == desk.run) TakeTime(record.bib, record.time);
}

// A running time waits for nothing: later it would be wrong.
void RaceRules::TakeRunningTime(const TimingRecord& record, bool noFullSend)
{
    desk.boards.OnRace(
        {.bib = record.bib, .time = record.time, .text = desk.GetResults().GetTimeFormat(), .noFullSend = noFullSend});
    desk.Send('T', record.bib, record.time);
}

// ---- From the other computers

// A timer that reckons anew tells of all its boats at once: their times are one change. A few are finishes, and each has
// the place that it had when it came.
void RaceRules::OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames)
{
    std::vector<CInfoTrameTCPIP> times;
    QSet<int> bibs;
    const auto takeTimes = [&] {
        if (times.size() > fewChanges) TakeTimes(times);
        else
            for (const CInfoTrameTCPIP& frame : times) OnNetworkFrame(frame);
        times.clear();
        bibs.clear();
    };
    for (const CInfoTrameTCPIP& frame : frames) {
        if (frame.code == '*') continue; // its total, which a desk reckons itself
        const bool isTime = frame.code == 'A';
        if (!isTime || bibs.contains(frame.bib)) takeTimes();
        if (!isTime) OnNetworkFrame(frame);
        else times.push_back(frame), bibs.insert(frame.bib);
    }
    takeTimes();
}

bool RaceRules::IsForThisRun(const CInfoTrameTCPIP& frame)
{
    if (!IsGiven(frame.run) || frame.run == desk.run) return true;
    if (frame.run > desk.GetResults().nbRuns) LogReceived(frame, LogKind::Error);
    return false;
}

void RaceRules::TakeTimes(std::vector<CInfoTrameTCPIP> frames)
{
    std::erase_if(frames, [this](const CInfoTrameTCPIP& frame) { return !IsForThisRun(frame); });
    desk.Queue([this, frames]() mutable { return StoreTimes(frames); }, RaceDesk::Peer);
}

// What is not to be stored leaves the frames, and is said once however often the database refuses the others.
bool RaceRules::StoreTimes(std::vector<CInfoTrameTCPIP>& frames)
{
    std::vector<RunEntry> entries;
    std::erase_if(frames, [&](const CInfoTrameTCPIP& frame) {
        const RunEntry entry{frame.bib, frame.time, IsTyped(frame.extra)};
        const bool isTaken = IsStorable(entry.bib, *entry.time) && MayReplace(entry);
        if (isTaken) entries.push_back(entry);
        else LogReceived(frame);
        return !isTaken;
    });
    if (!entries.empty() && !desk.Store(entries)) return false;
    for (const CInfoTrameTCPIP& frame : frames) {
        OnTimeStored(frame.bib, IsTyped(frame.extra));
        LogReceived(frame);
    }
    return true;
}

void RaceRules::TakeRunningTime(const CInfoTrameTCPIP& frame)
{
    desk.boards.OnRace({.bib = frame.bib, .time = frame.time, .text = BoardTimeFormat(), .noFullSend = true});
    LogReceived(frame);
}

void RaceRules::LogReceived(const CInfoTrameTCPIP& frame, LogKind kind)
{
    desk.Log(
        QString("Reseau : Recu %1 %2 %3 %4").arg(frame.code).arg(frame.bib).arg(frame.time).arg(frame.extra), kind);
}
