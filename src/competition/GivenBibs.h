#pragma once
#include "timing/run/RunResults.h"
#include <set>

/// Bibs that somebody types, pastes or chooses for boats. Who comes late may have started with his before he was registered:
/// as an unnamed boat, whose runs he takes over where he has none himself, or with the bib of another one, of whose runs the
/// user is asked. What he has had in such a run stays under his former bib, with an unnamed boat, for whoever gets that.
///
///     const GivenBibs given(base, {{10, "K1H000012", "ZOLA Anne"}});
///     given.Store(runs, [&] { return ChangeBibs(...); });
class GivenBibs {
public:
    /// New boats have no code yet. Whoever has his bib already is passed over.
    GivenBibs(CBase& base, std::vector<Boat> boats);

    struct Question {
        int run;
        QString text; // whether they had these bibs there already
    };
    std::vector<Question> GetQuestions() const; // the last run first

    /// Runs what gives the boats their bibs, in the same transaction; `runs` are those in which they had them already.
    bool Store(const std::set<int>& runs, const std::function<bool()>& change) const;

private:
    CBase& base;
    std::vector<Boat> boats;
};
