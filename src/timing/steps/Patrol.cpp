#include "timing/steps/Patrol.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Change.h"

const QString& GetTeam(const Sequence& row) { return row.bib.isEmpty() ? row.formerBib : row.bib; }

int GetNbBoats(const TimedRun& run, const QString& bib)
{
    static const QRegularExpression team("^E(KH|KD|C1|C2)");
    const CSqlTableChrono& boats = run.results.All();
    if (boats.nbBoats < 2 || boats.IsSlalom()) return boats.nbBoats;
    const int row = run.results.FindRow(bib);
    const auto isTeam = [&](const char* column) { return boats.GetCell(row, column).contains(team); };
    return isTeam("Code_embarcation") || isTeam("Code_categorie") ? boats.nbBoats : 1; // a sheet may have either
}

// The team had arrived, or given up, between two starts: it began anew. So soon it was the finish of another one.
static bool HadEnded(const TimedRun& run, const QString& bib, int former, int start)
{
    const auto isBetween = [=](int hour, int time) {
        return hour > 0 && TimeBetween(former, hour) >= (time > 0 ? shortestRun : 0) && TimeBetween(hour, start) >= 0;
    };
    const TimedRun::PeerTime ofPeer = run.peerTimes.value(bib);
    return isBetween(run.entries.value(bib).hour, 0) || isBetween(ofPeer.hour, ofPeer.time) ||
           std::ranges::any_of(run.GetAll(Channel::Finish),
               [&](const Sequence& finish) { return GetTeam(finish) == bib && isBetween(finish.Hour(), finish.time); });
}

// All its boats had started, and a while later they do again. One impulse too many comes at once.
static bool WasCalledBack(const TimedRun& run, const Sequence& row, const Sequence& first)
{
    int nbStarts = 0, last = first.time;
    for (const Sequence& start : run.GetAll(Channel::Start)) {
        if (GetTeam(start) != GetTeam(row) || start.time <= 0 || TimeBetween(first.time, start.time) < 0 ||
            TimeBetween(start.time, row.time) <= 0)
            continue;
        ++nbStarts;
        if (TimeBetween(last, start.time) > 0) last = start.time;
    }
    return nbStarts >= GetNbBoats(run, GetTeam(row)) && TimeBetween(last, row.time) >= wayBack;
}

// What the device tells after a key is that key's boat.
static bool IsOfKey(const TimedRun& run, const Sequence& row, const Sequence& key)
{
    return key.IsByHand() && !row.IsByHand() && !run.WithSeq(row.seq) && TimeBetween(key.time, row.time) < teamKeyEarly;
}

bool IsOtherBoat(const TimedRun& run, const Sequence& row, const Sequence& counting)
{
    const bool isHeard = row.provenance == Provenance::Device || row.provenance == Provenance::Manual;
    if (GetNbBoats(run, GetTeam(row)) < 2 || run.modes.IsOn(Mode::Relay) || !isHeard || row.time <= 0 ||
        counting.time <= 0 || IsOfKey(run, row, counting))
        return false;
    const int lag = TimeBetween(counting.time, row.time);
    if (row.Timed() != Channel::Start) return lag < 0;
    return lag > 0 && lag <= teamStart && counting.provenance != Provenance::Theoretical &&
           !HadEnded(run, GetTeam(row), counting.time, row.time) && !WasCalledBack(run, row, counting);
}

// Of one team, with former attempts: the row that has its bib, and those that wait for it.
static std::vector<Sequence> GetRows(const TimedRun& run, const Sequence& holder)
{
    std::vector<Sequence> rows = run.GetAll(holder.Timed());
    std::set<int> waiting; // a bib that was cancelled does not come back
    for (const Sequence& row : rows) waiting.insert(row.takenFrom);
    std::erase_if(rows, [&](const Sequence& row) {
        const bool isWaiting = row.bib.isEmpty() && row.formerBib == holder.bib && waiting.contains(row.seq);
        return !isWaiting && row.seq != holder.seq;
    });
    return rows;
}

// In the order in which they cut the beam here.
static std::vector<Sequence> GetBoats(const TimedRun& run, const Sequence& holder)
{
    std::vector<Sequence> rows = GetRows(run, holder);
    std::erase_if(rows, [](const Sequence& row) { return row.time <= 0 || row.IsOfPeer(); });
    std::ranges::sort(rows, [](int one, int next) { return TimeBetween(one, next) > 0; }, &Sequence::time);
    return rows;
}

// The team has given up, and only some of its boats have come down.
static std::optional<Sequence> FindAbandon(TimedRun& run, const Sequence& holder)
{
    if (holder.Timed() != Channel::Finish || holder.time <= 0) return {};
    const BibTime team(run, holder.bib);
    for (const Sequence& row : GetRows(run, holder))
        if (row.time == ChronoAbandon && TimeBetween(team.StartTime(), row.Hour()) >= 0 && AwaitsBoat(run, team))
            return row;
    return {};
}

std::optional<Sequence> FindCounting(TimedRun& run, const Sequence& holder)
{
    if (const auto abandon = FindAbandon(run, holder)) return abandon;
    std::optional<Sequence> counting;
    for (const Sequence& row : GetBoats(run, holder)) {
        if (!counting || !IsOtherBoat(run, row, *counting)) counting = row;
        if (row.seq == holder.seq && row.Timed() == Channel::Start) break; // a later one was another attempt
    }
    return counting && IsOtherBoat(run, holder, *counting) ? counting : std::nullopt;
}

// One impulse at each end is that of the whole team; but another computer tells of its first start alone.
bool AwaitsBoat(const TimedRun& run, const BibTime& team)
{
    const int nbBoats = GetNbBoats(run, team.bib);
    if (nbBoats < 2 || !team.finish || team.isOfPeer) return false;
    const auto count = [&](const Sequence& holder) {
        return std::ranges::count_if(GetRows(run, holder),
            [&](const Sequence& boat) { return boat.time > 0 && TimeBetween(team.StartTime(), boat.time) >= 0; });
    };
    const auto nbFinished = count(*team.finish);
    const bool isTimedHere = team.start && !team.start->IsOfPeer() && !team.finish->IsOfPeer(),
               isWhole = nbFinished == 1 && isTimedHere && count(*team.start) == 1;
    return nbFinished > 0 && nbFinished < nbBoats && !isWhole;
}

void FollowTeams(TimedRun& run)
{
    QStringList teams;
    for (const Channel timed : {Channel::Start, Channel::Finish})
        for (const Sequence& row : run.GetAll(timed))
            if (!row.bib.isEmpty() && GetNbBoats(run, row.bib) > 1 && FindCounting(run, row)) teams << row.bib;
    if (teams.isEmpty()) return;
    run.Store([teams, &run] {
        return Change::Commit(run, [&](Change& change) {
            for (const QString& bib : teams) change.FollowPatrol(bib);
        });
    });
}
