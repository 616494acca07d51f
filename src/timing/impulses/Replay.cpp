#include "timing/impulses/Replay.h"
#include <algorithm>
#include <deque>
#include <map>
#include <ranges>
#include <set>

namespace {

/// The lines of one impulse: the first, and its corrections.
struct Story {
    std::vector<Impulse*> lines;
    const Impulse& Last() const { return *lines.back(); }

    bool HadTimeOf(const Sequence& row) const
    {
        return std::ranges::any_of(lines,
            [&](const Impulse* line) { return line->row.time == row.time && line->row.provenance == row.provenance; });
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

std::deque<Story> StoriesOf(std::vector<Impulse>& lines)
{
    std::deque<Story> stories;
    std::map<std::pair<Channel, int>, std::vector<Story*>> bySeq;
    for (Impulse& line : lines) {
        std::vector<Story*>& known = bySeq[{line.row.channel, line.row.seq}];
        if (line.row.seq < 0) known.clear();
        const auto same = std::ranges::find_if(known, [&](const Story* story) { return story->HadTimeOf(line.row); });
        if (same != known.end()) (*same)->lines.push_back(&line);
        else if (!known.empty() && known.back()->IsRetimedBy(line.row)) known.back()->lines.push_back(&line);
        else known.push_back(&stories.emplace_back(Story{{&line}}));
    }
    return stories;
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

    // Another computer tells its impulses again to one that was started anew: each is still one.
    std::optional<int> FindTold(const Story& story) const
    {
        const Sequence& line = story.Last().row;
        for (auto [at, end] = byTime.equal_range(line.time); line.IsOfPeer() && at != end; ++at) {
            const Sequence& row = at->second;
            if (row.IsOfPeer() && row.channel == line.channel && (row.bib == line.bib || row.formerBib == line.bib))
                return row.seq;
        }
        return {};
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
        if (const auto told = places.FindTold(story)) places.Give(story, *told);
        else if (const int seq = story.Last().row.seq; seq > 0 && places.IsOpenTo(story, seq)) places.Give(story, seq);
        else displaced.push_front(&story);

    for (const Story* story : displaced) {
        const auto moved = places.TakeMoved(*story);
        const int seq = moved ? *moved : nextSeq() + story->Last().row.twin.has_value();
        for (Impulse* line : story->lines) line->row.seq = seq;
    }
}
