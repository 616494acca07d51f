#pragma once
#include "results/RunRows.h"
#include "timing/run/TimedRun.h"

QSet<QString> GetSeenBibs(const TimedRun& run); // whose finish this computer has, or had by a slip or a former start

/// The time of a bib on its way: from its start, its finish and what a person entered for it into the database, then into
/// the results and the lists, last to the other computers, the boards and the printer.
class BibTime {
public:
    BibTime(TimedRun& run, QString bib);

    const QString bib;
    std::optional<Sequence> start, finish; // of its last attempt
    std::optional<Sequence> left;          // the same start, or one that only another computer has
    int time = 0;                          // the net time, a status, or 0
    int measured = 0;                      // the same without what a person entered
    bool isEntered = false;                // by a person
    bool isOfPeer = false;                 // by another computer, which has its finish

    // Within a transaction, each for all bibs of a change before the next; the rest after its commit
    void Find(BoatCodes& boats);             // a bib that nobody has becomes a boat
    bool Store(RunRows& rows, bool hadSlip); // a finish that is another boat's now
    void Forget();                           // one that only a slip had made

    void BackUp() const;
    void Rank();
    void List() const;
    void ListFinish() const;                // alone, as when the run is loaded
    void Announce(bool isCorrection) const; // whose log names every boat that it changes
    void TellMeasured() const;              // also below what a person decided

    int StartTime() const { return start ? start->time : 0; }
    int FinishTime() const { return finish ? finish->time : 0; }
    bool IsOnCourse() const { return left && left->time > 0 && FinishTime() == 0 && time == ChronoNone; }
    bool IsMeasuredHere() const { return finish && finish->time > 0 && !finish->IsOfPeer() && measured > 0; }
    // The finish came from another computer, where it may have another bib by now.
    bool IsTimedElsewhere() const { return !isEntered && (isOfPeer || (finish && finish->IsOfPeer())); }

private:
    void Decide();
    bool IsOutdated(const Entry& entry) const;
    bool IsWithdrawn() const;
    void TakeUp(const EnteredTime& stored, bool hadSlip);
    bool IsSeen() const;
    FinishList::Line GetLine() const;
    QString TimeText(int shown) const;
    void LogChange() const;

    TimedRun& run;
    Boat boat;
    EnteredTime before; // what the results said
    bool isForgotten = false;
};
