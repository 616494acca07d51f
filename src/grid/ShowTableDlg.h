#pragma once
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Shows a table to look at: CShowTableDlg(table, this).exec();
class CShowTableDlg : public CResizingDialog {
public:
    CShowTableDlg(CSqlTable& table, QWidget* parent) : CResizingDialog(4008, parent)
    {
        grid.setAccessibleName(table.GetName());
        grid.frameFocusCell = false;
        grid.SetListMode(true);
        grid.SetTable(&table);
        grid.AutoSize(3);
        grid.resize(640, 400);
        Build(table.GetName(), &grid);
        AddAnchor(Wide | High, &grid);
    }

private:
    CGridCtrlTable grid;
};
