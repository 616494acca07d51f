#include "competition/ChangedColumns.h"

QStringList FindChanged(const CSqlRecord& before, const CSqlRecord& now)
{
    QStringList columns;
    for (int i = 0; i < now.GetNbFields(); ++i)
        if (before.GetField(i)->GetData().GetSqlValue() != now.GetField(i)->GetData().GetSqlValue())
            columns << now.GetField(i)->GetName();
    return columns;
}
