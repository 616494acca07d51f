#include "timing/race/SlalomRules.h"
#include "core/Bits.h"

static constexpr int cancelled = -2; // in place of a penalty

static bool IsPenalty(int seconds) { return PenaltyCharacter(seconds) != ' '; }

void SlalomRules::OnTimeStored(int bib, bool manual)
{
    desk.ShowLine((manual ? "Saisie : " : "") + GetResultLine(bib, "Tps_chrono"));
}

// ---- The device

void SlalomRules::OnTimingFrame(const TimingRecord& record)
{
    switch (record.code) {
    case TimingCode::BibTime: return TakeTime(record.bib, record.time);
    case TimingCode::Finish: lastFinishBib = record.bib; return;
    case TimingCode::ShownTime: return TakeRunningTime(record, true);
    case TimingCode::BibTimeOfRun: return TakeTimeOfRun(record);
    case TimingCode::Penalty: return desk.Queue([=, this] { return StorePenalty(record); });
    }
}

static QString CancellationLine(int bib, const Gate& gate)
{
    if (gate.boat == 0) return QString("Annulation P Doss:%1 Portes:%2").arg(bib).arg(gate.number);
    return QString("Annulation P Doss:%1 Porte:%2 Equipier:%3").arg(bib).arg(gate.number).arg(gate.boat);
}

static QString PenaltyLine(int bib, const Gate& gate)
{
    const QString line = QString("Recu P Doss:%1 Pena:%2 ").arg(bib).arg(gate.seconds);
    if (gate.boat == 0) return line + QString("Portes:%1").arg(gate.number);
    return line + QString("Porte:%1 Equipier:%2").arg(gate.number).arg(gate.boat);
}

static QString ErrorLine(int bib, const Gate& gate, bool isTeamRace)
{
    const QString line = QString(isTeamRace ? "ERREUR PORTES " : "ERREUR ") +
                         (gate.seconds == cancelled ? "Annulation " : "") +
                         QString("P %1 %2 %3").arg(bib).arg(gate.seconds).arg(gate.number);
    return isTeamRace ? line + " " + QString::number(gate.boat) : line;
}

bool SlalomRules::StorePenalty(const TimingRecord& record)
{
    const int bib = record.bib;
    Gate gate = desk.gates.FromExtra(record.extra);
    gate.seconds = record.time;
    if (gate.seconds == -1) return true;

    if (!desk.Knows(bib) || !desk.gates.Has(gate) || !(IsPenalty(gate.seconds) || gate.seconds == cancelled)) {
        desk.RecordLog(ErrorLine(bib, gate, desk.gates.IsTeamRace()));
    } else if (gate.seconds == cancelled) {
        desk.RecordLog(CancellationLine(bib, gate));
        desk.CancelPenaltyState(bib, gate);
    } else {
        if (!desk.Store({{.bib = bib, .gates = {gate}}})) return false;
        desk.RecordLog(PenaltyLine(bib, gate));
    }
    return true;
}

// ---- The other computers

void SlalomRules::OnNetworkFrame(const CInfoTrameTCPIP& frame)
{
    if (TakeLinkFrame(frame)) return;
    const auto [categoryRank, rank] = SplitHighLow(quint32(frame.extra));
    switch (frame.code) {
    case 'A': return TakeTimes({frame});
    case 'T': return TakeRunningTime(frame);
    case 'I': return desk.boards.OnInter(1, frame.bib, frame.time, rank, categoryRank);
    case 'J': return desk.boards.OnInter(2, frame.bib, frame.time, rank, categoryRank);
    case 'P':
        if (!IsForThisRun(frame)) return;
        LogReceived(frame);
        return desk.Queue([=, this, said = desk.GetWords().HourOf(frame.delay)] { return StorePenalty(frame, said); },
            RaceDesk::Peer);
    case 'N':
        if (IsForThisRun(frame)) TakeRestart(frame);
        return;
    case 'G':
        if (IsForThisRun(frame))
            desk.Queue([=, this, said = desk.GetWords().HourOf(frame.delay)] { return StoreTotal(frame, said); },
                RaceDesk::Peer);
    }
}

void SlalomRules::TakeRestart(const CInfoTrameTCPIP& frame)
{
    const int age = frame.extra;
    const qint64 hour = age > 0 ? desk.GetWords().Before(age + frame.delay) : 0;
    desk.Queue([=, this] { return desk.StoreRestart(frame.bib, frame.time, hour); }, RaceDesk::Peer);
}

bool SlalomRules::StorePenalty(const CInfoTrameTCPIP& frame, qint64 said)
{
    const int bib = frame.bib;
    Gate gate = desk.gates.FromExtra(frame.extra);
    gate.seconds = frame.time;
    if (!desk.Knows(bib) || !desk.gates.Has(gate) || !(IsPenalty(gate.seconds) || gate.seconds < 0)) {
        LogReceived(frame, LogKind::Error);
        return true;
    }
    if (gate.seconds == cancelled) {
        desk.RecordLog(CancellationLine(bib, gate));
        desk.CancelPenaltyState(bib, gate);
    } else if (!desk.Store({{.bib = bib, .gates = {gate}, .said = said}})) {
        return false;
    }
    desk.boards.OnPenalty(bib, gate.number, gate.seconds);
    return true;
}

bool SlalomRules::StoreTotal(const CInfoTrameTCPIP& frame, qint64 said)
{
    const int total = std::max(frame.time, -1);
    if (desk.isGateByGate || !desk.Knows(frame.bib) || (total >= 0 && !desk.CanSpread(total))) {
        LogReceived(frame, LogKind::Error);
        return true;
    }
    if (!desk.Store({{.bib = frame.bib, .total = total, .said = said}})) return false;
    LogReceived(frame);
    desk.AnnounceResult(frame.bib);
    return true;
}

// ---- The operator

void SlalomRules::Enter(const RunEntry& entry)
{
    desk.Queue([=, this] {
        const QString before = desk.GetPenalties(entry.bib);
        if (!desk.Store({entry})) return false;
        desk.LogReplaced(entry, before);
        return true;
    });
}

// What another station has judged meanwhile stays.
void SlalomRules::FillGates(int bib, const Gate& first, const Gate& last, bool replaces)
{
    desk.Queue([=, this] {
        RunEntry entry{.bib = bib};
        const QString known = desk.GetPenalties(bib);
        for (int position = desk.gates.PositionOf(first); position <= desk.gates.PositionOf(last); ++position) {
            Gate gate = desk.gates.At(position);
            gate.seconds = 0;
            const bool isReplaced = replaces && PenaltyOf(known[position]).value_or(0) > 0;
            (isReplaced ? entry.gates : entry.filled).push_back(gate);
        }
        if (!desk.Store({entry})) return false;
        desk.LogReplaced(entry, known);
        return true;
    });
}

void SlalomRules::SetResult(int bib, int time, std::optional<int> total)
{
    desk.Queue([=, this] { return StoreFinish({.bib = bib, .time = time, .manual = true, .total = total}); });
}

void SlalomRules::Delete(int firstBib, int lastBib, Deleted what)
{
    RunEntry emptied{};
    if (what != Penalties) emptied.time = ChronoNone;
    if (what != Times) emptied.total = -1;
    RaceRules::Delete(firstBib, lastBib, emptied);
    desk.Queue([this] { return desk.boards.OnList(), true; });
}
