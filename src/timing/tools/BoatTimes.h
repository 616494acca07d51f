#pragma once
#include "results/SqlTableChrono.h"

/// The boats of a run with their net times, those that have none first. The rows then keep their places, so that a finish
/// moves no boat from under the operator's hand.
class BoatTimes : public CSqlTable {
public:
    BoatTimes(const CSqlTableChrono& results, int run, const QSet<QString>& beaten); // these do not start any more
    void Update(); // the times and the bibs, from the results as they are now

    int GetBib(int row) const { return GetCellInt(row, Bib); }
    int GetTime(int row) const { return GetCellInt(row, Time); }
    int GetNbWithoutTime() const;

private:
    enum Column { Bib, Name, Category, Club, Time };

    const CSqlTableChrono& results;
    QStringList codes; // by row
    const int run;
};
