#pragma once
#include "competition/GivenBibs.h"
#include <map>

/// "7 : MARTIN Paul, ROUX Lea", for each bib that several boats wear.
QStringList ListSharedBibs(const std::map<int, QStringList>& wearers);

/// The boats of the current competition with their bibs, all of them or those that a filter shows. A bib below 1 is none.
/// Whatever writes leaves the list with the bibs that the database has then, those of other stations too, and answers
/// whether it could.
///
///     BibList list(base);
///     list.Shown().SetCellInt(0, "Dossard", 12);
///     list.KeepTyped();
///     list.Save();
class BibList {
public:
    static constexpr int highestBib = 99999; // more digits come from a bar code reader

    explicit BibList(CBase& base);

    CSqlTable boats; // of Resultat
    CSqlTable& Shown() { return filtered ? *filtered : boats; }
    void Filter(const QString& condition, bool narrows); // an empty one shows all again
    const QString& GetFilter() const { return filter; }

    int CountBibs(int first = 1, int last = std::numeric_limits<int>::max()) const;
    int GetHighest() const; // of the eliminated too, when this is a final; 0 without one
    bool IsWorn(int bib) const;
    QSet<int> GetHidden() const;   // the bibs of boats that the filter does not show
    QSet<int> GetReserved() const; // no draw gives them: those, and in a race those of timed boats that are gone
    const QSet<int> eliminated;    // those of the boats that did not reach this final, which they go on wearing
    int CountHidden(int first, int last) const;
    QString DescribeDuplicates() const; // a line for each bib that several boats wear; empty when there are none
    QStringList FindSharers() const;    // the codes of those that wear the first such bib

    bool HasMoved(const BibList& before) const;     // a boat that wore a bib there has another one now
    bool HasRegrouped(const BibList& before) const; // a boat that had a category there has another one now

    void KeepTyped();             // what was written into the shown table counts for all boats
    void Follow() { Read(true); } // what other stations have stored since, also their boats; typed bibs stay
    QStringList place;            // the codes of boats at which the user is: each follows its boat, and goes with it
    bool HasUnsaved() const;
    std::vector<Boat> GetWearers() const;                 // of bibs that no other boat has
    std::vector<Boat> GetShifted(int from, int by) const; // the same, with the bibs that Shift would give them
    bool Save(const GivenBibs::RanWith& ranWith = {});    // on failure the typed bibs stay
    bool HasResults() const;                              // so that another bib is another boat's time

    // These lose unsaved bibs.
    using Progress = std::function<void(int row, int rows)>;              // of the shown table, from 1; every hundred
    bool SaveDrawn(const Progress& progress);                             // those of the shown table
    bool Shift(int from, int by, const GivenBibs::RanWith& ranWith = {}); // from that bib on
    bool Clear(int first, int last);

private:
    std::map<int, std::vector<int>> FindShared() const; // the bibs that several boats wear, with their rows
    bool IsUnsaved(const CSqlTable& table, int row) const;
    bool IsFree(int row) const; // that of an unnamed boat, for whoever gets it
    bool Write(const CSqlTable& table, const Progress& progress = {});
    bool Update(const QString& value, const QString& condition);
    bool ForgetReused(const CSqlTable& table); // what stands under bibs that boats have now
    bool Read(bool keepsTyped = false);        // the boats as they are now

    CBase& base;
    const int codeColumn, bibColumn;
    std::unique_ptr<CSqlTable> filtered;
    QString filter;
    QHash<QString, int> stored; // the bib of each boat, when it was last read
};
