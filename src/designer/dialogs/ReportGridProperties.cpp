#include "designer/dialogs/ReportGridProperties.h"
#include "designer/dialogs/ColumnDialog.h"

CReportGridProperties::CReportGridProperties(CReportEntityGrid& grid, QWidget* parent)
    : CDiagramPropertyDlg(6007, &grid, parent), grid(grid)
{
    unit.addItems({"Pixels", "Inches", "Centimeters"});
    list.resize(620, 160);
    Build("Data grid properties",
        Row("Name", &name),
        Row("Lines per inch", &rowsPerInch, "Measurements:", &unit),
        Row(&list, Column(&add, &up, &down, &remove)),
        Row(Group("Border", border.Rows()),
            Group("Column dividers", columnLines.Rows()),
            Group("Row dividers", rowLines.Rows())),
        Row(&ok, Gap, &cancel));
    connect(&add, &QPushButton::clicked, this, [this] { AddColumn(); });
    connect(&up, &QPushButton::clicked, this, [this] { MoveColumn(list.GetSelected(), list.GetSelected() - 1); });
    connect(&down, &QPushButton::clicked, this, [this] { MoveColumn(list.GetSelected(), list.GetSelected() + 1); });
    connect(&remove, &QPushButton::clicked, this, [this] { DeleteColumn(list.GetSelected()); });
    connect(&list, &CExListBox::DeletePressed, &remove, &QPushButton::click);
    connect(&list, &CExListBox::Dragged, this, &CReportGridProperties::MoveColumn);
    connect(&list, &CExListBox::doubleClicked, this, [this] { EditColumn(list.GetSelected()); });
    connect(&unit, &QComboBox::currentIndexChanged, this, [this] { FillList(list.GetSelected()); });
}

void CReportGridProperties::SetValues()
{
    name.setText(grid.title);
    rowsPerInch.SetValue(grid.rowsPerInch);
    border.SetValue(grid.border);
    columnLines.SetValue(grid.columnLines);
    rowLines.SetValue(grid.rowLines);
    columns = grid.columns;
    unit.setCurrentIndex(int(measure));
    FillList(-1);
}

void CReportGridProperties::FillList(int selected)
{
    list.clear();
    for (const CColumn& column : columns) list.AddString(column.title, WidthText(column.width, Unit()));
    list.Select(selected);
}

void CReportGridProperties::AddColumn()
{
    CColumnDialog dialog({}, Unit(), this);
    if (!dialog.exec()) return;
    columns.push_back(dialog.column);
    FillList(int(columns.size()) - 1);
    list.setFocus();
}

void CReportGridProperties::EditColumn(int index)
{
    if (!HasColumn(index)) return;
    CColumnDialog dialog(columns[index], Unit(), this);
    if (dialog.exec()) columns[index] = dialog.column;
    FillList(index);
}

void CReportGridProperties::MoveColumn(int from, int to)
{
    if (!HasColumn(from) || !HasColumn(to)) return;
    const CColumn moved = columns[from];
    columns.erase(columns.begin() + from);
    columns.insert(columns.begin() + to, moved);
    FillList(to);
    list.setFocus();
}

void CReportGridProperties::DeleteColumn(int index)
{
    if (!HasColumn(index)) return;
    columns.erase(columns.begin() + index);
    FillList(index);
    list.setFocus();
}

bool CReportGridProperties::ReadControls()
{
    if (std::ranges::count(columns, 0, &CColumn::width) <= 1) return CDiagramPropertyDlg::ReadControls();
    Tell(this, "You can only have one zero-width column.");
    return false;
}

void CReportGridProperties::Apply()
{
    grid.title = name.text();
    grid.rowsPerInch = rowsPerInch.Value();
    grid.columns = columns;
    EntitySettings().border = grid.border = border.Value();
    EntitySettings().columnLines = grid.columnLines = columnLines.Value();
    EntitySettings().rowLines = grid.rowLines = rowLines.Value();
    Q_EMIT MeasureChosen(Unit());
}
