#include "timing/steps/Relinking.h"
#include "core/Bits.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Change.h"
#include "timing/steps/Loading.h"
#include "timing/steps/ResultEntries.h"
#include "timing/steps/Rounds.h"
#include <QScopedValueRollback>

void TellKnockOut(TimedRun& run)
{
    const int kind = run.modes.IsOn(Mode::KnockOut) ? OpenedRun::KnockOut : OpenedRun::NoKnockOut;
    run.out.Send({run.number, 'o', run.base.nbRuns, 1, kind});
}

void AskForWords(TimedRun& run) { run.out.Send({run.number, LateFrame::Linked, 0, 0}); }

// Another window was closed, or had no link.
static void TellSequences(TimedRun& run, Channel timed)
{
    const std::vector<Sequence> rows = run.GetAll(timed);
    const bool mayBeWaves = timed == Channel::Start && !run.modes.IsOn(Mode::ParallelSimple);
    const auto isOwn = [](const Sequence& row, const QString& bib) { return !row.IsOfPeer() && !IsOuvreur(bib); };
    const auto isElsewhere = [&](const QString& bib) { // this computer has had it by a slip only
        return timed == Channel::Start ? run.GetPeerStart(bib).has_value()
                                       : timed == Channel::Finish && BibTime(run, bib).isOfPeer;
    };
    const auto counts = [&](const Sequence& row) { return row.time > 0 && run.LinkedTo(timed, row.bib) == row; };
    for (const Sequence& row : rows)
        if (row.time > 0 && isOwn(row, row.formerBib) && !isElsewhere(row.formerBib) &&
            run.LinkedTo(timed, row.formerBib).value_or(Sequence()).time <= 0) // or it is absent
            run.out.Send(Outlets::GetWithdrawal(row, row.formerBib));
    for (const Sequence& row : rows)
        if (timed == Channel::Start && row.IsOfPeer() && !IsOuvreur(row.bib) && counts(row)) { // which may be replaced
            run.out.Send({run.number, LateFrame::Left, LeadingInt(row.bib), row.time});
        } else if (isOwn(row, row.bib) && counts(row)) {
            const bool isOfWave = mayBeWaves && row.provenance == Provenance::Duplicate;
            const int extra = isOfWave ? movedStart : Provenance::Manual.unicode();
            run.out.Send({run.number, channelNames[row.channel].frame, LeadingInt(row.bib), row.time, extra});
            TellLane(run, row);
        }
}

// Whoever has heard these starts was replaced, and so may be whoever has timed with them.
static void TellPeerStarts(TimedRun& run)
{
    for (const LastWords::Word& word : run.words.GetAll({LastWords::Left}))
        if (const auto start = run.GetPeerStart(QString::number(word.bib)))
            run.out.Send({run.number, LateFrame::Left, word.bib, start->time, LateFrame::IsLost});
}

// The attempt that counts, and after that the former ones; of boats that seemed to start again once.
static void TellRestarts(TimedRun& run, const std::vector<LastWords::Word>& judged)
{
    int told = 0;
    for (const auto& [bib, subject, hour, formerStart] : judged) {
        if (subject != LastWords::Start) continue;
        if (std::exchange(told, bib) != bib)
            run.out.Send({run.number, 'N', bib, BibTime(run, QString::number(bib)).StartTime(), 0});
        if (formerStart >= 0) run.out.Send({run.number, 'N', bib, formerStart, run.words.GetAge(hour)});
    }
}

static void TellGates(TimedRun& run, const std::vector<LastWords::Word>& judged)
{
    for (const auto& [bib, position, hour, penalty] : judged)
        if (position >= 0)
            run.out.Send({run.number, LateFrame::Judged, bib, run.words.GetAge(hour), JoinHighLow(position, penalty)});
}

void TellDecision(TimedRun& run, int bib)
{
    if (run.results.FindRow(QString::number(bib)) < 0) return;
    const BibTime known(run, QString::number(bib));
    const LastWords::Word entered = run.words.Find(bib, LastWords::Time), noted = run.words.Find(bib, LastWords::Noted),
                          last = known.isEntered || entered.hour > noted.hour ? entered : noted;
    const bool isSaid = known.isEntered || known.time < 0;
    const bool isWithdrawn = !isSaid && last.value == LateFrame::Withdrawn;              // else it has given way
    if (!isWithdrawn && known.IsTimedElsewhere()) return;                                // where that is known
    const bool isOfKey = isWithdrawn && last.subject == LastWords::Noted && !known.left; // else it may have a time
    run.out.Send({run.number,
        isWithdrawn ? LateFrame::Entered : LateFrame::Stands,
        bib,
        isSaid    ? known.time
        : isOfKey ? LateFrame::NotThere
                  : LateFrame::Withdrawn,
        run.words.GetAge(last.hour)});
}

static void TellDecisions(TimedRun& run)
{
    int told = 0;
    for (const LastWords::Word& word : run.words.GetAll({LastWords::Time, LastWords::Noted}))
        if (std::exchange(told, word.bib) != word.bib) TellDecision(run, word.bib);
}

// A boat that never finished here may have its time from elsewhere.
static void TellTimes(TimedRun& run)
{
    const CSqlTableChrono& results = run.results.All();
    const QSet<QString> seen = GetSeenBibs(run);
    std::vector<Outlets::Frame> starts, times;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int bib = results.GetCellInt(row, "Dossard"), time = run.results.GetInt(row, "Tps_chrono", run.number);
        const BibTime known(run, QString::number(bib));
        const int age = known.StartTime() > 0 ? TimeBetween(known.StartTime(), run.clock.Now()) : 0;
        if (age > 0 && !known.isEntered)
            starts.push_back({run.number, LateFrame::Entered, bib, LateFrame::Started, age});
        const bool isToldWithAge = known.isEntered && run.words.Get(bib, LastWords::Time) > 0; // as a time it is news
        const bool isSeen = seen.contains(known.bib);                                          // by a slip, perhaps
        const bool isOfKey = known.time < 0;
        if (known.isEntered ? isSeen : known.isOfPeer && isOfKey) known.TellMeasured();
        if ((known.IsTimedElsewhere() && !isSeen) || isToldWithAge) continue;
        const qint64 given = run.words.Get(bib, LastWords::Given);
        if (time > 0 && !known.isEntered && given > run.words.Get(bib, LastWords::Gone)) // a desk may know that alone
            run.out.Send({run.number, LateFrame::Below, bib, time, run.words.GetAge(given)});
        const int extra = known.isEntered ? TypedExtra(0) : time > 0 ? toldAgain : 0;
        if (time != ChronoNone) times.push_back({run.number, 'A', bib, time, extra});
        else if (isSeen) times.push_back({run.number, 'A', bib, time, noRank});
    }
    for (const auto& frames : {starts, times})
        for (const Outlets::Frame& frame : frames) run.out.Send(frame);
}

// Of a desk on the same database, which may not be linked now.
static bool LearnDecisions(TimedRun& run)
{
    const QScopedValueRollback mute(run.out.isMute, true);
    const auto stored = run.words.ReadTimes();
    return stored && std::ranges::all_of(*stored, [&run](const LastWords::Word& word) {
        return run.results.FindRow(QString::number(word.bib)) < 0 ||
               LearnDecision(run, word.bib, word.value, run.words.GetAge(word.hour));
    });
}

// Whoever empties several boats at a desk leaves what was measured here, and may have stored that while this run was closed.
bool RestoreTimes(TimedRun& run)
{
    const QScopedValueRollback mute(run.out.isMute, true);
    const CSqlTableChrono& results = run.results.All();
    std::vector<int> emptied;
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const BibTime known(run, run.results.GetBib(row));
            known.time != ChronoNone && !known.IsTimedElsewhere() &&
            run.results.GetInt(row, "Tps_chrono", run.number) == ChronoNone)
            emptied.push_back(LeadingInt(known.bib));
    if (emptied.empty()) return true;
    if (!run.words.Follow(emptied)) return false;
    std::erase_if(emptied, [&run](int bib) { // its own time alone was deleted
        const BibTime known(run, QString::number(bib));
        const auto& measured = known.finish ? known.finish : known.start;
        return measured && run.words.Get(bib, LastWords::Gone) > run.GetHour(measured->Hour());
    });
    return Change::Commit(run, [&](Change& change) {
        for (int bib : emptied) change.Retime(Channel::Finish, QString::number(bib));
    });
}

static bool FollowClock(TimedRun& run)
{
    const BriefWaits brief(run.base.driver);
    return run.words.FollowClock();
}

bool TellAll(TimedRun& run)
{
    if (!FollowClock(run) || !FollowDatabase(run) || !LearnDecisions(run) || !RestoreTimes(run)) return false;
    const auto judged = run.words.ReadJudged();
    if (!judged) return false;
    run.willTellAll = false;
    if (run.modes.IsOn(Mode::KnockOut)) TellKnockOut(run); // of which the starts count at a desk
    for (Channel timed : allChannels) TellSequences(run, timed);
    TellPeerStarts(run);
    // One whose hour is still to come, since a clock was wrong then, would seem to be emptied now.
    if (const qint64 hour = run.words.GetClear(); hour > 0 && run.words.GetAge(hour) > 1)
        run.out.Send({run.number, LateFrame::Cleared, 0, run.words.GetAge(hour)});
    TellRestarts(run, *judged);
    TellDecisions(run);
    TellGates(run, *judged);
    TellTimes(run);
    return true;
}
