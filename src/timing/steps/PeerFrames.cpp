#include "timing/steps/PeerFrames.h"
#include "timing/steps/Corrections.h"
#include "timing/steps/Intake.h"
#include "timing/steps/ResultEntries.h"
#include <QScopedValueRollback>

static void Correct(TimedRun& run, const std::function<bool()>& correction) // which is not sent back
{
    run.Store([=, &run] {
        const QScopedValueRollback mute(run.out.isMute, true);
        return correction();
    });
}

// A start that has another bib by now comes again: the hour tells which it is.
static std::optional<Sequence> FindKnown(TimedRun& run, Channel channel, int time, const QString& bib)
{
    for (const Sequence& row : run.Sequences(channel).WithTime(time))
        if (row.IsOfPeer() && (bib.isEmpty() || row.bib.isEmpty() || row.bib == bib)) return row;
    return {};
}

static void TakeImpulse(TimedRun& run, Channel sent, const CInfoTrameTCPIP& frame)
{
    if (!run.settings.takesPeerImpulses) return;
    const Channel channel = run.modes.GetShown(sent);
    const QString bib = IsGiven(frame.bib) ? QString::number(frame.bib) : QString();
    const auto known = FindKnown(run, channel, frame.time, bib);
    if (known && (bib.isEmpty() || known->bib == bib)) return;
    if (known) return Correct(run, [=, &run] { return EditBib(run, channel, known->seq, bib); });
    AddImpulse(run,
        {channel,
            frame.time,
            frame.extra == Provenance::Manual.unicode() ? Provenance::PeerManual : Provenance::Peer,
            bib,
            IsInter(channel) ? -1 : frame.extra});
}

// The bib has no start any more.
static void WithdrawStart(TimedRun& run, int bib)
{
    const auto start = run.LinkedTo(Channel::Start, QString::number(bib));
    if (run.settings.takesPeerImpulses && start && start->IsOfPeer())
        Correct(run, [=, &run] { return EditBib(run, start->channel, start->seq, {}); });
}

static void SendRunTime(TimedRun& run, int bib)
{
    const auto [time, typed] = run.results.GetTime(bib, run.number).value_or(EnteredTime());
    run.out.Send(
        {run.number, 'A', bib, time, typed ? TypedExtra(0) : 0}, QString("Reseau : Envoi A %1 %2").arg(bib).arg(time));
}

// What somebody decided at a desk or at the start holds here too, and the boat is no longer expected.
static void TakeDecision(TimedRun& run, const CInfoTrameTCPIP& frame)
{
    const QString bib = QString::number(frame.bib);
    const bool hasRank = qint16(frame.extra) != -1;
    if (frame.time == ChronoNone && !hasRank) return; // it follows from impulses, which came here too
    const bool isDecision =
        frame.time < 0 || IsTyped(frame.extra) || (frame.time == ChronoNone && run.entries.contains(bib));
    if (!isDecision || run.results.FindRow(bib) < 0 || (IsGiven(frame.run) && frame.run != run.number)) return;
    if (const BibTime known(run, bib); known.isEntered && known.time == frame.time) return; // it is told again
    Correct(run, [=, &run] { return EnterTime(run, bib, frame.time); });
    if (frame.time != ChronoNone) return;
    run.out.AfterStep(
        [=, &run] { // what was measured counts again, unless the boat has started anew, as the next frame says
            if (run.results.GetInt(run.results.FindRow(bib), "Tps_chrono", run.number) != ChronoNone)
                SendRunTime(run, frame.bib);
        });
}

// ---- Requests

static void AnswerRequest(TimedRun& run, int bib, int letter)
{
    run.listener.Log(QString("Reseau : Recu ? %1").arg(bib));
    const auto channel = ChannelNamed(&ChannelNames::frame, letter);
    if (!channel) {
        if (run.results.All().FindRowByBib(bib) >= 0) SendRunTime(run, bib);
    } else if (const auto found = run.LinkedTo(*channel, QString::number(bib))) {
        run.out.Send(
            {run.number, 'r', bib, found->time, letter}, QString("Reseau : Envoi r %1 %2").arg(bib).arg(letter));
    } else {
        run.out.Send({run.number, 'r', bib, -1, letter});
    }
}

static void SendAllTimes(TimedRun& run, int bib)
{
    run.listener.Log(QString("Reseau : Recu ! %1").arg(bib));
    const CSqlTableChrono& results = run.results.All();
    for (int row = 0; row < results.GetNbRows(); ++row) // the others know more of a boat that has none here
        if (run.results.GetInt(row, "Tps_chrono", run.number) != ChronoNone)
            SendRunTime(run, results.GetCellInt(row, "Dossard"));
}

// ---- Penalties; those of a team are for the slalom window

static void StoreReceivedGates(TimedRun& run)
{
    for (const auto& ofBib : std::exchange(run.receivedGates, {}))
        run.Store([=, &run] { return SetBibGates(run, ofBib.first, ofBib.second); });
}

// Each gate has a frame of its own. With a commit for each, the next finish would wait for twenty.
static void TakePenalty(TimedRun& run, const CInfoTrameTCPIP& frame)
{
    if (run.results.All().nbBoats > 1 || (IsGiven(frame.run) && frame.run != run.number)) return;
    const int bib = frame.bib, seconds = frame.time, gate = frame.extra;
    run.listener.Log(QString("Réseau : Recu P Doss:%1 Pena:%2 Portes:%3").arg(bib).arg(seconds).arg(gate));
    if (seconds < -1) return; // a cancelled gate counts all the same
    if (run.receivedGates.empty()) run.out.AfterStep([&run] { StoreReceivedGates(run); });
    run.receivedGates[bib].push_back({gate, seconds});
}

void DispatchFrame(TimedRun& run, const CInfoTrameTCPIP& frame)
{
    if (const auto channel = ChannelNamed(&ChannelNames::frame, frame.code)) return TakeImpulse(run, *channel, frame);
    switch (frame.code) {
    case '?': return AnswerRequest(run, frame.bib, frame.extra);
    case '!': return SendAllTimes(run, frame.bib);
    case 'P': return TakePenalty(run, frame);
    case 'A': return TakeDecision(run, frame);
    case '$': return WithdrawStart(run, frame.bib);
    }
}
