#include "results/KeyedRow.h"
#include "data/values/SqlText.h"
#include "results/BoatUpdates.h"

KeyedRow::KeyedRow(const char* table, const BoatRun& key)
    : table(table),
      columns{"Code_evenement", "Code_coureur", "Code_manche"},
      values{QString::number(key.competition), SqlText(key.boat), QString::number(key.run)}
{}

KeyedRow KeyedRow::With(const char* column, int value) const
{
    KeyedRow narrower = *this;
    narrower.columns << column;
    narrower.values << QString::number(value);
    return narrower;
}

static QString WhereClause(const QStringList& columns, const QStringList& values)
{
    QStringList parts;
    for (qsizetype i = 0; i < columns.size(); ++i) parts << columns[i] + " = " + values[i];
    return " Where " + parts.join(" And ");
}

QString KeyedRow::Where() const { return WhereClause(columns, values); }

bool KeyedRow::Exists(CSqlDriver& driver) const
{
    return driver.SelectInt("Select Count(*) From " + table + Where()) > 0;
}

bool KeyedRow::Update(CSqlDriver& driver, const QString& assignments) const
{
    Transaction transaction(driver);
    return (Exists(driver) || driver.Execute("Insert Into " + table + " (" + columns.join(", ") + ") Values (" +
                                             values.join(", ") + ")")) &&
           driver.Execute("Update " + table + " Set " + assignments + Where()) && transaction.Commit();
}

bool KeyedRow::Delete(CSqlDriver& driver, const QString& condition) const
{
    return driver.Execute("Delete From " + table + Where() + (condition.isEmpty() ? "" : " And " + condition));
}

// ---- Those of many boats

KeyedRows::KeyedRows(const QString& table, int competition, const QStringList& columns)
    : table(table), keys{"Code_evenement"}, keyValues{QString::number(competition)}, columns(columns)
{}

KeyedRows KeyedRows::With(const char* column, int value) const
{
    KeyedRows narrower = *this;
    narrower.keys << column;
    narrower.keyValues << QString::number(value);
    return narrower;
}

bool KeyedRows::Write(CSqlDriver& driver) const
{
    if (wanted.isEmpty()) return true;
    const QString where = WhereClause(keys, keyValues);
    const auto stored = driver.SelectTable("Select Code_coureur, " + columns.join(", ") + " From " + table + where +
                                           " And Code_coureur In (" + SqlTexts(wanted.keys()) + ")");
    if (!stored) return false;
    QHash<QString, QStringList> known;
    for (int row = 0; row < stored->GetNbRows(); ++row) {
        QStringList& values = known[stored->GetCell(row, 0)];
        for (int c = 1; c < stored->GetNbColumns(); ++c) values << stored->GetCellData(row, c)->GetSqlValue();
    }

    QStringList missing;
    BoatUpdates updates(driver, table, where, columns);
    for (const auto& [boat, values] : wanted.asKeyValueRange()) {
        if (!known.contains(boat)) missing << "(" + (keyValues + QStringList(SqlText(boat)) + values).join(", ") + ")";
        else if (known[boat] != values && !updates.Set(boat, values)) return false;
    }
    return updates.Finish() &&
           (missing.isEmpty() || driver.Execute("Insert Into " + table + " (" + keys.join(", ") + ", Code_coureur, " +
                                                columns.join(", ") + ") Values " + missing.join(", ")));
}
