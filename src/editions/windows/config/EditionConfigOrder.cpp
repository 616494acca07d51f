#include "editions/windows/config/EditionConfigOrder.h"
#include "grid/GridCells.h"

CGridCtrlConfigOrder::CGridCtrlConfigOrder()
{
    SetFixedRowCount(1);
    for (const auto& [title, letters] : {std::pair("", 4), {"Clé", 30}, {"Ordre", 15}, {"Rupture.", 15}})
        SetColumnWidth(
            InsertColumn(title, *title ? DrawLeft : DrawRight), letters * fontMetrics().horizontalAdvance('X'));
    SetFixedColumnCount(1);
    selectionEnabled = dragColumns = false;
}

CGridCell* CGridCtrlConfigOrder::GetCell(int row, int column)
{
    CGridCell* cell = CGridCtrl::GetCell(row, column);
    if (auto* check = dynamic_cast<CGridCellCheck*>(cell); check && row >= rows.fixed) {
        if (column == 2) check->text = check->checked ? "Ascendant" : "Descendant";
        if (column == 3) check->text = check->checked ? "Oui" : "Non";
    }
    return cell;
}

CEditionConfigOrder::CEditionConfigOrder() : CEditionConfigChild(7004)
{
    grid.setAccessibleName("Tri");
    grid.resize(640, 200);
    BuildUnstored(&grid, &pageBreak, &summary);
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &pageBreak, &summary);
}
