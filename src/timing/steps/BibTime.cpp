#include "timing/steps/BibTime.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/KnockOut.h"
#include "results/RunTimes.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Patrol.h"
#include "timing/steps/Proposals.h"
#include "timing/steps/ResultEntries.h"

BibTime::BibTime(TimedRun& run, QString text) : bib(std::move(text)), run(run)
{
    if (run.modes.IsOn(Mode::Relay)) return; // its sequences are those of a team's members
    start = run.LinkedTo(Channel::Start, bib);
    finish = run.GetPassage(Channel::Finish, bib);
    if (start && start->time == ChronoAbsent && finish) // it was there after all, and left with its wave
        if (const auto kept = run.WithSeq(start->takenFrom);
            kept && kept->provenance == Provenance::Duplicate && NetTime(kept->time, finish->time, 1) > 0)
            start = kept;
    left = start ? start : run.GetPeerStart(bib);
    Decide();
}

void BibTime::Decide()
{
    time = RunResult(StartTime(), FinishTime(), run.results.GetPrecision());
    const auto ofPeer = run.peerTimes.constFind(bib);
    isOfPeer = ofPeer != run.peerTimes.cend() && !(finish && !finish->IsOfPeer()) &&
               !(start && (start->time < 0 || TimeBetween(ofPeer->hour, start->time) > 0));
    if (isOfPeer) time = ofPeer->time;
    measured = time;
    const auto entry = run.entries.constFind(bib);
    if (entry == run.entries.cend() || IsOutdated(*entry)) return;
    const bool isReplaced = entry->replaces && (isOfPeer || TimeBetween(entry->hour, FinishTime()) <= 0);
    const bool hasGivenUp = entry->time == ChronoAbandon && AwaitsBoat(run, *this);
    isEntered = Stands(entry->time, isReplaced || hasGivenUp ? ChronoNone : time);
    if (isEntered) time = entry->time;
}

// The boat has started again since, or a key gave it another status.
bool BibTime::IsOutdated(const Entry& entry) const
{
    const auto isKeySince = [&](const std::optional<Sequence>& row) { // a loaded one may have come before
        return row && row->time < 0 && row->seq > entry.seq &&
               (row->Hour() == 0 || TimeBetween(entry.hour, row->Hour()) >= 0);
    };
    return isKeySince(start) || isKeySince(finish) ||
           (start && start->time > 0 && start->seq > entry.seq && TimeBetween(entry.hour, start->time) > 0);
}

// ---- The database

void BibTime::Find(BoatCodes& boats)
{
    if (IsOuvreur(bib)) return;
    boat = run.results.FindOrRegister(LeadingInt(bib));
    boats.insert(boat.bib, boat.code);
}

bool BibTime::Store(RunRows& rows, bool hadSlip)
{
    if (IsOuvreur(bib)) return run.ouvreurs.StoreTime(run.number, bib, time);
    TakeUp(rows.GetTime(boat.bib), hadSlip);
    rows.SetTime(boat.bib, {time, isEntered});
    return true;
}

void BibTime::Forget() { isForgotten = time == ChronoNone && !IsOuvreur(bib) && !IsSeen() && run.results.Forget(boat); }

bool BibTime::IsSeen() const
{
    return std::ranges::any_of(allChannels, [&](Channel at) { return run.Sequences(at).LinkedTo(bib).has_value(); });
}

// At a desk that shares the database.
bool BibTime::IsWithdrawn() const
{
    const Entry entry = run.entries.value(bib);
    if (!isEntered) return false;
    const LastWords::Word last = run.words.ReadLast(boat.bib, LastWords::Time);
    return last.value == LateFrame::Withdrawn && last.hour > run.GetHour(entry.hour) + LastWords::onItsWay;
}

// Another computer has written since. What a person typed there stands; a time that this one cannot reckon stays.
void BibTime::TakeUp(const EnteredTime& stored, bool hadSlip)
{
    if (IsWithdrawn()) {
        run.entries.remove(bib);
        run.store.DeleteEntries(run.number, bib);
        isEntered = false;
        Decide();
    }
    const auto known = run.results.GetTime(boat.bib, run.number);
    if (!known || *known == stored || stored == EnteredTime{time, isEntered}) return;
    const bool isOfSlip = hadSlip && stored.time == run.words.Find(boat.bib, LastWords::Measured).value;
    if (stored.manual && stored.time != ChronoNone) {
        const LastWords::Word last = run.words.ReadLast(boat.bib, LastWords::Time);
        if (last.hour > 0 && last.value != stored.time) return; // it is what was decided before
        if (last.hour > 0) run.words.Note({last});              // else it would be told as news
        run.entries.insert(bib, MakeEntry(run, bib, stored.time, last.hour > 0 ? run.words.GetAge(last.hour) : 0));
        Decide();
    } else if (!isOfSlip && (time == ChronoNone || (isOfPeer && !isEntered))) {
        time = stored.time;
    }
}

QString BibTime::TimeText(int shown) const { return FormatChrono(shown, run.results.All().GetTimeFormat()); }

void BibTime::BackUp() const
{
    if (time != ChronoNone) run.out.backup.AddNetTime(run.number, TimeText(time), bib);
}

// ---- The results and the lists

void BibTime::Rank()
{
    if (IsOuvreur(bib)) return run.ouvreurs.SetTime(run.number, bib, time);
    before = run.results.GetTime(boat.bib, run.number).value_or(EnteredTime());
    if (run.modes.IsOn(Mode::KnockOut)) // who raced against whom decides the places
        run.results.SetNumber(boat.bib, GetStartColumn(run.number), left ? std::max(left->time, 0) : 0);
    if (isForgotten) run.results.Remove(boat.bib);
    else run.results.SetTime(boat, run.number, time, isEntered);
}

FinishList::Line BibTime::GetLine() const
{
    FinishList::Line line{Channel::Finish, bib, run.GetName(bib), StartTime(), FinishTime(), time};
    if (finish) line.moment = {finish->Hour(), finish->seq};
    const int row = run.results.FindRow(bib); // an opener has none
    if (row < 0 || time < 0) return line;
    const CSqlTableChrono& results = run.results.All();
    line.rank = run.results.GetInt(row, "Clt", run.number);
    line.total = results.GetCellInt(row, "Tps");
    line.totalRank = results.GetCellInt(row, "Clt");
    line.medal = results.GetCell(row, results.GetColumnIndex("Medaille"));
    return line;
}

void BibTime::List() const
{
    if ((left && left->time != 0) || time != ChronoNone) LeaveRemaining(run, bib);
    else if (FinishTime() == 0) ReturnToRemaining(run, bib);

    if (IsOnCourse()) run.onCourse.Put(*left, run.GetName(bib));
    else LeaveCourse(run, bib);
    ListFinish();
}

void BibTime::ListFinish() const
{
    FinishList::Line line = GetLine();
    if (isEntered && time < 0 && line.finish == 0) { // without a passage it is listed by its status
        const Entry entry = run.entries.value(bib);
        line.finish = time;
        line.moment = {entry.hour, entry.seq};
        if (time == ChronoAbsent) line.start = time;
    }
    run.finished.Remove(Channel::Finish, bib);
    if (line.finish < 0 || (line.start > 0 && line.finish > 0)) run.finished.Add(line);
}

// ---- Who is told

QSet<QString> GetSeenBibs(const TimedRun& run)
{
    QSet<QString> seen;
    for (const Sequence& row : run.GetAll(Channel::Finish))
        if (!row.IsOfPeer()) seen << row.bib << row.formerBib;
    for (const LastWords::Word& word : run.words.GetAll({LastWords::Measured}))
        if (word.value == ChronoNone) seen << QString::number(word.bib);
    return seen;
}

// With its own age it would come before what seemed to take it from the boat.
void BibTime::TellMeasured() const
{
    const int number = LeadingInt(bib), age = isEntered ? run.words.GetAge(run.words.Get(number, LastWords::Time))
                                                        : TimeBetween(run.peerTimes.value(bib).hour, run.clock.Now());
    run.out.SendLogged({run.number, LateFrame::Below, number, measured, age});
}

void BibTime::LogChange() const
{
    const QString had = TimeText(before.time), has = TimeText(time);
    const QString line = "Dossard " + run.GetShown(bib) +
                         (time == ChronoNone             ? " : n'a plus son temps de " + had
                             : before.time == ChronoNone ? " : a maintenant " + has
                                                         : " : " + has + " au lieu de " + had);
    const bool isNextRound = run.modes.IsOn(Mode::KnockOut) && IsOnCourse() && run.LinkedTo(Channel::Finish, bib);
    if (isNextRound)
        run.listener.Warn(line + ". Si c'est le tour suivant, effacez ce dossard à partir de " +
                          FormatChrono(left->time, sequenceTimeFormat) + ", puis choisissez ce tour");
    else run.listener.Log(line);
}

void BibTime::Announce(bool isCorrection) const
{
    const int number = LeadingInt(bib), nbRuns = run.results.All().nbRuns;
    const FinishList::Line line = GetLine();
    const auto send = [&](int told, int extra) { run.out.SendLogged({run.number, 'A', number, told, extra}); };
    const bool isWithdrawn = before.manual && !isEntered; // else it would stand at the desks
    if (isWithdrawn) send(ChronoNone, TypedExtra(run.entries.contains(bib) ? noRank : ofDecision));
    if (time == ChronoNone && before.time != ChronoNone && (!isWithdrawn || GetSeenBibs(run).contains(bib)))
        send(ChronoNone, noRank);
    if (time != before.time && (isCorrection || before.time != ChronoNone)) LogChange();
    if (time == ChronoNone) return;

    const int age = run.words.GetAge(run.words.Get(number, LastWords::Time));
    const bool countsAgain = isEntered && !before.manual && age > LastWords::onItsWay; // nobody has said it anew
    if (countsAgain) run.out.Send({run.number, LateFrame::Stands, number, time, age});
    // What was typed before is no news: a desk may just have withdrawn it.
    const bool isRepeated = isEntered && before.manual && time == before.time;
    const int rank = countsAgain ? toldAgain : line.rank;
    if (!isRepeated) send(time, isEntered ? TypedExtra(rank) : rank);
    if (nbRuns > 1 && run.number == nbRuns) run.out.SendLogged({-1, '*', number, line.total, line.totalRank});
    run.boards.OnFinish(bib, time);
    run.out.PrintNetTime(TimeText(time), run.GetShown(bib));
}
