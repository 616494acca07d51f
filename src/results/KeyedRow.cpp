#include "results/KeyedRow.h"
#include "data/values/SqlText.h"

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

QString KeyedRow::Where() const
{
    QStringList parts;
    for (qsizetype i = 0; i < columns.size(); ++i) parts << columns[i] + " = " + values[i];
    return " Where " + parts.join(" And ");
}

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
