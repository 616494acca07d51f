#pragma once
#include "grid/GridInput.h"
#include "grid/GridView.h"
#include "grid/TableColumns.h"
#include "grid/TextRuler.h"
#include <map>

/// What a click or an arrow key selects. DropDown: the row under the mouse. Edit: a cell, whose editor opens.
enum class GridSelectionMode { None, OneRow, DropDown, Rows, OneColumn, Columns, OneCell, Cells, Edit };

/// A light grid over a table in memory, to pick from or to type in:
///
///     grid.SetTableColumns(&counts, "Code_categorie,Nombre_total,Nombre_qualifie");
///     grid.SetSelectionMode(GridSelectionMode::Edit);
///     grid.SetColumnInput("Nombre_qualifie", std::make_unique<CInputInfoEdit>(InputStyle::Digits, 4));
///     connect(&grid, &CGridTable::ValueChanged, this, [this](int row, int column) { ... });
///
/// Rows are those of the table, and -1 is the header; columns are those of the grid.
class CGridTable : public GridView, public TableColumns {
    Q_OBJECT
public:
    explicit CGridTable(QWidget* parent = nullptr);

    // SetTable builds the columns anew, without their editors.
    void ReplaceTable(CSqlTable* sameShape); // the columns stay, with their widths and editors
    void Refresh();
    bool HasJustMoved() const { return !unseen.hasExpired(); } // its rows, and nobody can have seen it yet

    // ---- Columns

    int GetColumnCount() const { return int(shown.size()); }
    int GetColumnWidth(int column) const { return columns.Size(column); }
    void SetColumnInput(const QString& name, std::unique_ptr<CInputInfo> input); // without one it cannot be edited
    void AutoFitColumns();
    CellNeed NeedOf(CCellID cell) override; // the header is its row 0
    void ArrangeColumns();                  // lets the user do it
    int GetSortColumn() const;              // whose header was clicked last; -1: none that is shown
    bool IsSortAscending() const { return sortColumn < 0 || !settings.at(sortColumn).descending; }

    // ---- Selection, and the focus cell: it is there while the grid or its editor has the keyboard

    void SetSelectionMode(GridSelectionMode newMode); // nothing stays selected
    int GetCurRow() const { return current.row; }     // selected last; -1: none
    int GetCurCol() const { return current.column; }
    void SetCurRow(int row) { SetCurrent(row, current.column); }
    void SetCurCol(int column) { SetCurrent(current.row, column); }
    const std::vector<int>& GetSelection() const { return selection; } // of Rows or Columns, as they were selected
    int GetFocusRow() const { return focus.row; }
    int GetFocusCol() const { return focus.column; }
    void SetFocusCell(int row, int column);
    void StartEdit(int row, int column) { MoveEditCell({row, column}); }               // in Edit, as a click does
    const CSqlRecord* GetFocusRecord() const { return keptRow < 0 ? nullptr : &kept; } // as the focus found it

    QRect GetCellRect(int row, int column) const { return GridView::CellRect({row + 1, column}); }
    CCellID CellFromPoint(QPoint point) const; // -1, -1 beside the cells
    void EnsureVisible(int row, int column) { GridView::EnsureVisible(row + 1, column); }
    void RedrawCell(int row, int column) { GridView::RedrawCell({row + 1, column}); }
    void RedrawRow(int row);

    // ---- Options and looks

    bool selectionEnabled = true;
    bool showsSortMarker = true;
    bool contextMenu = true;
    bool enterGoesOn = false;                        // in Edit, as Tab, to the next cell of the row that takes a text
    void EnableSort(bool on) { sortsByHeader = on; } // by a click on a header
    void SetGridFont(const QFont& font);             // and the widths that go with it

    CellColours cellColours{Colours::ink, Colours::paper}, alternateColours{Colours::ink, Colours::stripe};
    CellColours headerColours{Colours::ink, Colours::header}, selectedColours{Colours::paper, Colours::accent};

Q_SIGNALS:
    // In OneRow and Rows, after everything that the click or key does
    void SelectionChanged();
    void Activated(); // a double click, or Enter in OneRow

    // The focus cell moves: what it leaves comes first
    void ValueChanged(int row, int column); // in Edit: the cell is not what it was when the focus entered its row
    void RowModified(int row);              // in Edit: nor are others of the row, which the window changed
    void RowLeft(int row);                  // -1: there was none
    void RowEntered(int row);
    void FocusChanged(int oldRow, int oldColumn);
    void FocusSet(int row, int column);

    void RowTyped(int row); // Enter or Tab in the last of those cells
    void EditorOpened(QWidget* editor);
    void CellEdited(const GridEditResult& result); // stored by a grid that set its notifyParent
    void ColumnsArranged();
    void FontChanged(const QFont& font); // by the user, and so are the colours
    void ColoursChanged();

protected:
    bool MoveColumns(const CSqlTable& before); // to where the table has them now; false: one of them is gone
    virtual QString GetCellText(int row, int column) const;
    virtual CellColours GetCellColours(int row, int column) const;
    virtual void DrawCell(QPainter& painter, const QRect& area, int row, int column);
    virtual void EditCell(int row, int column); // opens the editor of its column; an override may refuse
    virtual bool TakesText(int /*row*/, int column) const { return InputOf(column); }
    virtual void OnEndEdit(GridEditResult& result); // writes what was changed into the table

    /// A grid with a menu of its own adds those commands of this one that it wants, or runs them itself.
    enum class ContextCommand { Columns, Font, Text, Background, AlternateText, AlternateBackground };
    virtual void ShowContextMenu(QPoint position);
    virtual void OnContextCommand(ContextCommand command);
    void AddContextCommand(QMenu& menu, ContextCommand command);
    void AddContextCommands(QMenu& menu); // all of them

    void DrawGround(QPainter& painter, const QRect& area, int row, int column); // and takes the pen for its text
    bool HasKeyboard() const;                                                   // or its editor has

    /// The rows have moved by themselves. While nobody can have seen it, a click is for what stood there before: `find`
    /// tells its row from the one under the mouse, -1 when it is gone.
    void NoteMove(std::function<int(int)> find);
    int GetClickedRow(int underMouse);

    static bool IsText(const QKeyEvent& key);
    bool IsSelected(int row, int column) const;

    void Bind(
        CSqlTable* newTable, const std::vector<int>& wanted, const QString& section, const QString& prefix) override;
    int DefaultWidth(int tableColumn) const override;
    void PaintCell(QPainter& painter, const QRect& area, int row, int column) override;
    GridTip TipAt(CCellID cell, QPoint point) override;
    void StoreEdit(GridEditResult& result) override;
    void ContinueEdit(QKeyEvent& key) override;
    void HotCellChanged(CCellID left, CCellID entered) override;
    int WheelLines() const override { return 1; }

    void mousePressEvent(QMouseEvent* event) override { Press(event, false); }
    bool TakesKeyboard(const QMouseEvent& click) const override // only with the cursor
    {
        return click.button() == Qt::LeftButton && CellFromPoint(click.position().toPoint()).row >= 0;
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override { Press(event, true); }
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    // These count the header as row 0.
    using GridView::CellAt;
    using GridView::CellRect;
    using GridView::IsCellVisible;
    using GridView::VisibleCells;

    struct CInfoColumn {
        bool descending = false; // when it was last sorted by
        std::unique_ptr<CInputInfo> input;
    };
    void ShowColumns(const ColumnLayout& layout);
    uint FormatOf(int column) const;
    const CInputInfo* InputOf(int column) const; // null: no text is typed there

    void Press(QMouseEvent* event, bool twice);
    void OnHeaderClick(int column);
    CCellID NextCell(int key) const;
    int GetColumnToType() const;
    bool TypeIntoCell(QKeyEvent& key);
    bool TypeBeside(int step);
    void Select(CCellID cell, Qt::KeyboardModifiers keys, bool byMouse);
    void SelectRows(int row, Qt::KeyboardModifiers keys);
    void MoveEditCell(CCellID cell);
    void SetCurrent(int row, int column);
    void Mark(int index, bool on);
    bool IsMarked(int index) const { return size_t(index) < marked.size() && marked[size_t(index)]; }
    void ClearSelection();
    void Post(void (CGridTable::*notice)());

    void FollowKeyboard();
    void KeepRow(int row);
    void CheckValue(CCellID cell);
    bool IsRowModified(int row) const;
    void ChooseFont();
    void ChooseColour(QColor& colour, const QString& title);

    std::map<int, CInfoColumn> settings; // by the table's column
    int sortColumn = -1;                 // of the table
    bool sortsByHeader = true;

    GridSelectionMode mode = GridSelectionMode::None;
    CCellID current, focus;
    std::vector<int> selection;
    std::vector<bool> marked; // the same by index, for long lists
    CSqlRecord kept;          // the row of the focus cell as it was
    int keptRow = -1;
    std::function<int(int)> findMoved;
    QDeadlineTimer unseen;
    TextRuler ruler;
};
