#include "timing/steps/PeerFrames.h"
#include "timing/steps/Intake.h"
#include "timing/steps/ResultEntries.h"

static void TakeImpulse(TimedRun& run, Channel channel, const CInfoTrameTCPIP& frame)
{
    if (!run.settings.takesPeerImpulses) return;
    AddImpulse(run,
        {channel,
            frame.time,
            frame.extra == Provenance::Manual.unicode() ? Provenance::PeerManual : Provenance::Peer,
            IsGiven(frame.bib) ? QString::number(frame.bib) : QString(),
            IsInter(channel) ? -1 : frame.extra});
}

// ---- Requests

static void SendRunTime(TimedRun& run, int row, const char* column)
{
    const int bib = run.results.All().GetCellInt(row, "Dossard"), time = run.results.GetInt(row, column, run.number);
    run.out.Send({run.number, 'A', bib, time}, QString("Reseau : Envoi A %1 %2").arg(bib).arg(time));
}

static void AnswerRequest(TimedRun& run, int bib, int letter)
{
    run.listener.Log(QString("Reseau : Recu ? %1").arg(bib));
    const auto channel = ChannelNamed(&ChannelNames::frame, letter);
    if (!channel) {
        if (const int row = run.results.All().FindRowByBib(bib); row >= 0) SendRunTime(run, row, "Tps_chrono");
    } else if (const auto found = run.Sequences(*channel).FirstWith(QString::number(bib))) {
        run.out.Send(
            {run.number, 'r', bib, found->time, letter}, QString("Reseau : Envoi r %1 %2").arg(bib).arg(letter));
    } else {
        run.out.Send({run.number, 'r', bib, -1, letter});
    }
}

static void SendAllTimes(TimedRun& run, int bib)
{
    run.listener.Log(QString("Reseau : Recu ! %1").arg(bib));
    for (int row = 0; row < run.results.All().GetNbRows(); ++row) SendRunTime(run, row, "Tps");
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
    if (seconds < 0) return;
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
    }
}
