#pragma once
#include "data/engines/SqlDriver.h"
#include <QStringList>

/// Gives many boats values of their own, a hundred with each statement: a server takes as long for one. Belongs in a
/// transaction.
///
///     BoatUpdates bibs(driver, "Resultat", " Where Code_evenement = 12", {"Dossard"});
///     return bibs.Set("1001", {"7"}) && bibs.Set("1002", {"null"}) && bibs.Finish();
class BoatUpdates {
public:
    BoatUpdates(CSqlDriver& driver, const QString& table, const QString& where, const QStringList& columns,
        const QString& key = "Code_coureur")
        : driver(driver), table(table), where(where), columns(columns), key(key), cases(size_t(columns.size()))
    {}
    bool Set(const QString& boat, const QStringList& values); // as SQL has them, one for each column
    bool Finish();

private:
    CSqlDriver& driver;
    const QString table, where;
    const QStringList columns;
    const QString key;
    QStringList boats;
    std::vector<QString> cases;
};
