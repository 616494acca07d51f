#pragma once
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Lets the user pick a row of a table, such as one of several people whom a search found.
class CGridAdherent : public CResizingDialog {
public:
    CGridAdherent(
        CSqlTable& table, const QString& columns, const QString& title, QWidget* parent, int templateId = 1043);
    void accept() override;
    int GetRow() const { return grid.GetCurrentRow(); }

private:
    CGridCtrlTable grid;
};
