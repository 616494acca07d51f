#pragma once
#include "grid/GridCtrl.h"
#include "grid/TableColumns.h"
#include <map>

/// A grid over a table in memory, with a header row. It keeps nothing of the rows: each cell is made when it is drawn, from
/// the table and from the window's last word (GCN_GETDISPINFO).
///
///     grid.SetTableColumns(&boats, "Dossard,Bateau,Club", profileSection);
///     grid.onNotice = [this](GridDispInfo& notice) {
///         if (notice.code == GCN_GETDISPINFO && IsLate(grid.TableRow(notice.row))) notice.cell->background2 = Qt::red;
///         return 0;
///     };
///
/// As it stands the grid is not edited and sorts by a click on a header. `row` is a row of the grid, `tableRow` one of the
/// table.
class CGridCtrlTable : public CGridCtrl, public TableColumns {
    Q_OBJECT
public:
    explicit CGridCtrlTable(QWidget* parent = nullptr);

    // ---- Columns

    void SetShownColumns(const ColumnLayout& layout);
    QString GetColumnName(int column) const;
    QString GetColumnTitle(int column) const;
    bool SetColumnWidthByName(const QString& name, int width) { return SetColumnWidth(FindColumn(name), width); }
    bool SetColumnCell(const QString& name, std::unique_ptr<CGridCell> cell); // draws and edits the column
    bool ChooseColumns(QWidget* parent = nullptr);                            // lets the user do it; false: cancelled

    // ---- Rows

    int TableRow(int row) const { return row < rows.fixed ? -1 : row - rows.fixed; }
    int GetCurrentRow() const { return TableRow(currentRow); } // of the table, selected last; -1: none
    void SetCurrentRow(int tableRow);                          // selects it alone; -1: none
    void EnsureRowVisible(int tableRow);                       // and gives it the focus cell
    bool IsRowSelected(int tableRow) const { return CGridCtrl::IsRowSelected(tableRow + rows.fixed); }
    std::vector<int> GetSelectedRows() const; // of the table
    void SelectAll(bool select = true);

    // ---- As in any grid, but in the table

    void Refresh() override; // follows the table
    void ShowNewRows();      // which replaced those before: none is selected, and the user's order stays
    CGridCell* GetCell(int row, int column) override;
    CGridCell* GetCellByName(int row, const QString& name) { return GetCell(row, FindColumn(name)); }
    bool SetItemText(int row, int column, const QString& text) override;
    bool SetItemState(int row, int column, uint state) override;
    bool SetCellType(int row, int column, std::unique_ptr<CGridCell> cell) override;
    int InsertRow(const QString& heading, int row = -1) override; // takes the table's current record
    bool DeleteRow(int row) override;
    bool MoveRow(int from, int to) override;
    bool MoveColumn(int from, int to) override;
    bool SortByColumn(int column, bool ascending) override;

protected:
    void SelectionChanged(const CCellBlock& block, bool selected) override;
    std::function<void()> KeepItem(int row, int column) override;
    void Bind(
        CSqlTable* newTable, const std::vector<int>& wanted, const QString& section, const QString& prefix) override;
    int DefaultWidth(int tableColumn) const override;
    std::vector<int> FirstColumns() const override; // all, hidden ones too

private:
    // A cell that draws for many rows: it starts each time from how it was given.
    struct Prototype {
        std::unique_ptr<CGridCell> cell;
        CGridCell original;
    };
    void FillItem(CGridCell& cell, int row, int column);
    Prototype& PrototypeFor(int row, int column);
    void FollowTable();
    int CharacterWidth() const;
    void SizeNumberColumns();

    Prototype shared{std::make_unique<CGridCell>(), {}};
    std::map<std::pair<QString, int>, Prototype> prototypes; // by name and row of the table; -1: the whole column
    QHash<std::pair<int, int>, uint> states;                 // what was set for single cells
    int currentRow = -1;
};
