#include "timing/impulses/Replay.h"
#include <algorithm>
#include <deque>
#include <map>
#include <ranges>
#include <set>

namespace {

// One hour of one contact is one impulse, whatever its numbers: another computer had taken its number in their database, or
// it was told again to one that had lost it. But what is no device's may be two boats with one hour.
bool AreOne(const Sequence& line, const Sequence& row)
{
    if (row.channel != line.channel || line.seq < 0 || line.time <= 0) return false;
    if (line.provenance == Provenance::Device) return row.provenance == Provenance::Device;
    const bool isOneKind = line.IsOfPeer()
                               ? row.IsOfPeer()
                               : line.provenance == Provenance::Manual && row.provenance == Provenance::Manual;
    return isOneKind && (row.bib == line.bib || row.formerBib == line.bib);
}

/// The lines of one impulse: the first, and its corrections.
struct Story {
    std::vector<Impulse*> lines;
    const Impulse& Last() const { return *lines.back(); }

    bool HadTimeOf(const Sequence& row) const
    {
        return std::ranges::any_of(lines,
            [&](const Impulse* line) { return line->row.time == row.time && line->row.provenance == row.provenance; });
    }

    bool IsRepeatedBy(const Sequence& line) const
    {
        return line.Number() != Last().row.Number() && HadTimeOf(line) && AreOne(line, Last().row);
    }

    // A typed time leaves the bib alone, unless another row has taken that meanwhile. That of a mass start makes its
    // impulse a manual one.
    bool IsRetimedBy(const Sequence& line) const
    {
        const Sequence& last = Last().row;
        return (line.provenance == last.provenance ? line.CanEditTime() : line.provenance == Provenance::Manual) &&
               (line.bib == last.bib || line.bib.isEmpty());
    }
};

Story* FindStory(const std::vector<Story*>& ofSeq, std::deque<Story>& all, const Sequence& line)
{
    const auto same = std::ranges::find_if(ofSeq, [&](const Story* story) { return story->HadTimeOf(line); });
    if (same != ofSeq.end()) return *same;
    if (!ofSeq.empty() && ofSeq.back()->IsRetimedBy(line)) return ofSeq.back();
    const auto repeated = std::ranges::find_if(all, [&](const Story& story) { return story.IsRepeatedBy(line); });
    return repeated == all.end() ? nullptr : &*repeated;
}

// What is told again without a bib, or with one that a box has proposed, keeps the bib that it had.
std::deque<Story> StoriesOf(std::vector<Impulse>& lines)
{
    struct OfSeq {
        std::vector<Story*> stories;
        bool hasBib = false;
    };
    std::deque<Story> all;
    std::map<std::pair<Channel, int>, OfSeq> bySeq;
    for (Impulse& line : lines) {
        auto& [stories, hasBib] = bySeq[{line.row.channel, line.row.seq}];
        if (line.row.seq < 0) stories.clear();
        Story* story = FindStory(stories, all, line.row);
        if (!story) story = &all.emplace_back();
        if (std::ranges::find(stories, story) == stories.end()) stories.push_back(story);
        hasBib |= !line.row.bib.isEmpty() && !line.row.isProposed;
        if (!hasBib && !story->lines.empty()) {
            line.row.bib = story->Last().row.bib;
            line.row.isProposed = story->Last().row.isProposed;
        }
        // Whoever corrects the hour of a key types that of the device, which may repeat it.
        if (line.row.IsByHand() && line.row.time > 0 && !story->lines.empty())
            line.row.sent = line.row.time == story->Last().row.time ? story->Last().row.sent : line.row.time;
        story->lines.push_back(&line);
    }
    return all;
}

/// Who has which Seq: the stored rows, and the lines that were placed so far.
class Places {
public:
    explicit Places(const std::vector<Sequence>& stored)
    {
        for (const Sequence& row : stored) Add(row);
    }

    bool IsOpenTo(const Story& story, int seq) const
    {
        const auto isOpen = [&](int place, Channel channel, bool whateverItsTime) {
            const auto [first, end] = bySeq.equal_range(place);
            return first == end || std::any_of(first, end, [&](const auto& held) {
                return held.second.channel == channel && (whateverItsTime || story.HadTimeOf(held.second));
            });
        };
        const Sequence& last = story.Last().row;
        return isOpen(seq, last.channel, false) && (!last.twin || isOpen(seq - 1, *last.twin, bySeq.contains(seq)));
    }

    // Where an earlier import moved it. Each such row stands for one impulse only.
    std::optional<int> TakeMoved(const Story& story)
    {
        const Sequence& line = story.Last().row;
        if (line.seq < 0) return {};
        for (auto [at, end] = byTime.equal_range(line.time); at != end; ++at) {
            const Sequence& row = at->second;
            if (row.Number() > line.Number() &&
                (row.bib == line.bib || (row.bib.isEmpty() && row.formerBib == line.bib)) && IsOpenTo(story, row.seq) &&
                moved.insert(row.seq).second)
                return row.seq;
        }
        return {};
    }

    // Its own, or where it is told again: each is still one.
    std::optional<int> Find(const Story& story) const
    {
        const Sequence& line = story.Last().row;
        const bool isOpen = line.seq > 0 && IsOpenTo(story, line.seq);
        if (isOpen && bySeq.contains(line.seq)) return line.seq;
        for (auto [at, end] = byTime.equal_range(line.time); at != end; ++at)
            if (AreOne(line, at->second)) return at->second.seq;
        return isOpen ? std::optional(line.seq) : std::nullopt;
    }

    void Give(const Story& story, int seq)
    {
        for (Impulse* line : story.lines) {
            line->row.seq = seq;
            Add(line->row);
            if (line->row.twin) bySeq.emplace(line->row.FirstSeq(), line->row.MakeTwin());
        }
    }

private:
    void Add(const Sequence& row)
    {
        bySeq.emplace(row.seq, row);
        byTime.emplace(row.time, row);
    }

    std::multimap<int, Sequence> bySeq, byTime;
    std::set<int> moved;
};

}

void PlaceLines(std::vector<Impulse>& lines, const std::vector<Sequence>& stored, const std::function<int()>& nextSeq)
{
    const std::deque<Story> stories = StoriesOf(lines);
    Places places(stored);
    std::deque<const Story*> displaced;
    for (const Story& story : stories | std::views::reverse) // of two with one number, the database had the later
        if (const auto seq = places.Find(story)) places.Give(story, *seq);
        else displaced.push_front(&story);

    for (const Story* story : displaced) {
        const auto moved = places.TakeMoved(*story);
        const int seq = moved ? *moved : nextSeq() + story->Last().row.twin.has_value();
        for (Impulse* line : story->lines) line->row.seq = seq;
    }
}
