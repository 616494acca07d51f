#pragma once
#include "grid/GridCell.h"
#include "grid/GridView.h"
#include "grid/TextRuler.h"
#include <array>

enum GridNotice {
    NM_CLICK = -2, // answered 0: the grid handles the click on a header
    NM_DBLCLK = -3,
    GCN_BUTTONCLICK = -4,
    NM_RCLICK = -5, // also beside the cells
    GCN_SELCHANGING = -100,
    GCN_SELCHANGED = -101, // the focus cell
    GCN_BEGINEDIT = -105,  // negative: the cell stays as it is
    GCN_ENDEDIT = -106,    // with the previous text; negative: it comes back
    GCN_BEGINDRAG = -109,
    GCN_CACHEHINT = -113,    // virtual mode: `block` is about to be read; an empty one: that is over
    GCN_ROWMOVED = -130,     // row, and where to in `column`; 0: the grid moves it
    GCN_COLUMNMOVED = -131,  // the same, with the column in `row`
    GCN_FOCUSCHANGED = -132, // the previous focus cell
    GCN_CELLACTION = -133,   // space on a cell that is not edited
    GCN_PASTEINIT = -134,    // these three come from the paste dialog (GridPasteDlg.h)
    GCN_PASTECOLUMN = -135,
    GCN_PASTEOK = -136,
    GCN_COLUMNSCHOSEN = -137, // negative: the grid is not refreshed
    GCN_CHECKCHANGED = -140,
    GCN_MOUSEENTER = -142,
    GCN_MOUSELEAVE = -143,
    GCN_GETDISPINFO = -150 // bound and virtual grids: `cell` is about to be drawn or edited, and may be changed
};

class CGridCtrlPasteDlg;
class CGridDragCtrl;
class CGridDropCtrl;

/// What a grid tells its window, or asks it.
struct GridDispInfo {
    CGridCtrl& grid;
    GridNotice code;
    int row = -1, column = -1;
    QString text;
    CGridCell* cell = nullptr;
    CGridCtrlPasteDlg* paste = nullptr;
    CCellBlock block = {};
};

/// A sheet of cells, each with its own text, looks and editor; the first rows and columns may be fixed.
///
///     CGridCtrl grid;
///     grid.SetFixedRowCount(1);
///     grid.InsertColumn("Nom", DrawLeft);
///     const int row = grid.InsertRow("MARTIN");
///     grid.GetCell(row, 0)->background = Qt::yellow;
///     grid.onNotice = [this](GridDispInfo& notice) { return notice.code == GCN_BEGINEDIT && locked ? -1 : 0; };
///
/// Rows and columns count from 0, fixed ones included. Changes of cells that pass by GetCell need a Refresh.
class CGridCtrl : public GridView {
    Q_OBJECT
public:
    explicit CGridCtrl(QWidget* parent = nullptr);
    ~CGridCtrl() override;

    std::function<int(GridDispInfo&)> onNotice; // the window's answer; 0 when it does not care
    int Send(GridNotice code, CCellID cell, const QString& text = {}, CGridCell* shown = nullptr);

    // ---- Options

    bool editable = true;
    bool selectionEnabled = true;
    bool singleRow = false, singleColumn = false;             // select one at a time; rows only in list mode
    bool rowHeaderSelects = true, columnHeaderSelects = true; // a click on a header selects its row or column
    bool headerSort = false;                                  // or sorts by it
    bool handleTab = true;                                    // Tab goes from cell to cell
    bool enterGoesDown = false;                               // behind a value, as Tab does where a row has one only
    bool dragText = false;                                    // the selection can be dragged, and text dropped
    bool dragRows = true, dragColumns = true;                 // by their headers, to another place
    bool hotHighlight = false;                                // of the cell under the mouse
    bool trackFocusCell = true, frameFocusCell = true;        // its headers stand out; it has a frame
    int autoSizeStyle = 3;                                    // what counts: 1 fixed rows, 2 the others
    std::function<void(CGridCtrl&)> paste; // what Ctrl+V does: PasteDirect, PasteWithDialog, or nothing
    void SetHoverTracking(bool on); // clicks leave the focus elsewhere; a single row is selected by the mouse over it
    void SetListMode(bool on);      // a click selects whole rows
    bool IsListMode() const { return listMode; }
    void SetVirtualMode(bool on); // empties the grid; it keeps no cells then, and asks for each (GCN_GETDISPINFO)

    // ---- Looks

    CGridDefaultCell normal, fixedColumn, fixedRow, corner, highlight;
    void SetGridFont(const QFont& font) { setFont(font); } // in all cells
    bool ChooseFont();                                     // false: cancelled
    QList<QIcon> images;
    QSize imageSize{16, 16};
    enum Lines { NoLines = 0, HorizontalLines = 1, VerticalLines = 2, BothLines = 3 };
    int gridLines = BothLines;
    QColor gridLineColour = Colours::rule;
    virtual void Refresh() { viewport()->update(); }

    // ---- Rows and columns: false or -1 for a place that is not there

    int GetRowCount() const { return rows.Count(); }
    int GetColumnCount() const { return columns.Count(); }
    bool SetRowCount(int count);
    bool SetColumnCount(int count);
    bool SetFixedRowCount(int count = 1);
    bool SetFixedColumnCount(int count = 1);
    int InsertColumn(const QString& heading, uint format = DrawDefault, int column = -1); // -1: at the end
    virtual int InsertRow(const QString& heading, int row = -1);
    bool DeleteColumn(int column);
    virtual bool DeleteRow(int row);
    virtual bool MoveRow(int from, int to); // just before the one that stood at `to`
    virtual bool MoveColumn(int from, int to);
    bool SwapRows(int a, int b);
    bool SwapColumns(int a, int b);
    void DeleteAllItems();
    void MergeCells(int firstRow, int firstColumn, int lastRow, int lastColumn);
    CCellBlock GetMergeRange(int row, int column) const; // the cell itself when it is not merged

    // ---- Cells

    /// Null outside the grid. The state is up to date. In a bound grid the answer holds until the next call.
    virtual CGridCell* GetCell(int row, int column);
    virtual bool SetItemText(int row, int column, const QString& text);
    virtual bool SetItemState(int row, int column, uint state);
    virtual bool SetCellType(int row, int column, std::unique_ptr<CGridCell> cell); // keeps text and looks
    QString GetItemText(int row, int column);
    void SetColumnReadOnly(int column, bool readOnly = true);
    bool IsCellEditable(int row, int column);
    bool IsEditable(const CGridCell& cell) const;
    QPoint GetPressedPoint(CCellID cell) const; // in the cell, while the left button is down on it; else (-1, -1)
    CellPlace PlaceOf(int row, int column, const CGridCell& cell, const QRect& area);
    QSize GetTextExtent(const QString& text); // in a plain cell
    QSize MeasureText(const QString& text, const CellStyle& style);
    void SetModified(bool modified, int row = -1, int column = -1);
    bool IsModified() const { return modified; }

    // ---- Sizes in pixels; 0 hides a row or column

    bool SetRowHeight(int row, int height);
    bool SetColumnWidth(int column, int width);
    int GetRowHeight(int row) const { return rows.Size(row); }
    int GetColumnWidth(int column) const { return columns.Size(column); }
    int GetRowsHeight(int from = 0, int to = -1) const
    {
        return rows.Start(to < 0 ? rows.Count() : to + 1) - rows.Start(from);
    }
    int GetColumnsWidth(int from = 0, int to = -1) const
    {
        return columns.Start(to < 0 ? columns.Count() : to + 1) - columns.Start(from);
    }
    void AutoSize(int style = 0); // to their contents; style: 1 fixed rows, 2 the others, 3 all, 0 the grid's own
    bool AutoSizeColumn(int column, int style = 0);
    bool AutoSizeRow(int row);
    void AutoSizeColumns(int style = 0);
    void AutoSizeRows();
    void ExpandColumnsToFit(bool withFixed = true); // they share what is free, or missing, in the window
    void ExpandLastColumn();

    // ---- Selection and focus

    CCellID GetFocusCell() const { return focusCell; }
    CCellID SetFocusCell(CCellID cell); // the previous one; none has it when that cell is not there
    bool IsCellSelected(int row, int column) const { return selectionEnabled && selection.Contains(row, column); }
    bool IsRowSelected(int row) const { return IsCellSelected(row, columns.fixed); }
    int GetSelectedRowCount() const { return int(selection.Rows(columns.fixed).size()); }
    CCellBlock GetSelectedCellRange() const { return selection.Bounds(); }
    void SelectRange(const CCellBlock& block, bool select = true); // a selection replaces the old one
    void SelectRow(int row, bool select = true);
    void SelectAllCells() { SelectRange({rows.fixed, columns.fixed, rows.Count() - 1, columns.Count() - 1}); }
    void ResetSelectedRange(); // nothing selected, no focus cell
    void ClearSelection();

    // ---- Editing: whatever changes a cell for the user asks the window before and after

    void StartCellEdit(CCellID cell, QKeyEvent* key = nullptr); // by a click, or by the key that was typed on it
    void FinishCellEdit(int row, int column, const QString& text);
    void EditCellText(int row, int column, const QString& text);
    void ClearSelectedText();
    bool ValidateCellText(int row, int column, const QString& text);

    // ---- Clipboard: lines of cells with tabs between them

    void EditCopy();
    void EditCut();
    void EditPaste();
    void EditSelectAll();
    void PasteDirect();
    QString GetSelectedText();
    bool PasteText(int row, int column, const QString& text, bool selectPasted);

    // ---- Order

    virtual bool SortByColumn(int column, bool ascending);
    void SetSortColumn(int column);
    int GetSortColumn() const { return sortColumn; }
    bool IsSortAscending() const { return sortAscending; }

    // ---- Printing: the fixed rows and columns stand on every page

    QRect printArea;   // in pixels of the page
    int printMode = 2; // 1, 2: all; 3: black lines, images and texts; others: without black
    void SetPrintMargins(int xNumerator, int xDenominator, int yNumerator, int yDenominator);
    int FindPageEndRow(int firstColumn, int lastColumn, int startRow); // the last row that the page holds
    void PrintGrid(QPainter& painter, int firstColumn, int lastColumn, int firstRow, int lastRow);
    virtual void DrawOwnerCellText(QPainter& painter, const CellPlace& place, const CGridCell& cell);

    QRect CellRect(CCellID cell) const override; // merged cells are one
    CCellID CellAt(QPoint point) const override;
    CellNeed NeedOf(CCellID cell) override;

Q_SIGNALS:
    void Clicked(); // a cell, after everything that the click does

protected:
    uint StateOf(int row, int column) const; // the bits that the grid knows
    virtual std::unique_ptr<CGridCell> NewCell() { return std::make_unique<CGridCell>(); }
    virtual void OnHeaderRowClick(CCellID cell);
    virtual void OnHeaderColumnClick(CCellID cell);
    virtual void SelectionChanged(const CCellBlock& /*block*/, bool /*selected*/) {}
    virtual Qt::DropAction RunDrag(QMimeData* data);             // returns once it was dropped somewhere
    virtual std::function<void()> KeepItem(int row, int column); // what brings its present value back

    Selection selection;
    CCellID selectionStart; // what Shift extends from
    bool sortAscending = true;
    int sortColumn = -1;

    void PaintCell(QPainter& painter, const QRect& area, int row, int column) override;
    GridTip TipAt(CCellID cell, QPoint point) override;
    void StoreEdit(GridEditResult& result) override;
    void ContinueEdit(QKeyEvent& key) override;
    void HotCellChanged(CCellID left, CCellID entered) override;
    void FitToContent(Qt::Orientation direction, int index) override;

    void paintEvent(QPaintEvent* event) override;
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    enum class Mouse { Idle, Cells, Rows, Columns, All, EditOnRelease, DragText, DragRow, DragColumn };

    CellPlace PlaceNow(CCellID at, CGridCell& cell) { return PlaceOf(at.row, at.column, cell, CellRect(at)); }
    QPoint InCell(CCellID cell, QPoint point) const { return point - CellRect(cell).topLeft(); }
    bool IsOnText(CCellID at, QPoint point);
    const CGridDefaultCell& GetDefaultCell(int row, int column) const;
    void TakeFont();
    QScopeGuard<std::function<void()>> HintCache(const CCellBlock& block); // for as long as the answer lives
    CCellBlock MeasuredCells(int style) const;
    QSize Extent(int row, int column);
    void CutMerges();
    void ShiftMerges(bool inRows, int at, int by);

    CCellID NextCell(const QKeyEvent& key);
    CCellID NextValue(bool byTab);
    CCellID NextOfList();
    std::vector<int> GetTypedColumns(int row);
    CCellID GetCellToType(const QKeyEvent& key);
    void GoTo(CCellID target, bool extends); // the selection
    int NextPage(bool down);
    void ApplyMouseSelection(Mouse what, CCellID cell);
    void PressCell(QPoint point, Qt::KeyboardModifiers modifiers);
    void ReleaseCell(QPoint point);
    void DragHeader(QPoint point);
    int DropIndex(QPoint point, QPoint* line) const;
    void DropHeader(QPoint point);
    void DragSelectedText();
    void SetDropCell(CCellID cell);
    void ClearText(const Selection& what);
    int PrintX(int column) const;
    int PrintY(int row) const;
    void PrintCell(QPainter& painter, CCellID at, const CCellBlock& area);

    std::vector<std::vector<std::unique_ptr<CGridCell>>> cells; // made when first asked for
    QHash<std::pair<int, int>, CCellBlock> merges;              // of every merged cell
    std::optional<CGridCell> virtualCell;                       // in virtual mode the only one
    TextRuler ruler;
    bool listMode = false, hoverTracking = false, modified = false;

    bool owesKey = false; // Enter or Tab, behind a value that a command has ended
    CCellID focusCell, pressedCell, dropCell;
    Selection previousSelection; // which a click with Control adds to
    Selection written;           // by the last paste
    Mouse mouse = Mouse::Idle;
    QPoint pressedAt{-1, -1};
    bool buttonDown = false;
    QBasicTimer autoScroll;
    std::unique_ptr<CGridDragCtrl> dragImage; // while a header is dragged to another place
    std::unique_ptr<CGridDropCtrl> dropMark;

    std::array<int, 4> printScale{1, 1, 1, 1}; // x and y, each as a fraction
    CCellID printFrom;                         // the first cell of the page that scrolls
};
