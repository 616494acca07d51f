#include "timing/steps/ResultEntries.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/Penalties.h"
#include "results/RunWriters.h"
#include "results/SpreadPenalty.h"
#include "timing/impulses/NetTime.h"
#include "timing/run/Judgements.h"
#include "timing/steps/Change.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Loading.h"
#include "timing/steps/Patrol.h"
#include "timing/steps/Proposals.h"

// The database first, and only then the memory.
static bool Enter(TimedRun& run, int bib, const std::function<bool(const BoatRun&)>& write,
    const std::function<void(int row)>& remember)
{
    const int row = run.results.All().FindRowByBib(bib);
    if (row < 0) return true;
    const BoatRun known = GetBoatRun(run.results.All(), row, run.number);
    if (!TryTransaction(run.base.driver, [&] { return write(FollowBoat(run.base.driver, known, bib)); })) return false;
    remember(row);
    return true;
}

static bool IsSince(const TimedRun& run, int hour, int age)
{
    return age > 0 && hour > 0 && TimeBetween(hour, run.clock.Now()) < age;
}

static bool IsSince(const TimedRun& run, const std::optional<Sequence>& row, int age)
{
    return row && IsSince(run, row->Hour(), age);
}

static int GetLastSeq(const TimedRun& run, const QString& bib, int age)
{
    int last = 0;
    for (Channel channel : {Channel::Start, Channel::Finish})
        for (const Sequence& row : run.GetAll(channel))
            if (row.Hour() > 0 ? !IsSince(run, row, age) : row.bib == bib) last = std::max(last, row.seq);
    return age > 0 ? last : run.lastSeq;
}

// Also one whose bib a later row has by mistake, or whose impulse is still to be loaded from a backup file.
static bool HadFinished(const TimedRun& run, const QString& bib, int age)
{
    auto finish = run.LinkedTo(Channel::Finish, bib);
    if (const auto ofPeer = run.peerTimes.value(bib); !finish && ofPeer.time > 0)
        return !IsSince(run, ofPeer.hour, age);
    if (!finish) return run.results.GetTime(LeadingInt(bib), run.number).value_or(EnteredTime()).time > 0;
    while (IsSince(run, finish, age)) finish = run.WithSeq(finish->takenFrom);
    return finish && finish->time > 0;
}

Entry MakeEntry(const TimedRun& run, const QString& bib, int time, int age)
{
    constexpr int longest = millisecondsPerDay / 2 - 1; // an hour before that would seem to come
    const int hour = run.clock.Now() - std::min(age, longest);
    return {time, GetLastSeq(run, bib, age), hour < 0 ? hour + millisecondsPerDay : hour, HadFinished(run, bib, age)};
}

void SetPeerTime(TimedRun& run, const QString& bib, int time, int age)
{
    const Entry entry = MakeEntry(run, bib, time, age);
    run.peerTimes[bib] = {time, entry.seq, entry.hour};
}

bool EnterTime(TimedRun& run, const QString& bib, int time, int age)
{
    if (time == ChronoNone) {
        const BibTime known(run, bib);
        const bool isOfKey = known.time < 0 && (known.StartTime() == known.time || known.FinishTime() == known.time ||
                                                   run.peerTimes.value(bib).time == known.time); // which said the same
        return TakeBack(run, bib, known.isEntered && !isOfKey ? TakenBack::Entry : TakenBack::Passage);
    }
    age += run.lateness;
    const Entry entry = MakeEntry(run, bib, time, age);
    const BibTime known(run, bib);
    return Change::Commit(run, [&](Change& change) {
        // Who lifts a status at a desk gives it back. It stands below that, whatever was said of it before.
        const int measuredAt = known.isOfPeer ? run.peerTimes.value(bib).hour : known.FinishTime();
        if (measuredAt > 0 && known.time != ChronoNone && !known.isEntered)
            change.Say(bib, LastWords::Measured, std::max(run.GetHour(measuredAt), run.words.Before(age)), known.time);
        change.Enter(bib, entry, run.words.Before(age));
    });
}

// The impulse that took the bib since from one before, which would have it back.
static std::optional<Sequence> FindHeir(const TimedRun& run, std::optional<Sequence> row, int age)
{
    while (IsSince(run, row, age)) {
        const auto former = run.WithSeq(row->takenFrom);
        if (former && !IsSince(run, former, age)) return row;
        row = former;
    }
    return {};
}

bool TakeBack(TimedRun& run, const QString& bib, TakenBack what, int age)
{
    age += run.lateness;
    const BibTime known(run, bib);
    const qint64 hour = run.words.Before(age);
    const auto isLast = [&](int subject) { // else it is told again, with an hour that has grown on its way
        return age == 0 || run.words.Get(LeadingInt(bib), subject) + LastWords::onItsWay < hour;
    };
    std::vector<Sequence> rows;
    for (const auto& row : {known.start, known.finish}) {
        if (what != TakenBack::Passage || !row || IsSince(run, row, age)) continue;
        if (row->time < 0 || (row->Timed() == Channel::Finish && isLast(LastWords::Given))) rows.push_back(*row);
    }
    const bool lacksTime =
        known.time > 0 && run.results.GetInt(run.results.FindRow(bib), "Tps_chrono", run.number) == ChronoNone;
    const bool isGone = what == TakenBack::Passage && isLast(LastWords::Gone) && isLast(LastWords::Given);
    const bool isLate = age > 0 && (isGone || isLast(LastWords::Time)); // it may stand in a common database
    auto heir = what == TakenBack::Passage ? FindHeir(run, known.finish, age) : std::nullopt;
    const bool isOfPeer =
        what == TakenBack::Passage && known.isOfPeer && !IsSince(run, run.peerTimes.value(bib).hour, age);
    if (rows.empty() && !isLate && !heir && !isOfPeer && !run.entries.contains(bib) && !lacksTime) return true;
    if (isOfPeer) run.peerTimes[bib].time = ChronoNone;
    else if (!rows.empty()) run.peerTimes.remove(bib); // which may say the same
    const bool isStored = Change::Commit(run, [&](Change& change) {
        if (isOfPeer) change.Retime(Channel::Finish, bib);
        if (heir) heir->takenFrom = 0;
        if (heir) change.Put(*heir);
        if (isLast(LastWords::Time)) change.Enter(bib, {}, hour);
        if (isGone) change.Say(bib, LastWords::Gone, hour); // also when a backup file is loaded
        for (Sequence& row : rows) {
            row.formerBib = std::exchange(row.bib, {});
            change.Link(row);
            change.Report(row);
        }
    });
    if (isStored && isOfPeer) // whoever has its finish gives it up
        run.out.SendLogged({run.number, 'A', LeadingInt(bib), ChronoNone, TypedExtra(0)});
    return isStored;
}

bool LearnDecision(TimedRun& run, int number, int time, int age)
{
    const QString bib = QString::number(number);
    const bool isNews = run.words.IsNews({number, LastWords::Time, run.words.Before(age + run.lateness), time});
    if (time != LateFrame::NotThere && !isNews) return true;
    if (!FollowDatabase(run)) return false; // a row may have another bib by now
    if (time == LateFrame::NotThere) return TakeBack(run, bib, TakenBack::Passage, age);
    if (time < 0 && BibTime(run, bib).time == time) return true; // a sequence says so
    if (time != LateFrame::Withdrawn) return EnterTime(run, bib, time, age);
    return TakeBack(run, bib, TakenBack::Entry, age);
}

bool SetBibStatus(TimedRun& run, const QString& bib, int status)
{
    if (bib.isEmpty()) return true;
    const BibTime known(run, bib);
    if (status == ChronoAbsent && known.StartTime() > 0) return RefuseStatus(run, bib, Channel::Start), true;
    const bool hasFinished = known.finish || (known.isOfPeer && known.time > 0);
    if (status != ChronoDisqualified && hasFinished && !AwaitsBoat(run, known))
        return RefuseStatus(run, bib, Channel::Finish), true;
    return EnterTime(run, bib, status);
}

bool SetBibTime(TimedRun& run, int number, int time) { return EnterTime(run, QString::number(number), time); }

bool SetBibSplit(TimedRun& run, int bib, int time)
{
    const int point = std::max(run.base.currentInter, 1);
    const auto write = [&](const BoatRun& key) { return UpdateInterTime(run.base.driver, key, point, time); };
    return Enter(run, bib, write, [&](int) {
        for (const QString& column : {QString("Tps_inter"), QString("Tps_inter%1").arg(point)})
            run.results.SetNumber(bib, column, time);
    });
}

Gates GetGates(const TimedRun& run) { return {run.results.All().nbGates, std::max(run.results.All().nbBoats, 1)}; }

static std::optional<QString> StoreGates(
    TimedRun& run, const BoatRun& key, const std::vector<LastWords::Word>& gates, int length)
{
    Judgements judgements(run.words, {gates.front().bib});
    const auto text = ChangeRunPenalties(run.base.driver, key, length, [&](QString& penalties) {
        for (const LastWords::Word& gate : gates)
            if (gate.subject < 0 || gate.subject >= length) continue;
            else if (gate.hour > 0) judgements.Learn(penalties, gate);
            else judgements.Judge(penalties, {gate.bib, gate.subject, run.words.HourOf(run.lateness), gate.value});
    });
    return judgements.Store() ? text : std::nullopt;
}

// As a desk takes them: it has no total where each gate is judged by itself.
static void SendPenalties(TimedRun& run, int bib, int total, const QString& text)
{
    if (!IsGateByGate(run.base))
        return run.out.Send({run.number, 'G', bib, total}, QString("Reseau : Envoie 'G' %1 %2 0").arg(bib).arg(total));
    const Gates gates = GetGates(run);
    for (int position = 0; position < text.size(); ++position)
        run.out.Send({run.number, 'P', bib, PenaltyOf(text[position]).value_or(-1), gates.ExtraOf(gates.At(position))});
}

static bool StoreTotal(TimedRun& run, int bib, int total, const QString& spread)
{
    std::vector<LastWords::Word> gates;
    for (QChar penalty : spread) gates.push_back({bib, int(gates.size()), 0, PenaltyOf(penalty).value_or(-1)});
    std::optional<QString> text;
    const auto write = [&](const BoatRun& key) {
        return gates.empty() || (text = StoreGates(run, key, gates, int(gates.size()))).has_value();
    };
    return Enter(run, bib, write, [&](int row) {
        const CSqlTableChrono& results = run.results.All();
        const bool isFirst = results.IsCellNull(row, results.GetRunColumn("Penalite", run.number));
        run.results.SetPenalties(bib, run.number, text.value_or(""));
        run.results.Sort();
        run.finished.Update(QString::number(bib));
        SendPenalties(run, bib, total, text.value_or(""));
        if (isFirst && run.results.GetInt(row, "Tps", run.number) > 0) run.boards.ShowFinished(bib, 0);
    });
}

bool SetBibPenalty(TimedRun& run, int bib, int total)
{
    const Gates gates = GetGates(run);
    const auto spread = SpreadPenalty(total, gates.count, gates.nbBoats);
    return spread ? StoreTotal(run, bib, total, *spread)
                  : (run.out.Refuse("La valeur est incorrecte ! ", "ONDALIS"), true);
}

bool EmptyBibPenalty(TimedRun& run, int bib)
{
    return StoreTotal(run, bib, -1, QString(GetGates(run).GetLength(), PenaltyCharacter({})));
}

bool SetBibGates(TimedRun& run, const std::vector<LastWords::Word>& gates)
{
    const int bib = gates.front().bib, length = std::max(GetGates(run).GetLength(), 30); // what others expect at least
    std::optional<QString> text;
    const auto write = [&](const BoatRun& key) { return (text = StoreGates(run, key, gates, length)).has_value(); };
    return Enter(run, bib, write, [&](int) {
        run.results.SetPenalties(bib, run.number, *text);
        run.finished.Update(QString::number(bib));
    });
}

bool SetBoatName(TimedRun& run, int bib, const QString& text)
{
    const QString name = text.left(run.results.All().GetColumn("Bateau")->GetData().GetSize() - 1);
    const auto write = [&](const BoatRun& key) {
        return run.base.driver.Execute("Update Resultat Set Bateau = " + SqlText(name) + " Where Code_evenement = " +
                                       QString::number(key.competition) + " And Code_coureur = " + SqlText(key.boat));
    };
    return Enter(run, bib, write, [&](int) { run.results.SetName(bib, name); });
}
