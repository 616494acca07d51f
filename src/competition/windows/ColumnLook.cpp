#include "competition/windows/ColumnLook.h"

QString DescribeColumns(CSqlTable& table, const ColumnLooks& columns)
{
    QStringList names;
    for (const ColumnLook& column : columns) {
        names << column.name;
        if (column.title) table.SetColumnTitle(column.name, column.title);
        if (column.width) table.SetColumnWidth(column.name, column.width);
    }
    return names.join(',');
}

void ShowForTyping(CGridTable& grid, CSqlTable& table, const ColumnLooks& columns)
{
    grid.SetTableColumns(&table, DescribeColumns(table, columns));
    grid.SetSelectionMode(GridSelectionMode::Edit);
    grid.enterGoesOn = true;
    for (const ColumnLook& column : columns)
        if (column.limit)
            grid.SetColumnInput(column.name, std::make_unique<CInputInfoEdit>(column.style, column.limit));
}

void StartTyping(CGridTable& grid, int row, int column)
{
    grid.Refresh();
    grid.setFocus();
    grid.StartEdit(row, column);
}

void ClearCurrent(CGridTable& grid)
{
    grid.SetCurRow(-1);
    grid.SetCurCol(-1);
    grid.Refresh();
}
