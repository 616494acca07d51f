#include "grid/RowCount.h"
#include "ui/Colours.h"

void ShowRowCount(const GridDispInfo& notice)
{
    if (notice.row != 0 || notice.column != 0) return;
    CGridCell& cell = *notice.cell;
    cell.text = QString::number(notice.grid.GetRowCount() - notice.grid.rows.fixed);
    cell.format = DrawCentre;
    cell.textColour = Colours::accent;
    cell.background = Colours::paleAccent;
}
