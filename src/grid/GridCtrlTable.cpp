#include "grid/GridCtrlTable.h"
#include "grid/GridColumnsDlg.h"
#include <numeric>

CGridCtrlTable::CGridCtrlTable(QWidget* parent) : CGridCtrl(parent), TableColumns(columns)
{
    editable = rowHeaderSelects = columnHeaderSelects = false;
    headerSort = true;
    autoSizeStyle = 1;
    SetFixedRowCount(1);
}

// ---- The table and its columns

void CGridCtrlTable::Bind(
    CSqlTable* newTable, const std::vector<int>& wanted, const QString& section, const QString& prefix)
{
    StopInPlaceEdit();
    if (GetFocusCell().column >= columns.fixed + int(wanted.size())) SetFocusCell({});
    table = newTable;
    currentRow = -1;
    if (const auto layout = LayoutFor(wanted, section, prefix)) SetShownColumns(*layout);
    else FollowTable();
}

std::vector<int> CGridCtrlTable::FirstColumns() const
{
    std::vector<int> all(size_t(table->GetNbColumns()));
    std::iota(all.begin(), all.end(), 0);
    return all;
}

void CGridCtrlTable::FollowTable()
{
    const auto digits = [this] { return QString::number(rows.Count()).size(); };
    const qsizetype before = digits();
    SetColumnCount(columns.fixed + (table ? int(shown.size()) : 0));
    SetRowCount(rows.fixed + (table ? table->GetNbRows() : 0));
    if (digits() > before) { // the numbers need more room
        SizeNumberColumns();
        UpdateScrollBars();
    }
    if (currentRow >= rows.Count()) currentRow = -1;
}

void CGridCtrlTable::Refresh()
{
    FollowTable();
    UpdateScrollBars();
}

void CGridCtrlTable::ShowNewRows()
{
    const int sorted = sortColumn; // which another number of rows makes it forget
    ResetSelectedRange();
    Refresh();
    SortByColumn(sorted, sortAscending);
}

void CGridCtrlTable::SetShownColumns(const ColumnLayout& layout)
{
    StopInPlaceEdit();
    shown.clear();
    for (const ShownColumn& column : layout) shown.push_back(column.column);
    FollowTable();
    SizeNumberColumns();
    for (size_t i = 0; i < layout.size(); ++i) columns.SetSize(columns.fixed + int(i), layout[i].width);
    UpdateScrollBars();
}

bool CGridCtrlTable::ChooseColumns(QWidget* parent)
{
    if (!table) return false;
    CGridCtrlColumnsDlg dialog(*table, GetShownColumns(), CharacterWidth(), parent ? parent : this);
    if (!dialog.exec()) return false;
    const QString sorted = GetColumnName(sortColumn);
    for (const ShownColumn& before : GetShownColumns())
        for (const ShownColumn& chosen : dialog.active)
            if (chosen.column == before.column && chosen.width != before.width) columns.StopFilling();
    if (!dialog.active.empty()) SetShownColumns(dialog.active);
    SetSortColumn(FindColumn(sorted));
    if (Send(GCN_COLUMNSCHOSEN, {0, 0}) >= 0) Refresh();
    return true;
}

QString CGridCtrlTable::GetColumnName(int column) const
{
    const CSqlField* field = table ? table->GetColumn(TableColumn(column)) : nullptr;
    return field ? field->GetName() : QString();
}

QString CGridCtrlTable::GetColumnTitle(int column) const
{
    const CSqlField* field = table ? table->GetColumn(TableColumn(column)) : nullptr;
    return field ? field->GetTitle() : QString();
}

int CGridCtrlTable::CharacterWidth() const { return QFontMetrics(*normal.font).horizontalAdvance('X') * 3 / 2; }

// The fixed columns, which show the row numbers
void CGridCtrlTable::SizeNumberColumns()
{
    const int digits = QFontMetrics(*fixedRow.font).horizontalAdvance(QString::number(rows.Count()));
    for (int column = 0; column < columns.fixed; ++column)
        columns.SetSize(column, std::max(32, digits + 2 * normal.margin + 2));
}

int CGridCtrlTable::DefaultWidth(int tableColumn) const
{
    const CSqlField* field = table->GetColumn(tableColumn);
    return field ? std::max(field->GetWidth(), 0) * CharacterWidth() : 0;
}

// ---- Cells

bool CGridCtrlTable::SetColumnCell(const QString& name, std::unique_ptr<CGridCell> cell)
{
    const int column = table ? table->GetColumnIndex(name, Qt::CaseInsensitive) : -1;
    if (column < 0) return false;
    CGridCell original = *cell;
    prototypes.insert_or_assign({table->GetColumnName(column), -1}, Prototype{std::move(cell), original});
    return true;
}

bool CGridCtrlTable::SetCellType(int row, int column, std::unique_ptr<CGridCell> cell)
{
    if (row < rows.fixed || row >= rows.Count() || TableColumn(column) < 0) return false;
    CGridCell original = *cell;
    prototypes.insert_or_assign({GetColumnName(column), TableRow(row)}, Prototype{std::move(cell), original});
    return true;
}

CGridCtrlTable::Prototype& CGridCtrlTable::PrototypeFor(int row, int column)
{
    if (prototypes.empty() || row < rows.fixed || column < columns.fixed) return shared;
    const QString name = GetColumnName(column);
    for (const int tableRow : {TableRow(row), -1})
        if (const auto found = prototypes.find({name, tableRow}); found != prototypes.end()) return found->second;
    return shared;
}

CGridCell* CGridCtrlTable::GetCell(int row, int column)
{
    if (!table || row < 0 || column < 0 || row >= rows.Count() || column >= columns.Count()) return nullptr;
    const Prototype& prototype = PrototypeFor(row, column);
    CGridCell& cell = *prototype.cell;
    cell = prototype.original;
    cell.state |= StateOf(row, column) | (states.isEmpty() ? 0 : states.value({row, column}));
    FillItem(cell, row, column);
    Send(GCN_GETDISPINFO, {row, column}, {}, &cell);
    return &cell;
}

void CGridCtrlTable::FillItem(CGridCell& cell, int row, int column)
{
    const bool isHeader = row < rows.fixed;
    if (column < columns.fixed) {
        cell.format = DrawRight;
        if (!isHeader) cell.text = QString::number(TableRow(row) + 1);
        if (!isHeader && row == GetFocusCell().row) cell.font = fixedRow.font;
        return;
    }
    const int tableColumn = TableColumn(column), tableRow = TableRow(row);
    const CSqlField* field = table->GetColumn(tableColumn);
    cell.format = field && field->GetData().IsNumeric() ? DrawRight : DrawLeft; // a title stands above its values
    if (isHeader) {
        cell.text = field ? field->GetTitle() : QString();
        return;
    }
    cell.text = tableRow < table->GetNbRows() ? table->GetCell(tableRow, tableColumn) : QString();
    if (tableRow % 2 && !cell.background.isValid()) cell.background = Colours::stripe;
    if (!trackFocusCell) cell.state &= ~GCS_FOCUSED;
}

bool CGridCtrlTable::SetItemText(int row, int column, const QString& text)
{
    return table && row >= rows.fixed && table->SetCellString(TableRow(row), TableColumn(column), text);
}

std::function<void()> CGridCtrlTable::KeepItem(int row, int column)
{
    CSqlData* value = table->GetCellData(TableRow(row), TableColumn(column));
    if (!value) return [] {};
    return [this, row, column, kept = CSqlCell(*value)] {
        if (CSqlData* now = table->GetCellData(TableRow(row), TableColumn(column))) kept->CopyTo(*now);
    };
}

bool CGridCtrlTable::SetItemState(int row, int column, uint state)
{
    if (!table || row < 0 || column < 0 || row >= rows.Count() || column >= columns.Count()) return false;
    const CCellBlock alone{row, column, row, column};
    const bool selects = state & GCS_SELECTED;
    if (selects != IsCellSelected(row, column)) {
        selects ? selection.Add(alone) : selection.Remove(alone);
        SelectionChanged(alone, selects);
    }
    states[{row, column}] = state & ~(GCS_COMPUTED | GCS_READONLY);
    return true;
}

// ---- Rows

int CGridCtrlTable::InsertRow(const QString& heading, int row)
{
    StopInPlaceEdit();
    if (!table || (row != -1 && (row < rows.fixed || row >= rows.Count()))) return -1;
    table->InsertRowAt(row < 0 ? table->GetNbRows() : TableRow(row), table->GetRecord());
    return CGridCtrl::InsertRow(heading, row);
}

bool CGridCtrlTable::DeleteRow(int row)
{
    if (!table || row < rows.fixed || !CGridCtrl::DeleteRow(row)) return false;
    table->RemoveRowAt(TableRow(row));
    return true;
}

bool CGridCtrlTable::MoveRow(int from, int to)
{
    if (!table || !CGridCtrl::MoveRow(from, to)) return false;
    CSqlRecord record = table->GetRecord();
    table->CopyRowToRecord(TableRow(from), record);
    table->RemoveRowAt(TableRow(from));
    table->InsertRowAt(TableRow(to) - (from < to), record);
    return true;
}

bool CGridCtrlTable::MoveColumn(int from, int to)
{
    if (!CGridCtrl::MoveColumn(from, to)) return false;
    const int column = TableColumn(from);
    shown.erase(shown.begin() + from - columns.fixed);
    shown.insert(shown.begin() + to - columns.fixed - (from < to), column);
    return true;
}

bool CGridCtrlTable::SortByColumn(int column, bool ascending)
{
    StopInPlaceEdit();
    const int tableColumn = TableColumn(column);
    if (!table || tableColumn < 0) return false;
    ResetSelectedRange();
    SetSortColumn(column);
    sortAscending = ascending;
    table->SortByColumn(tableColumn, !ascending);
    Refresh();
    return true;
}

void CGridCtrlTable::SelectionChanged(const CCellBlock& block, bool selected)
{
    currentRow = selected ? block.maxRow : -1;
}

void CGridCtrlTable::SetCurrentRow(int tableRow)
{
    FollowTable();
    if (tableRow < 0) {
        if (currentRow >= rows.fixed) SelectRow(currentRow, false);
        return;
    }
    selectionStart = {tableRow + rows.fixed, std::max(GetFocusCell().column, 0)};
    SelectRow(tableRow + rows.fixed);
}

void CGridCtrlTable::EnsureRowVisible(int tableRow)
{
    FollowTable();
    if (!table || tableRow < 0 || tableRow >= table->GetNbRows()) return;
    const CCellID cell{tableRow + rows.fixed, std::max(GetFocusCell().column, 0)};
    EnsureVisible(cell.row, cell.column);
    SetFocusCell(cell);
}

std::vector<int> CGridCtrlTable::GetSelectedRows() const
{
    std::vector<int> selected = selection.Rows(columns.fixed);
    for (int& row : selected) row -= rows.fixed;
    return selected;
}

void CGridCtrlTable::SelectAll(bool select)
{
    if (select) SelectAllCells();
    else ClearSelection();
}
