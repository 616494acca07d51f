#include "timing/steps/Change.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/FinalRun.h"
#include "results/RunTimes.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Patrol.h"
#include "timing/steps/Proposals.h"
#include "timing/steps/Rounds.h"
#include <QScopedValueRollback>
#include <ranges>

// A bib stands on one row of each end of the course. Each row knows in `takenFrom` which one had its bib before, and that
// one the row before it: so they form a chain, at whose end stands whoever had the bib first. A row that has lost its bib
// waits for it. Link adds a row to the chain (TakeFrom) and, when its bib was a slip, gives that back along it (GiveBack). A
// row that gets another bib while it waits in the middle leaves the chain, whose ends are joined first (WaitNoLonger): it
// would else have a bib back that a person has corrected. Only for teams does FollowPatrol link once more: the boat that
// counts.

bool Change::Commit(TimedRun& run, const Plan& plan, const std::function<void()>& whenSafe)
{
    Change change(run);
    const auto store = [&] {
        plan(change);
        return change.Store();
    };
    if (!TryTransaction(run.base.driver, store)) {
        change.Undo();
        return false;
    }
    change.Secure();
    if (whenSafe) whenSafe();
    change.Publish();
    return true;
}

// ---- The plan

void Change::Put(const Sequence& given)
{
    Sequence row = given;
    CSqlTableHeureChrono& table = run.Sequences(row.channel);
    const auto known = forgotten.extract(row.seq);
    const auto before = known ? std::optional(known.mapped()) : table.WithSeq(row.seq);
    if (known && before->bib == row.bib && before->time == row.time) {
        row.reserve = before->reserve;
        row.formerBib = before->formerBib;
    }
    if (before && row.SentTime() == 0) row.sent = before->SentTime();
    written.push_back({row, before});
    table.Put(row);
}

void Change::Forget(const Sequence& row, int seq)
{
    run.Sequences(row.channel).Remove(row.seq);
    forgotten.insert({seq, row});
    Retime(row.Timed(), row.bib);
}

void Change::Link(const Sequence& given)
{
    Sequence row = given;
    const auto before = run.Sequences(row.channel).WithSeq(row.seq);
    const bool isCorrected = before && before->bib != row.bib;
    if (isCorrected) {
        const bool isFinish = before->Timed() == Channel::Finish && before->time > 0;
        if (isFinish && !before->IsOfPeer() && !isReplay) {
            Say(before->bib, LastWords::Measured, run.words.Now());
            Say(row.bib, LastWords::Given, run.words.Now());
        }
        WaitNoLonger(*before);
        row.takenFrom = 0;
        row.isProposed = false;
    }
    const auto other = run.FindOther(row);
    if (other && IsOtherBoat(run, row, *other)) {
        PutInPatrol(row, *other);
    } else {
        if (other) TakeFrom(*other, row);
        else if (const auto former = GetFormerStart(row))
            restarts.Move(*former, isCorrected ? row : before.value_or(row), row);
        Put(row);
        if (other) GiveBack(*other); // the start that came behind a status, and counts now
    }
    const int former = before ? before->time : ChronoNone; // a status that a key gave
    if (former < 0 && !isReplay) Say(before->bib, LastWords::Noted, run.words.Now(), LateFrame::Withdrawn);
    if (row.time < 0 && !isReplay) Say(row.bib, LastWords::Noted, run.words.Now(), row.time);
    if (isCorrected) GiveBack(*before);
    Retime(row.Timed(), row.bib);
    FollowPatrol(GetTeam(row));
    if (isCorrected) FollowPatrol(GetTeam(*before));
}

// Which only another computer has or had, or of which nothing but a typed time is known.
std::optional<Sequence> Change::GetUnheardAttempt(const Sequence& row) const
{
    if (const auto ofPeer = run.GetPeerAttempt(row)) return ofPeer;
    const Entry typed = run.entries.value(row.bib);
    if (!HasRaced(typed.time) || row.seq <= typed.seq || TimeBetween(typed.hour, row.time) <= 0) return {};
    return Sequence{Channel::Start, typed.hour, Provenance::Manual, row.bib, -1, 0, run.number};
}

// The same, or whose bib this one has taken before its hour is put right.
std::optional<Sequence> Change::GetFormerStart(const Sequence& row) const
{
    if (const auto unheard = GetUnheardAttempt(row)) return unheard;
    const auto before = run.WithSeq(row.seq), former = run.WithSeq(row.takenFrom);
    const bool isMoved = before && before->bib == row.bib && before->time != row.time;
    if (const auto unheard = isMoved ? GetUnheardAttempt(*before) : std::nullopt) return unheard;
    return isMoved && former && former->formerBib == row.bib ? former : std::nullopt;
}

void Change::TakeFrom(const Sequence& loser, Sequence& row)
{
    Sequence emptied = loser;
    emptied.formerBib = std::exchange(emptied.bib, {});
    if (!IsInter(row.channel) && row.reserve >= 0) emptied.reserve = row.reserve;
    // The gun's own row had the bib that was expected: the boat that is named for it has lost no other start.
    const bool isSameImpulse =
        row.provenance == Provenance::Duplicate && row.time == loser.time && !run.WithSeq(row.seq);
    Put(emptied);
    // What was a slip for the key was one for the device that came after it, and so goes back to whose it was before.
    const bool isOfKey = !row.IsByHand() && !run.Sequences(row.channel).WithSeq(row.seq) && AreOnePassage(loser, row);
    row.takenFrom = isOfKey || isSameImpulse ? loser.takenFrom : loser.seq;
    restarts.TakeBib(loser, row);
}

void Change::PutBehind(Sequence row, Sequence holder)
{
    BackUp(row);
    BackUp(holder); // when the file is loaded, it takes its bib back
    row.formerBib = std::exchange(row.bib, {});
    // An earlier row that had lost the bib to this holder comes before the new one.
    for (auto lost = run.WithSeq(holder.takenFrom);
        lost && lost->seq < holder.seq && lost->bib.isEmpty() && lost->formerBib == row.formerBib;
        lost = run.WithSeq(holder.takenFrom))
        holder = *lost;
    holder.takenFrom = row.seq;
    Put(row);
    Put(holder);
}

// It has the bib when the others prove to be those of another team, and before any former attempt.
void Change::PutInPatrol(Sequence row, Sequence counting)
{
    row.formerBib = std::exchange(row.bib, {});
    row.takenFrom = std::exchange(counting.takenFrom, row.seq);
    Put(row);
    Put(counting);
}

// Another boat of the team may count since an hour or a bib was put right, and whether one is missing.
void Change::FollowPatrol(const QString& bib)
{
    if (GetNbBoats(run, bib) < 2) return;
    for (Channel timed : allChannels) {
        const auto holder = run.LinkedTo(timed, bib);
        auto counting = holder ? FindCounting(run, *holder) : std::nullopt;
        if (!counting) continue;
        counting->bib = std::exchange(counting->formerBib, {});
        BackUp(*counting);
        Link(*counting);
    }
    Retime(Channel::Finish, bib);
}

// A bib may have been taken from one row after the other, and goes back in turn. This row is about to get another one.
void Change::WaitNoLonger(const Sequence& row)
{
    if (!row.bib.isEmpty() || row.formerBib.isEmpty()) return;
    for (Sequence& taker : run.GetAll(row.Timed())) {
        if (taker.takenFrom != row.seq) continue;
        const bool isMutual = row.takenFrom == taker.seq; // in older databases
        taker.takenFrom = isMutual ? 0 : row.takenFrom;
        Put(taker);
    }
}

// The bib was a slip: whose it was has it back, unless a person has dealt with that row since. It waits for the bib that
// it lost last and for no other: what it had before, a person has corrected.
void Change::GiveBack(const Sequence& row)
{
    if (row.bib.isEmpty()) return;
    auto owner = run.WithSeq(row.takenFrom);
    if (owner && owner->bib.isEmpty() && owner->formerBib == row.bib && !run.LinkedTo(owner->Timed(), row.bib)) {
        owner->bib = row.bib;
        owner->formerBib.clear();
        Put(*owner);
        BackUp(*owner);
        restarts.GiveBack(*owner, row);
        Retime(owner->Timed(), owner->bib);
        FollowPatrol(owner->bib);
    } else if (const auto former = GetUnheardAttempt(row); former && !run.LinkedTo(Channel::Start, row.bib)) {
        restarts.GiveBack(*former, row);
    }
    Retime(row.Timed(), row.bib);
}

void Change::Follow(const Sequence& row, bool isGone)
{
    CSqlTableHeureChrono& table = run.Sequences(row.channel);
    const auto before = table.WithSeq(row.seq);
    followed.push_back({row, before});
    if (before) Retime(row.Timed(), before->bib);
    if (isGone) return table.Remove(row.seq);
    if (const auto former = run.FindOther(row)) restarts.TakeBib(*former, row);
    if (const auto owner = before && before->bib != row.bib ? run.WithSeq(before->takenFrom) : std::nullopt)
        restarts.GiveBack(*owner, *before);
    table.Put(row);
    if (row.Timed() == Channel::Finish) run.peerTimes.remove(row.bib); // it follows from this one
    Retime(row.Timed(), row.bib);
    run.RaiseLastSeq(row.seq); // what is decided from now on comes after it
}

void Change::Remember(const QString& bib, const std::optional<Entry>& entry)
{
    if (entry) run.entries.insert(bib, *entry);
    else run.entries.remove(bib);
}

void Change::Say(const QString& bib, LastWords::Subject subject, qint64 hour, int value)
{
    const int number = LeadingInt(bib);
    if (QString::number(number) == bib && number > 0) said.push_back({number, subject, hour, value});
}

void Change::Enter(const QString& bib, const std::optional<Entry>& entry, qint64 hour)
{
    Say(bib, LastWords::Time, hour, entry ? entry->time : int(LateFrame::Withdrawn));
    const auto known = run.entries.constFind(bib);
    entered.push_back({bib, known == run.entries.cend() ? std::nullopt : std::optional(*known)});
    Remember(bib, entry);
    Retime(Channel::Finish, bib);
}

void Change::Retime(Channel channel, const QString& bib)
{
    if (bib.isEmpty()) return;
    retimed[IsInter(channel) ? channel : Channel::Finish] << bib;
    if (channel == Channel::Start) RetimeSplits(bib);
}

void Change::RetimeSplits(const QString& bib)
{
    for (Channel point : {Channel::Inter1, Channel::Inter2})
        if (run.LinkedTo(point, bib)) retimed[point] << bib;
}

void Change::RetimeAll()
{
    for (Channel channel : {Channel::Finish, Channel::Inter1, Channel::Inter2})
        for (const Sequence& row : run.GetAll(channel)) Retime(channel, row.bib);
    for (const Sequence& start : run.GetAll(Channel::Start))
        if (start.time < 0) Retime(Channel::Start, start.bib);
    for (const QString& bib : run.entries.keys()) Retime(Channel::Finish, bib);
}

void Change::BackUp(const Sequence& row) { backedUp.push_back(row); }

void Change::Report(const Sequence& row)
{
    BackUp(row);
    printed.push_back(row);
}

// ---- Carrying it out

// Each where it was named last, so that boats are told in the order of their finishes and not of their starts.
static QStringList EachOnce(QStringList bibs)
{
    std::ranges::reverse(bibs);
    bibs.removeDuplicates();
    std::ranges::reverse(bibs);
    return bibs;
}

// "12+13" or "12a" is stored as boat 12, and must not wipe what the rows of "12" itself give: that comes after it.
QStringList Change::GetRetimed(Channel channel) const
{
    QStringList bibs;
    for (const QString& bib : retimed[channel]) {
        bibs << bib;
        const QString boat = QString::number(LeadingInt(bib));
        if (IsOuvreur(bib) || boat == bib) continue;
        if (IsInter(channel) ? run.LinkedTo(channel, boat).has_value() : BibTime(run, boat).time != ChronoNone)
            bibs << boat;
    }
    return EachOnce(bibs);
}

bool Change::Store()
{
    std::vector<Sequence> rows, withOtherPast;
    for (const auto& [row, before] : written) {
        const Sequence was = before.value_or(Sequence());
        rows.push_back(row);
        if (row.takenFrom != was.takenFrom || row.sent != was.sent || row.noted != was.noted ||
            row.isProposed != was.isProposed)
            withOtherPast.push_back(row);
    }
    return run.words.Store(said) && run.store.Write(rows) && run.store.WritePast(withOtherPast) && StoreTimes() &&
           restarts.Store(isReplay) && StoreEntries() && StoreMeasured();
}

bool Change::StoreTimes()
{
    for (const QString& bib : GetRetimed(Channel::Finish)) times.emplace_back(run, bib);
    for (Channel channel : {Channel::Inter1, Channel::Inter2})
        for (const QString& bib : GetRetimed(channel)) splits.emplace_back(run, channel, bib);

    BoatCodes boats;
    for (BibTime& time : times) time.Find(boats);
    for (const BibSplit& split : splits) split.Find(boats);
    RunRows rows(run.base.driver, run.competition, run.number, boats);
    QSet<QString> hadSlip;
    for (const LastWords::Word& word : said)
        if (word.subject == LastWords::Measured && word.value == ChronoNone) hadSlip << QString::number(word.bib);
    for (BibTime& time : times)
        if (!time.Store(rows, hadSlip.contains(time.bib))) return false;
    for (BibSplit& split : splits) split.Store(rows);
    std::vector<int> raced;
    for (const BibTime& time : times)
        if (HasRaced(time.time)) raced.push_back(LeadingInt(time.bib));
    if (!KeepStarters(run.results.All(), run.number, raced) || !rows.Write()) return false;

    for (BibTime& time : times) time.Forget();
    if (splits.empty()) return true;
    const SplitRanks ranks(run);
    for (BibSplit& split : splits) split.FindRanks(ranks);
    return true;
}

// This database may be a desk's later. And what a person decided stands, but below it counts again what counted before the
// slip, or nothing.
bool Change::StoreMeasured()
{
    const auto nbStored = std::ssize(said);
    for (const BibTime& time : times) {
        const bool wasSlip = WasSlip(time.bib, 0), isGivenBack = time.isEntered && wasSlip,
                   isNew = time.IsMeasuredHere() &&
                           run.words.Find(LeadingInt(time.bib), LastWords::Measured).value != time.measured;
        if (isGivenBack) givenBack << time.bib;
        if (isGivenBack || isNew) // after the slip, which a desk may still have
            Say(time.bib,
                LastWords::Measured,
                wasSlip ? run.words.Now() : run.GetHour(time.FinishTime()),
                time.measured);
    }
    return run.words.Store({said.begin() + nbStored, said.end()});
}

// Also those that a desk has made, which stand in the results alone until these change.
bool Change::StoreEntries()
{
    for (const Entered& each : entered)
        if (!run.entries.contains(each.bib) && !run.store.DeleteEntries(run.number, each.bib)) return false;
    for (const BibTime& time : times)
        if (const auto entry = run.entries.constFind(time.bib); entry != run.entries.cend() && !entry->isStored)
            storedEntries.insert(time.bib, *entry);
    return run.store.Write(run.number, storedEntries);
}

void Change::Undo()
{
    for (const Entered& each : entered | std::views::reverse) Remember(each.bib, each.before);
    for (const auto& [seq, row] : forgotten) run.Sequences(row.channel).Put(row);
    for (const auto& changes : {written, followed})
        for (const auto& [row, before] : changes | std::views::reverse) {
            run.Sequences(row.channel).Remove(row.seq);
            if (before) run.Sequences(row.channel).Put(*before);
        }
}

void Change::Secure()
{
    run.words.Note(said);
    for (const BibTime& time : times) time.BackUp();
    for (const Sequence& row : backedUp) run.out.backup.Add(row);
    for (const Entered& each : entered)
        if (!run.entries.contains(each.bib))
            run.out.backup.AddEntry(run.number, each.bib, {ChronoNone, run.lastSeq, run.clock.Now()});
    for (const auto& [bib, entry] : storedEntries.asKeyValueRange()) {
        run.out.backup.AddEntry(run.number, bib, entry);
        run.entries[bib].isStored = true;
    }
    run.out.SyncBackup();
}

void Change::Publish()
{
    run.results.ChangeTogether(times.size(), [this] {
        for (BibTime& time : times) time.Rank();
    });
    restarts.Publish();
    for (const BibSplit& split : splits) split.Rank();
    run.results.RankSplits();
    for (const BibTime& time : times) time.List();
    for (const BibSplit& split : splits) split.List();
    if (!splits.empty()) run.finished.UpdateSplits();
    ProposeBibs(run);
    run.results.Sort();

    const bool isCorrection =
        followed.empty() && std::ranges::all_of(written, [](const Written& each) { return each.before.has_value(); });
    SendWithdrawals();
    for (const BibTime& time : times)
        Announce(Channel::Finish, time.bib, [&] {
            time.Announce(isCorrection);
            if (givenBack.contains(time.bib)) time.TellMeasured();
        });
    for (const BibSplit& split : splits) Announce(split.channel, split.bib, [&] { split.Announce(); });
    SendSequences();
    for (const Sequence& row : printed) run.out.Print(row, run.GetShown(row.bib));
    for (const auto& [row, before] : written)
        if (!before) run.toShow[row.channel] = {row.seq};
    if (isReplay) return;
    LogUnknown();
    LogAbsent();
}

// One that registers late, or a slip.
void Change::LogUnknown() const
{
    if (run.modes.IsOn(Mode::Relay)) return; // a member's bib has a letter
    for (const auto& [row, before] : written)
        if (!row.bib.isEmpty() && (!before || before->bib != row.bib) &&
            (!IsEntered(run, row.bib) || run.GetName(row.bib) == unnamedBoat))
            run.listener.Log("Dossard " + run.GetShown(row.bib) + " : aucun inscrit, à vérifier");
}

// Its absence gives way to its time, which wants a start.
void Change::LogAbsent() const
{
    for (const auto& [row, before] : written)
        if (row.Timed() == Channel::Finish && row.time > 0 && !row.bib.isEmpty() &&
            (!before || before->bib != row.bib) && BibTime(run, row.bib).time == ChronoAbsent)
            run.listener.Log("Dossard " + run.GetShown(row.bib) + " : arrivé, mais noté absent et sans départ");
}

// Whoever has the passage of a boat tells the time that follows from it, also when its start comes or changes later. What
// a person decides here is told from here.
bool Change::IsAnnouncedElsewhere(Channel passed, const QString& bib) const
{
    if (const BibTime known(run, bib); passed == Channel::Finish && known.isOfPeer)
        return !HasEntered(bib) && !WasSlip(bib, run.peerTimes.value(bib).lastSeq);
    const auto start = run.LinkedTo(Channel::Start, bib),
               row = start && start->time < 0 ? start : run.LinkedTo(passed, bib);
    const auto isRow = [&](const Written& each) { return each.row.seq == row->seq; };
    return row && (row->IsOfPeer() || std::ranges::any_of(followed, isRow)) && !HasEntered(bib);
}

bool Change::HasEntered(const QString& bib) const
{
    return std::ranges::find(entered, bib, &Entered::bib) != entered.end();
}

// It was told that the boat had started again, or come down.
bool Change::WasSlip(const QString& bib, int since) const
{
    const int toldAt = run.peerTimes.value(bib).hour;
    return std::ranges::any_of(written, [&](const auto& each) {
        const auto& [row, before] = each;
        if (!before || before->bib != bib || row.IsOfPeer() || row.seq <= since) return false;
        const bool isMoved = row.time != before->time && before->time > 0 && TimeBetween(toldAt, before->time) > 0;
        return row.bib != bib || isMoved;
    });
}

void Change::Announce(Channel passed, const QString& bib, const std::function<void()>& announce) const
{
    const bool isElsewhere = IsAnnouncedElsewhere(passed, bib);
    if (isElsewhere && (!run.settings.takesPeerImpulses || written.empty())) return;
    const QScopedValueRollback mute(run.out.isMute, run.out.isMute || isElsewhere);
    announce();
}

QHash<int, std::optional<Sequence>> Change::GetFormer() const
{
    QHash<int, std::optional<Sequence>> former;
    for (const auto& [row, before] : written)
        if (!former.contains(row.seq)) former.insert(row.seq, before);
    return former;
}

// What a bib had here, and has no more: before any time that it has now. A status gives way to what comes after it by
// itself, and stands again without that.
void Change::SendWithdrawals() const
{
    for (const auto& before : GetFormer()) {
        if (!before || before->IsOfPeer() || IsOuvreur(before->bib)) continue;
        const Sequence now = run.LinkedTo(before->Timed(), before->bib).value_or(Sequence());
        const bool isGone = before->time < 0 ? now.time >= 0 && now.seq <= before->seq : now.time <= 0;
        if (isGone && before->time != 0) run.out.SendLogged(Outlets::GetWithdrawal(*before, before->bib));
    }
}

// Another computer may time with these: it gets each impulse with its bib, and also what it has become. What the others
// have sent themselves is not sent back.
void Change::SendSequences() const
{
    QHash<int, std::optional<Sequence>> former = GetFormer();
    for (const Sequence& each : backedUp) {
        if (!former.contains(each.seq)) continue;
        const auto before = former.take(each.seq); // each is sent once, as it is in the end
        SendSequence(*run.Sequences(each.channel).WithSeq(each.seq), before);
    }
}

static int GetExtra(const Sequence& row, const std::optional<Sequence>& before)
{
    if (before && row.bib == before->bib && row.Timed() == Channel::Start) return movedStart;
    return before || row.provenance != Provenance::Device ? Provenance::Manual.unicode() : 0;
}

void Change::SendSequence(const Sequence& row, const std::optional<Sequence>& before) const
{
    if (row.time <= 0 || row.IsOfPeer() || (!row.bib.isEmpty() && IsOuvreur(row.bib))) return;
    if (!before && row.bib.isEmpty() && !row.formerBib.isEmpty()) return; // another start counts: this is nobody's
    const Outlets::Frame frame{
        run.number, channelNames[row.channel].frame, LeadingInt(row.bib), row.time, GetExtra(row, before)};
    if (!before) run.out.Send(frame);
    else if (!row.bib.isEmpty() && (row.bib != before->bib || row.time != before->time)) run.out.SendLogged(frame);
    if (!row.bib.isEmpty()) TellLane(run, row);
}
