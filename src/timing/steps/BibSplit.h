#pragma once
#include "results/RunRows.h"
#include "timing/run/TimedRun.h"

/// All times at the points of a run, read at once for those that are to be ranked among them.
class SplitRanks {
public:
    explicit SplitRanks(const TimedRun& run);
    int Overall(int code, int time) const { return Among(overall[code], time); }
    int InCategory(int code, const QString& category, int time) const
    {
        return Among(ofCategory[{code, category}], time);
    }

private:
    using Times = std::vector<int>; // the best first
    static int Among(const Times& times, int time);

    QHash<int, Times> overall;
    QHash<std::pair<int, QString>, Times> ofCategory;
};

/// The time of a bib at an intermediate point, on the same way as a BibTime. In the second run it also counts from the
/// start of the first.
class BibSplit {
public:
    BibSplit(TimedRun& run, Channel channel, QString bib);
    const Channel channel;
    const QString bib;

    // Within a transaction, the ranks when all splits of a change are written; the rest after its commit
    void Find(BoatCodes& boats) const;
    void Store(RunRows& rows);
    void FindRanks(const SplitRanks& ranks);

    void Rank() const;
    void List() const;
    void Announce() const;

private:
    void LogChange() const;
    bool HasCumul() const { return run.HasCumuls() && row >= 0 && time > 0; }

    TimedRun& run;
    const int point; // 1 or 2
    const int row;   // among the results; -1 for an opener or an unknown bib
    int start = 0;
    Moment passage{};
    int before = 0; // what the results said
    int time = 0, rank = -1, categoryRank = -1;
    int cumul = 0, cumulRank = -1;
};
