#include "grid/TableColumns.h"
#include <algorithm>

void TableColumns::SetTableColumns(
    CSqlTable* newTable, const QString& names, const QString& section, const QString& prefix)
{
    SetTable(newTable, newTable ? FindColumns(*newTable, names) : std::vector<int>(), section, prefix);
}

std::optional<ColumnLayout> TableColumns::LayoutFor(
    const std::vector<int>& wanted, const QString& section, const QString& prefix)
{
    if (!table) return {};
    if (const auto kept = LoadColumnLayout(*table, section, prefix); kept && !HidesTyped(*kept)) {
        if (AreColumnsSized(*table, section, prefix)) sizes.StopFilling();
        return kept;
    }
    if (wanted.empty() && !shown.empty()) return {};
    ColumnLayout layout;
    for (const int column : wanted.empty() ? FirstColumns() : wanted) layout.push_back({column, DefaultWidth(column)});
    return layout;
}

bool TableColumns::HidesTyped(const ColumnLayout& layout) const
{
    return std::ranges::any_of(FindColumns(*table, typedColumns),
        [&](int column) { return std::ranges::find(layout, column, &ShownColumn::column) == layout.end(); });
}

int TableColumns::TableColumn(int column) const
{
    const int place = column - sizes.fixed;
    const int found = place >= 0 && place < int(shown.size()) ? shown[size_t(place)] : -1;
    return table && found < table->GetNbColumns() ? found : -1;
}

int TableColumns::FindColumn(const QString& name) const
{
    const int wanted = table ? table->GetColumnIndex(name, Qt::CaseInsensitive) : -1;
    const auto found = std::find(shown.begin(), shown.end(), wanted);
    return found == shown.end() ? -1 : sizes.fixed + int(found - shown.begin());
}

ColumnLayout TableColumns::GetShownColumns() const
{
    ColumnLayout layout;
    for (const int column : shown) layout.push_back({column, sizes.Size(sizes.fixed + int(layout.size()))});
    return layout;
}

bool TableColumns::SaveColumnLayout(const QString& section, const QString& prefix) const
{
    ColumnLayout layout = GetShownColumns();
    for (size_t i = 0; i < layout.size(); ++i) layout[i].width = sizes.Given(sizes.fixed + int(i));
    return table && ::SaveColumnLayout(*table, layout, section, prefix, !sizes.fills);
}
