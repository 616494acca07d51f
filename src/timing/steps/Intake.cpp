#include "timing/steps/Intake.h"
#include "core/Number.h"
#include "core/Text.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Duplication.h"
#include "timing/steps/Keys.h"
#include "timing/steps/Loading.h"
#include "timing/steps/Patrol.h"
#include "timing/steps/Proposals.h"

// ---- Which impulses of the device count

// The backup file tells later that there was one: with a closed light it may have been a boat.
static bool Drop(TimedRun& run, Sequence row, const char* reason)
{
    row.run = run.number;
    run.listener.Log(QString("Impulsion %1 ignorée (%2) : %3")
            .arg(channelNames[row.channel].ofWaiting, reason, FormatChrono(row.time, sequenceTimeFormat)));
    run.out.backup.AddIgnored(row, reason);
    run.out.SyncBackup();
    if (run.GetLight(row.channel) == Light::Closed) run.keptOut.push_back(row);
    return false;
}

// The device repeats what it got no answer to, its last impulses after a failure of its own, and all when it is asked. Who
// has read an impulse from its display while the cable was out has typed the hundredths.
static std::optional<Sequence> FindRepeated(TimedRun& run, const Sequence& row)
{
    if (row.provenance != Provenance::Device) return {};
    const CSqlTableHeureChrono& rows = run.Sequences(row.channel);
    if (const auto sent = rows.SentAt(row.time)) return sent;
    for (const Sequence& typed : rows.WithTime(row.time, hundredth - 1))
        if (typed.IsByHand() && typed.SentTime() == typed.time && typed.time % hundredth == 0) return typed;
    return {};
}

// A session that was killed may have stored the row alone.
static bool LacksTime(const TimedRun& run, const Sequence& stored)
{
    const int row = run.results.FindRow(stored.bib);
    if (row < 0) return false;
    if (!IsInter(stored.Timed())) return run.results.GetInt(row, "Tps_chrono", run.number) == ChronoNone;
    return run.results.All().GetCellInt(row, stored.channel == Channel::Inter1 ? "Tps_inter1" : "Tps_inter2") ==
           ChronoNone;
}

// Not that of an impulse which is sent again, after a restart of this computer perhaps. One beside a key that was pressed
// while the cable was out is old: the device may have been set since.
static void FollowClock(TimedRun& run, int time)
{
    const auto isOfKey = [=](int key) { return std::abs(TimeBetween(time, key)) <= keyLate; };
    if (!run.settings.impulseMode) run.clock.Follow(time, std::ranges::any_of(run.blindKeys, isOfKey));
}

// Another computer may time with what this one leaves out, but with no bounce of it.
static void TellKeptOut(TimedRun& run, const Sequence& row)
{
    const ChannelState& channel = run.channels[row.channel];
    const auto isBounceOf = [&](const Sequence& before) {
        const int lag = row.time - before.time;
        return before.channel == row.channel && lag >= 0 && lag <= channel.bounceDelay * 100;
    };
    if (!channel.heard.contains(row.time) && std::ranges::none_of(run.keptOut, isBounceOf))
        run.out.Send({run.number, channelNames[row.channel].frame, LeadingInt(row.bib), row.time});
}

static bool Admit(TimedRun& run, const Sequence& row, const std::optional<Sequence>& repeated)
{
    if (row.provenance != Provenance::Device) return true;
    run.isDeviceLost = false;
    ChannelState& channel = run.channels[row.channel];
    if (channel.light == Light::Closed) {
        FollowClock(run, row.time);
        if (!repeated) TellKeptOut(run, row);
        return Drop(run, row, "feu fermé");
    }
    const auto [heard, isNew] = channel.heard.insert(row.time);
    const bool isUnfinished = repeated && (run.out.backup.Lacks(*repeated) || LacksTime(run, *repeated));
    if (!isNew || repeated) return isUnfinished || Drop(run, row, "répétition");
    if (heard != channel.heard.begin() && row.time - *std::prev(heard) <= channel.bounceDelay * 100)
        return Drop(run, row, "rebond");
    FollowClock(run, row.time);
    if (run.modes.IsOn(Mode::Beep))
        run.out.AfterStep([&run, channel = row.channel] { run.listener.SoundImpulse(channel); });
    return true;
}

// ---- First the rows

static bool WriteRows(TimedRun& run)
{
    std::vector<Impulse*> missing;
    for (Impulse& impulse : run.pending.all) {
        if (impulse.place == Impulse::InDatabase) continue;
        if (const int seq = run.store.Find(impulse.row)) impulse.row.seq = seq;
        else missing.push_back(&impulse);
        run.RaiseLastSeq(impulse.row.FirstSeq());
    }
    bool isOvertaken = false; // another computer took a number: the rest move too, and stay in order
    for (Impulse* impulse : missing) {
        isOvertaken = isOvertaken || run.store.GetLastOfGroup(impulse->row) > 0;
        if (isOvertaken) {
            run.RaiseLastSeq(run.store.GetLastSeq());
            impulse->row.Renumber(run.NextSeq());
        }
        if (!run.store.Write({impulse->row})) return false;
    }
    return true;
}

static bool StoreRows(TimedRun& run)
{
    if (run.pending.AreAtLeast(Impulse::InDatabase)) return true;
    if (!TryTransaction(run.base.driver, [&] { return WriteRows(run); })) return false;
    run.pending.MarkStored();
    std::erase_if(run.pending.all, [&](const Impulse& impulse) { return impulse.row.run != run.number; });
    if (run.pending.all.empty()) run.pending.Finish();
    return true;
}

// ---- Then what follows from them

static void TakeBibs(TimedRun& run)
{
    for (const bool isWithout : {false, true}) // a boat that is named is not expected for another impulse
        for (Impulse& impulse : run.pending.all)
            if (impulse.row.bib.isEmpty() == isWithout) TakeBib(run, impulse);
}

void EnterImpulse(Change& change, const Impulse& impulse)
{
    change.Link(impulse.row);
    change.Report(impulse.row);
}

static bool EnterPending(TimedRun& run, const std::function<void()>& answer)
{
    std::vector<Impulse>& impulses = run.pending.all;
    if (impulses.empty()) return true;
    TakeBibs(run);
    const auto enter = [&](Change& change) {
        for (const Impulse& impulse : impulses) {
            EnterImpulse(change, impulse);
            if (impulse.keySeq == 0 || !TakeOverKey(run, change, impulse)) ShareCommonStart(run, change, impulse.row);
        }
    };
    return Change::Commit(run, enter, [&] {
        if (answer) answer();
        run.pending.Finish(); // the boxes go by the tables from now on
    });
}

bool StorePending(TimedRun& run, const std::function<void()>& answer)
{
    if (!run.HoldsImpulses()) { // else who is next may still change
        if (!FollowBibs(run)) return false;
        TakeBibs(run);
    }
    return StoreRows(run) && (run.HoldsImpulses() || EnterPending(run, answer));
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

bool CatchUp(TimedRun& run)
{
    return FollowBibs(run) && StoreRows(run) && run.work.StoreRefused() && EnterPending(run, {});
}

// Its row was stored, and has its bib unless the session ended before.
static bool IsDone(TimedRun& run, const Impulse& impulse)
{
    if (impulse.hasTakenBib) return false;
    const auto row = run.Sequences(impulse.row.channel).WithSeq(impulse.row.seq);
    return !row || !row->bib.isEmpty() || !row->formerBib.isEmpty();
}

// Nobody has seen them take the bibs that were expected.
static void TakeBibsAloud(TimedRun& run)
{
    for (Impulse& impulse : run.pending.all) {
        if (impulse.hasTakenBib) continue;
        TakeBib(run, impulse);
        const Sequence& row = impulse.row;
        if (row.bib.isEmpty()) continue;
        run.listener.Log(QString("%1 de %2, pendant une saisie : dossard %3, à vérifier")
                .arg(channelNames[row.channel].title, FormatChrono(row.time, sequenceTimeFormat), row.bib));
    }
}

void TakeUpPending(TimedRun& run)
{
    run.pending.TakeUpFile(FileOwner(run.base), [&](const QString& path, const QString& other) {
        run.out.TellFailure(path + " garde des impulsions de " + other +
                            ", que sa base n'a pas enregistrées.\nIl reste tel quel : supprimez-le s'il ne sert plus.");
    });
    std::erase_if(run.pending.all, [&](const Impulse& impulse) { return IsDone(run, impulse); });
    if (run.pending.all.empty()) return run.pending.Finish();
    run.listener.Log(QString("Impulsions en attente reprises : %1").arg(run.pending.all.size()));
    for (const Impulse& impulse : run.pending.all) {
        const Sequence& row = impulse.row;
        run.RaiseLastSeq(row.FirstSeq());
        if (row.run != run.number) continue;
        if (row.provenance == Provenance::Device) run.channels[row.channel].heard.insert(row.time);
        TakeOutOfBox(run, row.channel, row.bib);
    }
    TakeBibsAloud(run);
    FlushPending(run);
    ProposeBibs(run);
}

// ---- Intake

// They may share the database, and the boat is expected there all the same.
static void TellWaiting(TimedRun& run, const Impulse& impulse)
{
    const Sequence& row = impulse.row;
    if (row.Timed() == Channel::Start && row.time > 0 && !row.IsOfPeer() && !IsOuvreur(row.bib))
        run.out.Send({run.number, LateFrame::Left, LeadingInt(row.bib), row.time, LateFrame::Waits});
}

static void KeepWaiting(TimedRun& run)
{
    if (!run.pending.AreAtLeast(Impulse::InDatabase)) TakeBibs(run); // the file must say whose impulse it is
    run.pending.KeepInFile();
    if (!run.pending.AreAtLeast(Impulse::InFile))
        run.out.TellOnce(run.toldDanger,
            "Les impulsions en attente ne sont sur aucun disque !\nÉcriture impossible dans " + run.pending.GetPath() +
                ".\nNe quittez pas le chronométrage avant qu'elles soient enregistrées.");
    run.out.backup.Add(run.pending.all.back().row);
    run.out.SyncBackup();
    TellWaiting(run, run.pending.all.back());
}

// A receiver whose cable is back tells all that it has kept, and which key was pressed for which boat shows only then.
static void AwaitOthers(TimedRun& run, Impulse& impulse)
{
    constexpr int patience = 1000;
    const Sequence& row = impulse.row;
    impulse.isLate = row.provenance == Provenance::Device && run.clock.GetLateness(row.time).value_or(0) > tellsLate;
    if (!impulse.isLate || !HasKey(run, row)) return;
    impulse.patience.setRemainingTime(patience);
    run.work.Later([&run] { FlushPending(run); }, patience);
}

// A device repeats what is not answered, and the repetition is a bounce: that too is answered only when all is safe.
static void AnswerIfSafe(const TimedRun& run, const std::function<void()>& answer)
{
    if (run.pending.AreAtLeast(Impulse::InFile)) answer();
}

// Once for the boats that had started before.
static void TellDoubtfulHour(TimedRun& run, const Sequence& row)
{
    const bool isOfComputer =
        row.provenance == Provenance::Manual || (row.provenance == Provenance::Device && run.settings.impulseMode);
    if (row.time < 0 || !isOfComputer || run.clock.GetCorrection() || !std::exchange(run.isHourDoubtful, false)) return;
    if (run.GetAll(Channel::Start).empty()) return; // all times until now were typed
    run.listener.Log("L'heure de l'ordinateur a pu être réglée depuis les premiers départs : vérifiez celle de cette "
                     "impulsion");
}

void AddImpulse(TimedRun& run, Sequence row, const std::function<void()>& answer, bool takesBib)
{
    const auto repeated = FindRepeated(run, row);
    if (!Admit(run, row, repeated)) return AnswerIfSafe(run, answer);
    TellDoubtfulHour(run, row);

    row.run = run.number;
    if (row.time < 0) row.noted = run.clock.Now();
    row.twin = run.modes.GetTwin(row.channel);
    if (repeated) run.pending.all.push_back({*repeated, true, Impulse::InDatabase}); // its time may still be missing
    else run.pending.all.emplace_back(Impulse{row, !takesBib}).row.Renumber(run.NextSeq());
    if (run.typing == row.channel) run.pending.all.back().typedBefore = run.BibText(row.channel);
    if (!repeated) AwaitOthers(run, run.pending.all.back());
    TryPending(run, answer);
    if (run.pending.all.empty()) return;

    KeepWaiting(run);
    AnswerIfSafe(run, answer);
}

// ---- The operator's keys

void AddManualImpulse(TimedRun& run, Channel channel, int time, bool isSecondClick)
{
    if (!run.settings.deviceCode.isEmpty() && !run.clock.IsKnown() && !run.settings.impulseMode)
        run.listener.Log("Impulsion manuelle à l'heure de l'ordinateur : celle du chronomètre n'est pas encore connue");
    if (run.isCableOut) run.blindKeys.push_back(time);
    const Channel shown = run.modes.GetShown(channel);
    const bool takesBib = !isSecondClick || run.modes.HoldsList(shown); // where each was typed beforehand
    AddImpulse(run, {shown, time, Provenance::Manual}, [] {}, takesBib);
}

void RefuseStatus(TimedRun& run, const QString& bib, Channel passed)
{
    const char* what = passed == Channel::Start ? " déjà Parti !!!" : " déja Arrivé !!!";
    run.out.Refuse("Dossard " + bib + what, "Information Chrono");
}

// The next impulse must not take what was typed for a status.
static void DropBib(TimedRun& run, Channel channel, const QString& bib)
{
    if (TakeOutOfBox(run, channel, bib)) ProposeBibs(run);
}

static bool MayTakeStatus(TimedRun& run, Channel channel, const QString& bib)
{
    if (bib.isEmpty()) return run.listener.Beep(), false;
    const BibTime known(run, bib);
    const bool hasPassed =
        channel == Channel::Start ? known.StartTime() > 0 : known.FinishTime() > 0 && !AwaitsBoat(run, known);
    if (!hasPassed && !run.pending.Holds(channel, bib)) return true;
    RefuseStatus(run, bib, channel);
    return false;
}

void MarkStatus(TimedRun& run, int status, Channel channel)
{
    const Channel passed = status == ChronoAbsent ? Channel::Start : Channel::Finish;
    FollowBibs(run); // the box may propose a former one
    QString& box = run.BibText(channel);
    const auto [bib, rest] = run.modes.HoldsList(channel) ? SplitBibs(box) : BibsOfFinish{NormalBib(box), {}};
    if (!MayTakeStatus(run, passed, bib)) return DropBib(run, channel, bib);
    if (passed == Channel::Finish) box = rest;
    AddImpulse(run, {channel, status, Provenance::Manual, bib});
}
