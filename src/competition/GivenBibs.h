#pragma once
#include "timing/run/RunResults.h"
#include <set>

/// Bibs that somebody types, pastes or chooses for boats. Who comes late may have started with his before he was registered:
/// as an unnamed boat, whose runs he takes over where he has none himself, or with the bib of another one, of whose runs the
/// user is asked. What he has had in such a run stays under his former bib, with an unnamed boat, for whoever gets that.
///
///     const GivenBibs given(base, {{10, "K1H000012", "ZOLA Anne"}});
///     given.Store(ranWith, [&] { return ChangeBibs(...); });
class GivenBibs {
public:
    using RanWith = std::set<std::pair<int, int>>; // in which run which bib was theirs already

    /// New boats have no code yet. Whoever has his bib already is passed over.
    GivenBibs(CBase& base, std::vector<Boat> boats);

    struct Question {
        RanWith about;                // what a yes means
        QString text;                 // which names whose run it is today
        std::vector<Question> each{}; // the same one by one, when it is about several
    };
    std::vector<Question> GetQuestions() const; // one for each run, the last one first
    QString DescribeNotes() const;              // of a freestyle, which go by the boats; empty: they have none

    /// Runs in one transaction what gives the boats their bibs, and then what changes the runs that are theirs now.
    bool Store(
        const RanWith& ranWith, const std::function<bool()>& change,
        const std::function<bool()>& changeRuns = [] { return true; }) const;

private:
    CBase& base;
    std::vector<Boat> boats;
};
