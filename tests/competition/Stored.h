#pragma once
#include "Fixture.h"

/// What a query finds: "a|1; b|2".
inline QString Stored(Database& database, const QString& query)
{
    const auto rows = database.driver.SelectTable(query);
    QStringList texts;
    for (int row = 0; rows && row < rows->GetNbRows(); ++row) texts << rows->RowText(row, "|");
    return texts.join("; ");
}
