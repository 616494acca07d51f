#pragma once
#include "timing/impulses/Sequence.h"
#include "timing/run/RunResults.h"
#include <QMultiHash>
#include <QSet>

/// A list with a column Dossard. The database holds none of them.
class RaceList : public CSqlTable {
public:
    QString GetBib(int row) const { return GetCell(row, bibColumn); }
    int Find(const QString& bib) const { return bibs.contains(bib) ? FindRow(bibColumn, CSqlChar(8, bib)) : -1; }
    bool Remove(const QString& bib); // false when it was not there

protected:
    using CSqlTable::CSqlTable;
    void AddBibAndName(int nameWidth);
    void InsertBib(int row, const QString& bib, const QString& name);
    void Clear();

private:
    int bibColumn = -1;
    QSet<QString> bibs; // that are there: most are looked for in vain
};

/// Who has yet to start, in start order.
class RemainingList : public RaceList {
public:
    RemainingList();
    void Reset(const RunResults& results, int run); // empty
    bool Expects(int resultsRow) const;             // neither one that is out, nor one that a mistyped bib has made
    void Insert(int row, const QString& bib, int resultsRow);
    void PutBack(const QString& bib, int resultsRow); // at its place; one without a rank is the next
    QSet<QString> beaten{};                           // in the rounds before this one

private:
    const RunResults* results = nullptr;
    int run = 1;
};

/// Who has started and not finished, in the order of the starts.
class OnCourseList : public RaceList {
public:
    OnCourseList();
    void Reset(const RunResults& results);
    void Put(const Sequence& start, const QString& name); // at its place

private:
    bool HasStartedAfter(int row, const Sequence& start) const;
};

/// Finishes and intermediate passages since the run was loaded, newest first.
class FinishList : public RaceList {
public:
    FinishList();
    void Reset(const RunResults& results, int run);

    struct Line {
        Channel channel;
        QString bib, name;
        int start, finish, time;
        int rank = -1;
        int total = time, totalRank = -1;
        QString medal{};
    };
    void Add(const Line& line); // as the newest
    void Put(const Line& line); // in place of its bib's, which only moves with another passage
    void Remove(Channel channel, const QString& bib);
    void Update(const QString& bib); // to what the results say now
    void UpdateSplits();             // their ranks, after others have passed

private:
    const RunResults* results = nullptr;
    int run = 1;
    int lastNumber = 0; // each line has one: they stand in that order
    QMultiHash<QString, int> numbersOfBib;
    std::vector<int> FindAll(Channel channel, const QString& bib) const; // from the bottom up
    void Write(int row, const Line& line);
};
