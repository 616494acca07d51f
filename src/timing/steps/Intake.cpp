#include "timing/steps/Intake.h"
#include "core/Text.h"
#include "timing/steps/Duplication.h"
#include "timing/steps/Proposals.h"
#include <QScopedValueRollback>

// ---- Which impulses of the device count

static bool Drop(TimedRun& run, const Sequence& row, const char* reason)
{
    run.listener.Log(QString("Impulsion %1 ignorée (%2) : %3")
                         .arg(channelNames[row.channel].ofWaiting, reason, FormatChrono(row.time, sequenceTimeFormat)));
    return false;
}

static std::optional<Sequence> FindFromDevice(TimedRun& run, Channel channel, int time)
{
    for (const Sequence& stored : run.Sequences(channel).GetAll())
        if (stored.provenance == Provenance::Device && stored.time == time) return stored;
    return {};
}

// A device that missed the answer to an impulse, or to a bounce, may repeat it after a later one.
static bool IsLateRepetition(TimedRun& run, const Sequence& row)
{
    const ChannelState& channel = run.channels[row.channel];
    return row.time < channel.lastTime &&
           (channel.heard.contains(row.time) || FindFromDevice(run, row.channel, row.time));
}

static bool Admit(TimedRun& run, const Sequence& row)
{
    if (row.provenance != Provenance::Device) return true;
    if (!IsInter(row.channel) && run.clock.GetCorrection() == 0 && !run.settings.impulseMode) run.clock.Set(row.time);

    ChannelState& channel = run.channels[row.channel];
    if (channel.light == Light::Closed) return Drop(run, row, "feu fermé");
    if (IsLateRepetition(run, row)) return Drop(run, row, "répétition");
    const qint64 last = channel.Hear(row.time);
    if (last >= 0 && row.time >= last && row.time - last <= channel.bounceDelay * qint64(100))
        return Drop(run, row, "rebond");
    if (run.modes.IsOn(Mode::Beep)) run.listener.Beep();
    return true;
}

// The device repeats what a session that was killed had stored and not answered.
static std::optional<Sequence> FindRepeated(TimedRun& run, const Sequence& row)
{
    if (row.provenance != Provenance::Device || run.channels[row.channel].lastTime >= 0) return {};
    return FindFromDevice(run, row.channel, row.time);
}

// ---- First the rows

static bool WriteRows(TimedRun& run)
{
    std::vector<Impulse*> missing;
    for (Impulse& impulse : run.pending.all) {
        if (impulse.place == Impulse::InDatabase) continue;
        if (const int seq = run.store.Find(impulse.row)) impulse.row.seq = seq;
        else missing.push_back(&impulse);
        run.RaiseLastSeq(impulse.FirstSeq());
    }
    bool isOvertaken = false; // another computer took a number: the rest move too, and stay in order
    for (Impulse* impulse : missing) {
        isOvertaken = isOvertaken || run.store.GetLastOfGroup(impulse->row) > 0;
        if (isOvertaken) {
            run.RaiseLastSeq(run.store.GetLastSeq());
            impulse->Number(run.NextSeq());
        }
        if (!run.store.Write(impulse->row) || (impulse->twin && !run.store.Write(impulse->TwinRow()))) return false;
    }
    return true;
}

static bool StoreRows(TimedRun& run)
{
    if (run.pending.AreAtLeast(Impulse::InDatabase)) return true;
    if (!TryTransaction(run.base.driver, [&] { return WriteRows(run); })) return false;
    run.pending.MarkStored();
    std::erase_if(run.pending.all, [&](const Impulse& impulse) { return impulse.row.run != run.number; });
    return true;
}

// ---- Then what follows from them

static void TakeBibs(TimedRun& run)
{
    for (Impulse& impulse : run.pending.all) TakeBib(run, impulse);
}

void EnterImpulse(Change& change, const Impulse& impulse)
{
    if (impulse.twin) change.Link(impulse.TwinRow());
    change.Link(impulse.row);
    change.Report(impulse.row);
}

static bool EnterPending(TimedRun& run, const std::function<void()>& answer)
{
    std::vector<Impulse>& impulses = run.pending.all;
    if (impulses.empty()) return true;
    TakeBibs(run);
    const QScopedValueRollback mute(run.out.isMute, std::ranges::all_of(impulses, &Sequence::IsOfPeer, &Impulse::row));
    const auto enter = [&](Change& change) {
        for (const Impulse& impulse : impulses) {
            EnterImpulse(change, impulse);
            ShareCommonStart(run, change, impulse.row);
        }
    };
    if (!Change::Commit(run, enter, answer)) return false;
    impulses.clear();
    return true;
}

bool StorePending(TimedRun& run, const std::function<void()>& answer)
{
    return StoreRows(run) && (run.isEditing || EnterPending(run, answer));
}

// While the database refuses, only the timer asks it again: each try keeps the window waiting.
static void TryPending(TimedRun& run, const std::function<void()>& answer)
{
    if (run.willTryPending || StorePending(run, answer)) return;
    run.TellRefusal();
    run.willTryPending = true;
    run.work.Later([&run] {
        run.willTryPending = false;
        FlushPending(run);
    });
}

void FlushPending(TimedRun& run) { TryPending(run, {}); }

bool CatchUp(TimedRun& run) { return StoreRows(run) && run.work.StoreRefused() && EnterPending(run, {}); }

void TakeUpPending(TimedRun& run)
{
    run.pending.TakeUpFile();
    if (run.pending.all.empty()) return;
    run.listener.Log(QString("Impulsions en attente reprises : %1").arg(run.pending.all.size()));
    for (const Impulse& impulse : run.pending.all) {
        const Sequence& row = impulse.row;
        run.RaiseLastSeq(impulse.FirstSeq());
        if (row.run != run.number) continue;
        if (row.provenance == Provenance::Device) run.channels[row.channel].Hear(row.time);
        TakeOutOfBox(run, row.channel, row.bib);
    }
    FlushPending(run);
    FillEmptyBoxes(run);
}

// ---- Intake

static void KeepWaiting(TimedRun& run)
{
    if (!run.pending.AreAtLeast(Impulse::InDatabase)) TakeBibs(run); // the file must say whose impulse it is
    if (!run.pending.KeepInFile())
        run.out.TellOnce(run.toldDanger,
            "Les impulsions en attente ne sont sur aucun disque !\nÉcriture impossible dans " + run.pending.path +
                ".\nNe quittez pas le chronométrage avant qu'elles soient enregistrées.");
    run.out.backup.Add(run.pending.all.back().row);
    run.out.SyncBackup();
}

// A device repeats what is not answered, and the repetition is a bounce: that too is answered only when all is safe.
static void AnswerIfSafe(const TimedRun& run, const std::function<void()>& answer)
{
    if (run.pending.AreAtLeast(Impulse::InFile)) answer();
}

QString AddImpulse(TimedRun& run, Sequence row, const std::function<void()>& answer)
{
    const auto repeated = FindRepeated(run, row);
    if (!Admit(run, row)) return AnswerIfSafe(run, answer), QString();

    row.run = run.number;
    if (repeated)
        run.pending.all.push_back({*repeated, {}, true, Impulse::InDatabase}); // its time may still be missing
    else run.pending.all.emplace_back(Impulse{row, run.modes.GetTwin(row.channel)}).Number(run.NextSeq());
    if (!run.isEditing) TakeBibs(run); // else the edit may still change who is next
    const QString bib = run.pending.all.back().row.bib;
    TryPending(run, answer);
    if (run.pending.all.empty()) return bib;

    KeepWaiting(run);
    AnswerIfSafe(run, answer);
    return {};
}

int BibToEcho(const QString& bib) { return IsNumber(bib) ? bib.toInt() : 0; }

void EchoImpulse(TimedRun& run, Channel channel, int bib, int time, int extra)
{
    run.out.Send({run.number, channelNames[channel].frame, std::max(bib, 0), time, extra});
}

// ---- The operator's keys

void AddManualImpulse(TimedRun& run, Channel channel, int time)
{
    const QString bib = AddImpulse(run, {channel, time, Provenance::Manual});
    EchoImpulse(run, channel, channel == Channel::Start ? BibToEcho(bib) : 0, time, Provenance::Manual.unicode());
}

void RefuseStatus(TimedRun& run, const QString& bib, Channel passed)
{
    const char* what = passed == Channel::Start ? " déjà Parti !!!" : " déja Arrivé !!!";
    run.out.Refuse("Dossard " + bib + what, "Information Chrono");
}

static bool MayTakeStatus(TimedRun& run, Channel channel, const QString& bib)
{
    if (bib.isEmpty()) return run.listener.Beep(), false;
    const BibTime known(run, bib);
    const bool hasPassed = (channel == Channel::Start ? known.StartTime() : known.FinishTime()) > 0;
    if (!hasPassed && !run.pending.Holds(channel, bib)) return true;
    RefuseStatus(run, bib, channel);
    return false;
}

void MarkAbsent(TimedRun& run)
{
    const QString bib = NormalBib(run.BibText(Channel::Start));
    if (MayTakeStatus(run, Channel::Start, bib))
        AddImpulse(run, {Channel::Start, ChronoAbsent, Provenance::Manual, bib});
}

void MarkAbandon(TimedRun& run)
{
    QString& box = run.BibText(Channel::Finish);
    BibsOfFinish bibs = run.modes.IsOn(Mode::MultiFinish) ? SplitBibs(box) : BibsOfFinish();
    if (bibs.first.isEmpty()) bibs = {NormalBib(box), {}};
    if (!MayTakeStatus(run, Channel::Finish, bibs.first)) return;
    box = bibs.rest;
    AddImpulse(run, {Channel::Finish, ChronoAbandon, Provenance::Manual, bibs.first});
    for (Channel channel : {Channel::Inter1, Channel::Inter2})
        if (TakeOutOfBox(run, channel, bibs.first)) ProposeBib(run, channel);
}
