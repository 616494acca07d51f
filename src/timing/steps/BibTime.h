#pragma once
#include "timing/run/TimedRun.h"

/// The time of a bib on its way: from its start and its finish into the database, then into the results and the lists,
/// last to the other computers, the boards and the printer.
class BibTime {
public:
    BibTime(TimedRun& run, QString bib);

    const QString bib;
    std::optional<Sequence> start, finish;
    int time = 0; // the net time, a status, or 0

    bool Store(); // within a transaction; the rest after its commit
    void BackUp() const;
    void Rank();
    void List() const;
    void Announce() const;

    int StartTime() const { return start ? start->time : 0; }
    int FinishTime() const { return finish ? finish->time : 0; }

private:
    FinishList::Line GetLine() const;
    QString TimeText() const;

    TimedRun& run;
    Boat boat;
    int row = -1; // among the results; an opener has none
};
