#pragma once
#include "timing/run/TimedRun.h"

/// The boats that a change has start again, or not after all: their penalties follow, here and, by a frame 'N', at the
/// desks.
class Restarts {
public:
    explicit Restarts(TimedRun& run) : run(run) {}
    void TakeBib(const Sequence& former, const Sequence& start); // which has the bib of the former one
    void GiveBack(const Sequence& former, const Sequence& start);
    void Move(const Sequence& former, const Sequence& before, const Sequence& start); // to another hour

    bool Store(bool isReplay); // within a transaction; the rest after its commit
    void Publish() const;

private:
    void Add(const Sequence& former, const Sequence& start, bool isTrue);
    void FindHours(const std::vector<int>& bibs, bool isReplay);
    struct OfBoat {
        int bib, formerStart, start;
        bool isTrue, isOfPeer;
        qint64 hour = 0; // of LastWords
        QString penalties{};
    };
    TimedRun& run;
    std::vector<OfBoat> all;
};
