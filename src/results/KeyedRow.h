#pragma once
#include "results/RunWriters.h"

/// The row of a table that belongs to a boat's run, whether it is there or not.
///
///     KeyedRow("Resultat_Inter", key).With("Code_inter", 2).Update(driver, "Tps_chrono = 41200");
class KeyedRow {
public:
    KeyedRow(const char* table, const BoatRun& key);
    KeyedRow With(const char* column, int value) const; // a further column of its key

    QString Where() const;
    bool Exists(CSqlDriver& driver) const;
    bool Update(CSqlDriver& driver, const QString& assignments) const; // makes it when it is missing
    bool Delete(CSqlDriver& driver, const QString& condition = {}) const;

private:
    QString table;
    QStringList columns, values;
};
