#pragma once
#include "data/Base.h"
#include <array>

/// The results of one race: a row for each boat, with the columns of Resultat, those of Resultat_Manche once per run
/// (Tps1, Tps2 ...), the penalties gate by gate, and the times, ranks and start lists computed from them. Each subject is
/// a file of functions over this table: RunTimes.h, Penalties.h, Ranks.h, StartOrder.h, SaveResults.h and so on.
///
///     base.currentRun = 2;
///     CSqlTableChrono results;
///     results.Load(base);
///     SetRunTime(results, bib, run, 95310);
///     SaveResults(results);
///
/// A copy can be sorted and narrowed without disturbing the first table.
class CSqlTableChrono : public CSqlTable {
public:
    CSqlTableChrono() = default;
    explicit CSqlTableChrono(const CSqlTable& table) : CSqlTable(table) {}

    void Load(CBase& race); // its current competition and race, with everything computed for the current run

    /// The same for all runs. Load leaves out who has no start in the current run, and draws the heats of freestyle;
    /// here everybody is in, and nothing is drawn.
    bool LoadEveryBoat(CBase& race); // false: a part could not be read

    CBase* base = nullptr;
    QStringList warnings;       // boats without a bib or with that of another, for the user
    bool sharesBibs = false;    // there are some of the latter
    QSet<QString> withLostBibs; // the codes of boats whose bib another one has by now
    QStringList undecided;      // about who comes to this heat level: ties, and missing notes
    QStringList lateFinalists;  // who came above the cut once the final had begun, for the user

    // ---- The race, as it was when the table was loaded

    QString activity; // "SLA", "DES", "MER", "FRE"
    int nbRuns = 2, nbGates = 0, nbBoats = 1;
    bool bestRunCounts = false;                               // the total is the best run, not the sum
    bool hasFinal = false, lastRunCounts = false;             // its last run is one, and the total (FinalRun.h)
    bool isKnockOut = false;                                  // its runs are rounds (KnockOut.h)
    bool HasStages() const { return hasFinal || isKnockOut; } // who came further is ahead
    bool IsSlalom() const { return activity == "SLA"; }
    bool IsFreestyle() const { return activity == "FRE"; }
    bool IsFinal() const;         // of a slalom
    bool HasColouredBibs() const; // of a freestyle race: they are worn again in every heat

    // ---- Columns and rows

    int GetRunColumn(const QString& column, int run) const; // "Tps", 2: Tps2; the total Tps for a run below 1
    int FindRowByBib(int bib) const;                        // the first; -1 without one
    QHash<QString, int> GetRowsByCode() const;              // Code_coureur

    const QString& GetTimeFormat() const { return timeFormat; }
    virtual QString GetTimeColumnFormat() const; // of run times and totals

    // ---- What the user chose to see, for ApplyFilterAndRank

    struct Selection {
        QString category, sex, caption; // Code_categorie and, unless empty, Sexe
        QString condition, title;       // as CSqlTable::Select reads it; it prevails
        QString categoryCode;
        bool IsEverybody() const { return condition.isEmpty() && category.isEmpty(); }
    } selection;

    int nbRankedRows = -1;  // at the last full ranking: with another number, the ranks no longer fit each other
    int nbEntrants = 0;     // as it was loaded
    bool ranksWait = false; // many times change, and all are ranked at the end

    // ---- How the race points came out

    enum BoatClass { K1H, C1, C2, K1D };
    struct RacePoints {
        std::optional<double> baseTime; // in seconds, as are those of the boat classes
        std::array<std::optional<double>, 4> classTimes;
        double coefficient = 0;
    } points;

protected:
    virtual QString MakeTimeFormat() const { return "[P10]%-1h%-1m%2s.%2f"; }

private:
    void Read(CBase& race);
    void ReadRace();
    void AddColumns();
    void AddRunColumns(const QString& table, const QString& suffix);
    void LoadRows();
    void CutTimes();
    void CopyRunRows(const CSqlTable& stored, const QString& runOfLevel = {});
    void CheckBibs();
    void KeepQualified();
    void SetColumnTitles();
    void SetColumnFormats();

    QString timeFormat;
    mutable QHash<int, int> rowsByBib; // as they were when one was not found there
};

/// The same for a long-distance race, which is timed to the precision chosen for it.
class CSqlTableChronoLD : public CSqlTableChrono {
public:
    using CSqlTableChrono::CSqlTableChrono;
    QString GetTimeColumnFormat() const override { return GetTimeFormat(); }

protected:
    QString MakeTimeFormat() const override;
};

/// What a table of settings says for each code, in the rows that meet a condition.
QHash<QString, int> GetSettingsByCode(
    const CSqlTable& table, const QString& condition, const QString& code, const QString& value);

/// Heat levels of a freestyle race, which stand where other races have runs: 1 is the final.
inline constexpr int freestyleLevels[] = {1, 2, 4, 8, 16, 32};
