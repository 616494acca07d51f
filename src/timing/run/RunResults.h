#pragma once
#include "results/RunRows.h"
#include "results/TimedBibs.h"

/// A boat as the database knows it.
struct Boat {
    int bib = 0;
    QString code{};
    QString name{}; // of one that is not among the results yet
};
inline constexpr size_t fewChanges = 20;                                // more at once are one change of the ranking
bool InsertBoat(CSqlDriver& driver, int competition, const Boat& boat); // with its code, bib and name
Boat MakeUnnamed(CSqlDriver& driver, int competition, int bib);         // to be inserted

/// The results of the race twice: all boats in start order, and as "ChronoOrder" those that the operator chose, by time.
/// Setters change both, and leave the ranking to be sorted.
class RunResults {
public:
    explicit RunResults(CBase& base);

    static std::unique_ptr<CSqlTableChrono> Read(CBase& base, int run, bool withCumuls); // with the splits of the run
    void Fill(CSqlTableChrono&& read);
    void Load(
        int run, int point); // in place of both: ranked by that run, with the splits at a point from 1 as Tps_inter

    /// A boat has another code once its licence or its type has changed. So the row of one that is gone becomes that of who
    /// has come since with its name, or else its bib. Answers these rows, also those of whom nobody knows any more; none: the
    /// database did not answer.
    std::optional<std::vector<int>> FollowCodes(int run, int point);

    CSqlTableChrono& All() const { return *all; }
    CSqlTableChrono& Ranking() const { return ranking; }
    int FindRow(const QString& bib) const; // by its number; -1 for an opener or a boat that is not there
    QString GetBib(int row) const;         // by which it is timed
    int GetInt(int row, const char* column, int run) const; // "Tps", 2: Tps2
    int GetPrecision() const { return precision; }
    std::optional<EnteredTime> GetTime(int bib, int run) const; // none in a run that the race does not have

    // ---- Changes

    std::optional<Boat> Find(int bib) const; // among the results, else in the database
    QSet<int> FindBibs(int first, int last) const;
    void Add(const Boat& boat);
    Boat FindOrRegister(int bib);  // within a transaction: a bib that nobody has becomes a boat without a name
    bool Forget(const Boat& boat); // within a transaction: one without a name of which nothing is known
    void Remove(int bib);
    void SetTime(const Boat& boat, int run, int time, bool manual = false); // of one that is added when missing
    void SetPenalties(int bib, int run, const QString& text);
    void SetNumber(int bib, const QString& column, int value); // a split also: RankSplits gives it its rank
    void SetName(int bib, const QString& name);
    void SetBib(const QString& code, int bib);
    void ReadRuns(); // the times and penalties of all boats, as the database has them now

    /// What changes times and penalties of so many boats. Each change moves a boat among all the others; of more than a few
    /// it is quicker to rank them when all is done.
    void ChangeTogether(size_t count, const std::function<void()>& changes);

    // ---- The ranking

    void RankSplits();    // when one has changed; Sort does too
    void Sort();          // when something has changed
    void SortBy(int run); // -1: the total
    void Filter(const CSqlTableChrono::Selection& selection);
    bool IsByTotal() const { return sortedBy < 0; }
    QString GetTitle() const;

private:
    std::array<CSqlTableChrono*, 2> Both() { return {all.get(), &ranking}; }

    CBase& base;
    std::unique_ptr<CSqlTableChrono> all;
    CSqlTableChrono& ranking; // in the catalogue, for boards and reports
    int precision = 1;
    int sortedBy;
    bool isSorted = false, areSplitsRanked = false;
};

/// Code_inter of the split at an intermediate point, counted from the start of the first run.
constexpr int CumulCode(int point) { return 1000 * point; }

/// The columns are "Tps_inter1", "Clt_inter1" and so on; "cumul" counts from the start of the first run.
inline const QStringList splitNames{"inter1", "inter2", "cumul1", "cumul2"};
