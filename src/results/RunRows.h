#pragma once
#include "results/KeyedRow.h"

/// At the finish line, or a status; and whether a person entered it.
struct EnteredTime {
    int time = 0;
    bool manual = false;
    bool operator==(const EnteredTime&) const = default;
};

/// What some boats have in one run, as the database says it and as it is to be: read at once and written by the hundred,
/// since a server takes as long for one. Belongs in a transaction.
///
///     RunRows rows(driver, competition, run, {{12, "K1H001200"}, {13, "K1H001300"}});
///     rows.SetTime(12, {95310});
///     return rows.Write();
class RunRows {
public:
    RunRows(CSqlDriver& driver, int competition, int run, const BoatCodes& boats); // which are followed (FollowBoat)

    // Both answer what was set here, once it was.
    EnteredTime GetTime(int bib);
    QString GetPenalties(int bib); // nobody else may change them before the transaction is over

    void SetTime(int bib, const EnteredTime& time);
    void SetPenalties(int bib, const QString& text);
    void SetStart(int bib, int hour);
    void SetSplit(int bib, int point, int time);
    bool Write() const;

private:
    std::unique_ptr<CSqlTable> Read(const QString& columns, const QString& end = {}) const;

    CSqlDriver& driver;
    const int competition, run;
    const BoatCodes codes;
    std::optional<QHash<QString, EnteredTime>> knownTimes; // by Code_coureur
    std::optional<QHash<QString, QString>> knownPenalties;
    KeyedRows times, penalties, starts;
    std::map<int, KeyedRows> splits; // by their points
};
