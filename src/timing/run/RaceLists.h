#pragma once
#include "timing/impulses/Sequence.h"
#include "timing/run/RunResults.h"
#include <QSet>

/// A list with a column Dossard. The database holds none of them.
class RaceList : public CSqlTable {
public:
    using CSqlTable::GetCell;
    QString GetCell(int row, int column) const override;
    QString GetBib(int row) const { return CSqlTable::GetCell(row, bibColumn); } // by which it is timed
    int Find(const QString& bib) const { return bibs.contains(bib) ? FindRow(bibColumn, CSqlChar(8, bib)) : -1; }
    bool Remove(const QString& bib); // false when it was not there

protected:
    using CSqlTable::CSqlTable;
    void AddBibAndName(int nameWidth);
    void InsertBib(int row, const QString& bib, const QString& name);
    void Clear();
    int bibColumn = -1;

private:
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

    /// Boats that are read anew get the order and the hours that they had. Who is new comes behind the last of his category
    /// that waits, or behind all.
    void KeepOrder(CSqlTableChrono& read) const;

    /// The same, when categories have got other hours: each takes the places and the hours that it has now, and its boats
    /// keep their order among themselves.
    void MoveCategories(CSqlTableChrono& read) const;

private:
    const RunResults* results = nullptr;
    int run = 1;
};

/// When a boat passed, or a status was noted in place of that. The sequence orders those of one hour.
struct Moment {
    int hour = 0, seq = 0; // an hour of 0 is not known
    bool IsAfter(const Moment& other) const;
};

/// Who has started and not finished, in the order of the starts.
class OnCourseList : public RaceList {
public:
    OnCourseList();
    void Reset(const RunResults& results);
    void Put(const Sequence& start, const QString& name); // at its place
    using RaceList::GetCell;
    QString GetCell(int row, int column) const override; // its box and its pane have room for either bib or name
};

/// Finishes and intermediate passages, newest first, whenever their bibs were put right.
class FinishList : public RaceList {
public:
    FinishList();
    void Reset(const RunResults& results, int run);

    struct Line {
        Channel channel;
        QString bib, name;
        int start, finish, time;
        Moment moment{};
        int rank = -1;
        int total = time, totalRank = -1;
        QString medal{};
    };
    void Add(const Line& line); // at its place; a bib may have several
    void Remove(Channel channel, const QString& bib);
    void Update(const QString& bib); // to what the results say now
    void UpdateSplits();             // their ranks, after others have passed

private:
    const RunResults* results = nullptr;
    int run = 1;
    struct Place {
        Channel channel;
        QString bib;
        Moment moment;
    };
    std::vector<Place> places{}; // of the rows, all of which are looked through for each bib
    std::vector<int> FindAll(Channel channel, const QString& bib) const; // from the bottom up
};
