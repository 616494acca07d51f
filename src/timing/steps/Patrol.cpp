#include "timing/steps/Patrol.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"

const QString& GetTeam(const Sequence& row) { return row.bib.isEmpty() ? row.formerBib : row.bib; }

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
    return nbStarts >= run.results.All().nbBoats && TimeBetween(last, row.time) >= wayBack;
}

// What the device tells after a key is that key's boat.
static bool IsOfKey(const TimedRun& run, const Sequence& row, const Sequence& key)
{
    return key.IsByHand() && !row.IsByHand() && !run.WithSeq(row.seq) && TimeBetween(key.time, row.time) < teamKeyEarly;
}

bool IsOtherBoat(const TimedRun& run, const Sequence& row, const Sequence& counting)
{
    const bool isHeard = row.provenance == Provenance::Device || row.provenance == Provenance::Manual;
    if (run.results.All().nbBoats < 2 || run.modes.IsOn(Mode::Relay) || !isHeard || row.time <= 0 ||
        counting.time <= 0 || IsOfKey(run, row, counting))
        return false;
    const int lag = TimeBetween(counting.time, row.time);
    if (row.Timed() != Channel::Start) return lag < 0;
    return lag > 0 && lag <= teamStart && counting.provenance != Provenance::Theoretical &&
           !HadEnded(run, GetTeam(row), counting.time, row.time) && !WasCalledBack(run, row, counting);
}

// In the order in which they cut the beam there, with those of former attempts.
static std::vector<Sequence> GetBoats(const TimedRun& run, const Sequence& holder)
{
    std::vector<Sequence> rows = run.GetAll(holder.Timed());
    std::set<int> waiting; // a bib that was cancelled does not come back
    for (const Sequence& row : rows) waiting.insert(row.takenFrom);
    std::erase_if(rows, [&](const Sequence& row) {
        const bool isWaiting = row.bib.isEmpty() && row.formerBib == holder.bib && waiting.contains(row.seq);
        return row.time <= 0 || row.IsOfPeer() || !(isWaiting || row.seq == holder.seq);
    });
    std::ranges::sort(
        rows, [](int one, int next) { return TimeBetween(one, next) > 0; }, &Sequence::time);
    return rows;
}

std::optional<Sequence> FindCounting(const TimedRun& run, const Sequence& holder)
{
    if (run.results.All().nbBoats < 2) return {};
    std::optional<Sequence> counting;
    for (const Sequence& row : GetBoats(run, holder)) {
        if (!counting || !IsOtherBoat(run, row, *counting)) counting = row;
        if (row.seq == holder.seq && row.Timed() == Channel::Start) break; // a later one was another attempt
    }
    return counting && IsOtherBoat(run, holder, *counting) ? counting : std::nullopt;
}

// One impulse at each end is that of the whole team.
bool AwaitsBoat(const TimedRun& run, const BibTime& team)
{
    const auto count = [&](const std::optional<Sequence>& holder) {
        const std::vector<Sequence> boats = holder ? GetBoats(run, *holder) : std::vector<Sequence>();
        return std::ranges::count_if(
            boats, [&](const Sequence& boat) { return TimeBetween(team.StartTime(), boat.time) >= 0; });
    };
    const auto nbFinished = count(team.finish);
    return nbFinished > 0 && nbFinished < run.results.All().nbBoats && std::max(nbFinished, count(team.start)) > 1;
}
