#pragma once
#include "designer/dialogs/DiagramPropertyDlg.h"
#include "designer/dialogs/ExListBox.h"
#include "designer/dialogs/StrokeControls.h"
#include "report/entities/ReportEntityGrid.h"

/// The frame, the dividers and the columns of a drawn grid.
class CReportGridProperties : public CDiagramPropertyDlg {
public:
    CReportGridProperties(CReportEntityGrid& grid, QWidget* parent);
    void SetValues() override;

private:
    bool ReadControls() override;
    void Apply() override;
    MeasureUnit Unit() const { return MeasureUnit(std::max(unit.currentIndex(), 0)); }
    bool HasColumn(int index) const { return index >= 0 && index < std::ssize(columns); }
    void FillList(int selected);
    void AddColumn();
    void EditColumn(int index);
    void MoveColumn(int from, int to);
    void DeleteColumn(int index);

    CReportEntityGrid& grid;
    CColumnContainer columns; // the grid's own change on OK only
    QLineEdit name;
    NumberEdit rowsPerInch{3};
    QComboBox unit;
    CExListBox list{"Columns", "Size"};
    CKeyButton add{"Add..."}, up{"Move up"}, down{"Move down"}, remove{"Delete"};
    StrokeControls border{"Show border"}, columnLines{"Show column dividers"}, rowLines{"Show row dividers"};
};
