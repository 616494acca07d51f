#pragma once
#include "timing/run/TimedRun.h"

/// The time of a bib at an intermediate point, on the same way as a BibTime. In the second run it also counts from the
/// start of the first.
class BibSplit {
public:
    BibSplit(TimedRun& run, Channel channel, QString bib);

    bool Store(); // within a transaction, which also finds its ranks; the rest after its commit
    void Rank() const;
    void List() const;
    void Announce() const;

private:
    bool Store(int code, int value) const;
    int ReadCategoryRank() const;
    bool HasCumul() const { return run.HasCumuls() && row >= 0 && time > 0; }

    TimedRun& run;
    const Channel channel;
    const QString bib;
    const int point; // 1 or 2
    const int row;   // among the results; -1 for an opener or an unknown bib
    int start = 0, passage = 0;
    int time = 0, rank = -1, categoryRank = -1;
    int cumul = 0, cumulRank = -1;
};
