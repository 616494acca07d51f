#pragma once
#include "results/RunWriters.h"
#include <QMap>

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

/// The same for many boats, each with values of its own: what is stored already is passed over, the rest is written by the
/// hundred. Belongs in a transaction.
///
///     KeyedRows times = KeyedRows("Resultat_Manche", competition, {"Tps_chrono"}).With("Code_manche", 2);
///     times.Set("1001", {"95310"});
///     return times.Write(driver);
class KeyedRows {
public:
    KeyedRows(const QString& table, int competition, const QStringList& columns);
    KeyedRows With(const char* column, int value) const;                                // a further column of their key
    void Set(const QString& boat, const QStringList& values) { wanted[boat] = values; } // as SQL has them
    bool Write(CSqlDriver& driver) const;

private:
    QString table;
    QStringList keys, keyValues, columns;
    QMap<QString, QStringList> wanted; // by boat
};
