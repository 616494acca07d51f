#pragma once
#include "data/engines/LiveWrites.h"
#include "timing/freestyle/NotationTable.h"

std::optional<double> ParseNote(const QString& text); // "7", "6.5", "6,25"; none for anything else
QString NoteText(double note);                        // "7.0", "6.25"

/// Boats that have got other categories have the totals that the rules of these give, where there are runs to reckon from.
bool FollowCategories(const CBase& competition, const QStringList& boats);

/// The judging of one freestyle competition, a level at a time, on a copy of the base of its own.
///
///     Judging judging(base);
///     judging.Show(32);
///     judging.SetNote("K1H000012", 1, 3, 6.5); // run 1, judge 3
///     judging.GetBoats().GetScore(row, {32, 1}); // the run's, once all judges gave theirs
///
/// Each change is one transaction, reckoned from what is stored at that moment: other stations may type other judges.
/// The boats are then read anew. One that fails is told to the user and changes nothing. What was not typed here may be
/// another station's, and is replaced only when `confirms` says so; nor is who has notes absent unasked, or back again.
class Judging {
public:
    explicit Judging(const CBase& competition) : base(competition) { Show(0); }

    CBase base;
    std::function<bool(const QString& question)> confirms = [](const QString&) { return false; };
    bool asksForOwn = false; // the next change also before it replaces what was typed here

    // False when the database does not answer: what was shown stays
    bool Show(int level); // as for NotationTable::ReadLevel
    bool Reload() { return Show(boats.level); }
    bool Follow(); // the same in passing: without a word, and without a long wait
    void Filter(const CSqlTableChrono::Selection& selection); // hidden boats keep their places
    NotationTable& GetBoats() { return boats; }

    // Of a boat by its code, at the level shown; without a value it is removed
    bool SetNote(const QString& boat, int run, int judge, std::optional<double> note);
    // Who alone was typed here, for every boat of this phase or of the one that was shown before; 0: several, or nobody
    int GetOnlyJudge() const;
    bool SetTotal(const QString& boat, std::optional<double> total); // of a final whose total is typed
    bool SetTieValue(const QString& boat, std::optional<int> value);
    bool SetAbsent(const QString& boat, bool isAbsent);

    bool Recompute(); // every score that has notes, at all levels, and the places

private:
    using BoatWrite = std::function<bool(NotationTable& all, int row)>;
    struct Entry {
        QString boat, column, name; // of the value, for the user
        std::optional<double> value;
    };
    bool Write(const std::function<bool(NotationTable& all)>& write);
    bool WriteBoat(const QString& boat, const BoatWrite& write);
    bool IsInDraw(const NotationTable& all, int row);
    bool Enter(const Entry& entry, const BoatWrite& write);
    int FindOnlyJudge() const; // of the phase shown
    bool StoreLevelColumn(NotationTable& all, int row, const QString& column, std::optional<int> value);

    const DurableCommits durable{base.driver};
    NotationTable boats;
    QSet<QString> riders; // at the level shown, also those that a filter hides
    int judgeBefore = 0;
    QHash<std::pair<QString, QString>, std::optional<double>> typed; // here, by boat and column
};
