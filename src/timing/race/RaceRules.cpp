#include "timing/race/RaceRules.h"
#include "core/Bits.h"
#include "results/BoardTimeFormat.h"
#include "results/RunTimes.h"

RaceRules::RaceRules(RaceDesk& desk) : desk(desk) { connect(&desk, &RaceDesk::Resumed, this, &RaceRules::OnLinked); }

// ---- Times

void RaceRules::ApplyBibTime(int bib, int time, bool manual)
{
    const RunEntry entry{bib == -1 ? lastFinishBib : bib, time, manual};
    desk.Queue([=, this] { return StoreFinish(entry); });
}

bool RaceRules::StoreFinish(const RunEntry& entry)
{
    if (!IsStorable(entry.bib, *entry.time)) return true;
    if (!desk.Store({entry})) return false;
    TellStored(entry);
    return true;
}

// The device prints a time again, the timer reckons anew: neither changes what a person decided.
void RaceRules::TellStored(const RunEntry& entry)
{
    const EnteredTime known = desk.GetTime(desk.FindRow(entry.bib));
    if (entry.manual || !known.manual || known.time == *entry.time) return OnTimeStored(entry.bib, entry.manual);
    const QString format = desk.GetResults().GetTimeColumnFormat();
    desk.Log(QString("Dossard %1 : %2 reçu, mais %3 a été saisi et reste")
                 .arg(QString::number(entry.bib), FormatChrono(*entry.time, format), FormatChrono(known.time, format)),
        LogKind::Error);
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
    emptied.manual = emptied.time.has_value();
    emptied.isOneOfSeveral = firstBib != lastBib;
    desk.Queue([=, this]() mutable {
        std::vector<RunEntry> entries;
        for (int row = 0; row < desk.GetResults().GetNbRows(); ++row) {
            emptied.bib = desk.GetBib(row);
            if (emptied.bib < firstBib || emptied.bib > lastBib) continue;
            entries.push_back(emptied);
            if (emptied.time && desk.GetInt(row, "Tps_chrono") > 0) deleted.insert(emptied.bib);
        }
        return desk.Store(entries);
    });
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

namespace {

enum class FrameKind { Single, Time, Decision, Judgement };

FrameKind KindOf(const CInfoTrameTCPIP& frame)
{
    switch (frame.code) {
    case 'A': return FrameKind::Time;
    case LateFrame::Entered:
    case LateFrame::Stands:
    case LateFrame::Below: return FrameKind::Decision;
    case LateFrame::Judged: return FrameKind::Judgement;
    }
    return FrameKind::Single;
}

}

// A timer that reckons anew tells of all its boats at once, and so does a computer that was not linked: what they say is
// one change. A few times are finishes, and each has the place that it had when it came.
void RaceRules::OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames)
{
    std::vector<CInfoTrameTCPIP> together;
    QSet<int> bibs; // with a time among them
    const auto take = [&] {
        const FrameKind kind = together.empty() ? FrameKind::Single : KindOf(together.front());
        if (kind == FrameKind::Decision) TakeDecisions(together);
        else if (kind == FrameKind::Judgement) TakeJudgements(together);
        else if (kind == FrameKind::Time && together.size() > fewChanges) TakeTimes(together);
        else
            for (const CInfoTrameTCPIP& frame : together) OnNetworkFrame(frame);
        together.clear();
        bibs.clear();
    };
    for (const CInfoTrameTCPIP& frame : frames) {
        if (frame.code == '*') continue; // its total, which a desk reckons itself
        const FrameKind kind = KindOf(frame);
        const bool isOther = !together.empty() && KindOf(together.front()) != kind;
        if (isOther || kind == FrameKind::Single || bibs.contains(frame.bib)) take();
        together.push_back(frame);
        if (kind == FrameKind::Time) bibs.insert(frame.bib);
    }
    take();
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
    const qint64 now = desk.GetWords().Now();
    desk.Queue([=, this]() mutable { return StoreTimes(frames, now); }, RaceDesk::Peer);
}

static RunEntry ToEntry(const CInfoTrameTCPIP& frame)
{
    const bool startsAgain = frame.time == ChronoNone && !HasRank(frame.extra);
    return {.bib = frame.bib,
        .time = frame.time,
        .manual = IsTyped(frame.extra) && !startsAgain,
        .isOneOfSeveral = frame.extra == TypedExtra(ofSeveral),
        .keepsPassage = frame.extra == TypedExtra(ofDecision),
        .startsAgain = startsAgain};
}

void RaceRules::TellOpener(int time)
{
    if (time != ChronoNone) desk.Log("Ouvreur : " + FormatChrono(time, desk.GetResults().GetTimeColumnFormat()));
}

// What is not to be stored leaves the frames, and is said once however often the database refuses the others.
bool RaceRules::StoreTimes(std::vector<CInfoTrameTCPIP>& frames, qint64 received)
{
    std::vector<RunEntry> entries;
    std::erase_if(frames, [&](const CInfoTrameTCPIP& frame) {
        RunEntry entry = ToEntry(frame);
        if (frame.delay > 0) entry.said = received - frame.delay;
        if (frame.bib == 0) return TellOpener(frame.time), true; // "O1" travels so
        const bool wasKnown = desk.FindRow(frame.bib) >= 0;      // else it comes with what a common database has
        if (!IsStorable(frame.bib, frame.time)) return LogReceived(frame), true;
        if ((wasKnown && SaysNothingNew(entry)) || IsOnlyToldAgain(frame)) return true;
        entries.push_back(entry);
        return false;
    });
    if (!entries.empty() && !desk.Store(entries)) return false;
    for (const CInfoTrameTCPIP& frame : frames) {
        TellStored(ToEntry(frame));
        LogReceived(frame);
        if (frame.time > 0 && deleted.remove(frame.bib))
            desk.Log(QString("Dossard %1 : supprimé ici, son temps revient du chrono").arg(frame.bib), LogKind::Error);
    }
    return true;
}

bool RaceRules::IsOnlyToldAgain(const CInfoTrameTCPIP& frame) const
{
    const LastWords& words = desk.GetWords();
    const bool wasDeleted = words.GetMeasured(frame.bib).value == ChronoNone &&
                            words.Get(frame.bib, LastWords::Gone) > words.Get(frame.bib, LastWords::Began);
    return frame.extra == TypedExtra(toldAgain) || (frame.extra == toldAgain && wasDeleted);
}

bool RaceRules::SaysNothingNew(const RunEntry& entry) const
{
    const EnteredTime known = desk.GetTime(desk.FindRow(entry.bib));
    return known == EnteredTime{*entry.time, entry.manual} ||
           (known.time == ChronoNone && !entry.manual && !*entry.time);
}

// ---- What was said while they were not linked

void RaceRules::TellWords(int linkTime)
{
    desk.Queue([=, this] {
        if (!desk.SendWords()) return false;
        desk.Send(LateFrame::Linked, 0, linkTime);
        return true;
    });
}

void RaceRules::OnLinked() { TellWords(0); }

static bool SaysKnockOut(const CInfoTrameTCPIP& frame)
{
    constexpr int mostRuns = 99;
    return frame.code == 'o' && frame.bib >= 1 && frame.bib <= mostRuns &&
           (frame.extra == OpenedRun::KnockOut || frame.extra == OpenedRun::NoKnockOut);
}

// They would exchange nothing, and nobody would know why.
void RaceRules::CompareRun(int otherRun)
{
    if (std::exchange(lastOtherRun, otherRun) == otherRun || otherRun == desk.run) return;
    desk.Log(
        QString("Un autre ordinateur a ouvert la manche %1, et celui-ci la manche %2 : rien ne passe de l'un à l'autre")
            .arg(otherRun)
            .arg(desk.run),
        LogKind::Error);
}

static bool SaysStart(const CInfoTrameTCPIP& frame)
{
    const bool isToCome = frame.code == LateFrame::Left && frame.extra == LateFrame::Waits;
    return (frame.code == 'd' || frame.code == '$' || frame.code == LateFrame::Left) && !isToCome;
}

bool RaceRules::TakeLinkFrame(const CInfoTrameTCPIP& frame)
{
    const FrameKind kind = KindOf(frame);
    if (frame.code == LateFrame::Linked || SaysKnockOut(frame)) CompareRun(frame.run);
    if (kind == FrameKind::Decision) return TakeDecisions({frame}), true;
    if (kind == FrameKind::Judgement) return TakeJudgements({frame}), true;
    if (frame.code == LateFrame::Linked) {
        if (frame.run == desk.run && frame.time == 0) TellWords(1);
    } else if (frame.code == LateFrame::Cleared) {
        if (frame.run == desk.run) TakeClear((frame.time > 1 ? frame.time : 0) + frame.delay);
    } else if (SaysKnockOut(frame)) {
        desk.Queue(
            [=, this] { return desk.StoreKnockOut(frame.extra == OpenedRun::KnockOut, frame.bib); }, RaceDesk::Peer);
    } else if (SaysStart(frame)) {
        if (frame.run == desk.run)
            desk.Queue([=, this] { return desk.StoreStart(frame.bib, frame.time); }, RaceDesk::Peer);
    } else {
        return false;
    }
    return true;
}

void RaceRules::TakeClear(int age)
{
    desk.Queue([=, this, hour = desk.GetWords().HourOf(age)] { return desk.StoreClear(hour); }, RaceDesk::Peer);
}

void RaceRules::TakeJudgements(const std::vector<CInfoTrameTCPIP>& frames)
{
    std::vector<LastWords::Word> judged;
    for (const CInfoTrameTCPIP& frame : frames) {
        const auto [position, penalty] = SplitHighLow(quint32(frame.extra));
        if (frame.run == desk.run && desk.gates.HasAt(position))
            judged.push_back({frame.bib, position, desk.GetWords().Before(frame.time + frame.delay), penalty});
    }
    desk.Queue([=, this] { return desk.StoreJudged(judged); }, RaceDesk::Peer);
}

void RaceRules::TakeDecisions(const std::vector<CInfoTrameTCPIP>& frames)
{
    const qint64 now = desk.GetWords().Now();
    desk.Queue(
        [=, this] {
            std::vector<int> bibs;
            for (const CInfoTrameTCPIP& frame : frames) bibs.push_back(frame.bib);
            Judgements judgements(desk.GetWords(), bibs);
            std::vector<RunEntry> entries;
            std::map<int, EnteredTime> before;
            for (const CInfoTrameTCPIP& frame : frames) {
                const qint64 hour = now - frame.extra - frame.delay;
                const bool isFormer = frame.code == LateFrame::Entered && hour < judgements.GetStart(frame.bib);
                const auto entry = isFormer ? std::nullopt : GetDecision(frame, hour);
                if (!entry) continue;
                entries.push_back(*entry);
                before[frame.bib] = desk.GetTime(desk.FindRow(frame.bib));
            }
            if (!entries.empty() && !desk.Store(entries)) return false;
            for (const auto& [bib, time] : before)
                if (const EnteredTime now = desk.GetTime(desk.FindRow(bib)); now != time) OnTimeStored(bib, now.manual);
            return true;
        },
        RaceDesk::Peer);
}

static LastWords::Subject SubjectOf(const CInfoTrameTCPIP& frame)
{
    if (frame.code == LateFrame::Below) return LastWords::Measured;
    if (frame.time == LateFrame::NotThere) return LastWords::Gone;
    return frame.time == LateFrame::Started ? LastWords::Began : LastWords::Time;
}

std::optional<RunEntry> RaceRules::GetDecision(const CInfoTrameTCPIP& frame, qint64 hour)
{
    if (frame.run != desk.run || !desk.Knows(frame.bib)) return {};
    const int subject = SubjectOf(frame);
    const bool isOfTime = subject == LastWords::Time || subject == LastWords::Measured;
    if (isOfTime && !IsTimeOrStatus(frame.time)) return {};
    const LastWords::Word word{frame.bib, subject, hour, isOfTime ? frame.time : 0}; // as it was said first
    return RunEntry{.bib = frame.bib, .word = word, .isVerdict = frame.code == LateFrame::Stands};
}

static QString ReceivedLine(const CInfoTrameTCPIP& frame)
{
    return QString("Reseau : Recu %1 %2 %3 %4").arg(frame.code).arg(frame.bib).arg(frame.time).arg(frame.extra);
}

void RaceRules::TakeRunningTime(const CInfoTrameTCPIP& frame)
{
    desk.boards.OnRace({.bib = frame.bib, .time = frame.time, .text = BoardTimeFormat(), .noFullSend = true});
    desk.RecordLog(ReceivedLine(frame)); // ten a second would push all else out of the operator's sight
}

void RaceRules::LogReceived(const CInfoTrameTCPIP& frame, LogKind kind) { desk.Log(ReceivedLine(frame), kind); }
