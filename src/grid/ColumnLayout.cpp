#include "grid/ColumnLayout.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "data/tables/SqlTable.h"

std::vector<int> FindColumns(const CSqlTable& table, const QString& names)
{
    std::vector<int> columns;
    for (const QString& name : names.split(',')) {
        const int column = table.GetColumnIndex(name.trimmed(), Qt::CaseInsensitive);
        if (column >= 0) columns.push_back(column);
    }
    return columns;
}

std::vector<int> FindVisibleColumns(const CSqlTable& table)
{
    std::vector<int> columns;
    for (int column = 0; column < table.GetNbColumns(); ++column)
        if (table.GetColumn(column)->GetFlags() & CSqlField::Visible) columns.push_back(column);
    return columns;
}

static const char sizedSuffix[] = ":Sized";

static QString LayoutKey(const CSqlTable& table, const QString& prefix) { return prefix + "Grid:" + table.GetName(); }

std::optional<ColumnLayout> LoadColumnLayout(const CSqlTable& table, const QString& section, const QString& prefix)
{
    const QString text = section.isEmpty() ? QString() : profile().Text(section, LayoutKey(table, prefix));
    if (text.isEmpty()) return {};
    ColumnLayout columns;
    QStringList pieces = text.split('|');
    pieces.removeLast(); // what follows the last bar was cut off
    for (const QString& piece : pieces) {
        const int column = table.GetColumnIndex(piece.section(',', 0, 0), Qt::CaseInsensitive);
        if (column >= 0) columns.push_back({column, std::max(LeadingInt(piece.section(',', 1)), 0)});
    }
    return columns;
}

bool SaveColumnLayout(
    const CSqlTable& table, const ColumnLayout& columns, const QString& section, const QString& prefix, bool areSized)
{
    QString text;
    for (const ShownColumn& shown : columns)
        text += QString("%1,%2|").arg(table.GetColumnName(shown.column)).arg(shown.width);
    const QByteArray key = LayoutKey(table, prefix).toUtf8(), sized = key + sizedSuffix;
    return !section.isEmpty() &&
           profile().Write(section, {{key.constData(), text}, {sized.constData(), int(areSized)}});
}

bool AreColumnsSized(const CSqlTable& table, const QString& section, const QString& prefix)
{
    return profile().Number(section, LayoutKey(table, prefix) + sizedSuffix);
}
