#include "editions/windows/config/EditionConfigField.h"

void CGridCtrlEditionParam::ShowMatrix(CSqlTable& matrix)
{
    static constexpr std::pair<const char*, int> widths[]{
        {"Ref", 20}, {"Label", 15}, {"Position", 20}, {"Context", 20}, {"Format", 8}, {"Condition", 10}};
    ColumnLayout layout;
    for (const auto& [name, letters] : widths)
        if (const int column = matrix.GetColumnIndex(name); column >= 0)
            layout.push_back({column, letters * fontMetrics().averageCharWidth()});
    editable = true;
    headerSort = selectionEnabled = dragColumns = false;
    SetFixedColumnCount(1);
    SetFixedRowCount(2);
    SetTable(&matrix);
    SetShownColumns(layout);
    for (int column = 0; column < GetColumnCount(); ++column)
        if (GetColumnName(column) != "Position") MergeCells(0, column, 1, column);
}

CGridCell* CGridCtrlEditionParam::GetCell(int row, int column)
{
    CGridCell* cell = CGridCtrlTable::GetCell(row, column);
    if (cell && row < rows.fixed && GetColumnName(column) == "Position")
        cell->text = row == 0 ? "Positions" : "(Largeur, Hauteur, X, Y)";
    return cell;
}

CEditionConfigField::CEditionConfigField(const CSqlTable* matrix) : CEditionConfigChild(7003)
{
    if (matrix) {
        fields = *matrix;
        grid.ShowMatrix(fields);
    }
    grid.setAccessibleName("Données");
    grid.resize(640, 240);
    BuildUnstored(&grid);
    AddAnchor(Wide | High, &grid);
    grid.onNotice = [this](GridDispInfo& notice) {
        if (notice.code == NM_RCLICK) ShowRowMenu(grid, notice.row, "nouvelle donnée", "donnée");
        return 0;
    };
}
