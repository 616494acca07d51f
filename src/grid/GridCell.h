#pragma once
#include "grid/GridView.h"
#include <optional>

class CGridCtrl;

enum GridCellState : uint {
    // The grid knows these and sets them on every request.
    GCS_FOCUSED = 0x0001,
    GCS_SELECTED = 0x0002,
    GCS_DROPHILITED = 0x0004, // text dragged over it would land here; or the header that is being dragged
    GCS_FIXED = 0x0010,
    GCS_FIXEDROW = 0x0020,
    GCS_FIXEDCOL = 0x0040,
    GCS_HOT = 0x0800, // the mouse is over it
    GCS_COMPUTED = GCS_FOCUSED | GCS_SELECTED | GCS_DROPHILITED | GCS_FIXED | GCS_FIXEDROW | GCS_FIXEDCOL | GCS_HOT,
    // These are the cell's own.
    GCS_READONLY = 0x0008,
    GCS_MODIFIED = 0x0080,
    GCS_EDITABLE = 0x0100,    // even in a grid that is not; a click on such a header edits it instead of sorting
    GCS_CENTERIMAGE = 0x0400, // with a centred format: its image or check box too
    GCS_OWNERDRAW = 0x1000    // drawn by CGridCtrl::DrawOwnerCellText
};

/// How cells look. What a cell leaves unset it takes from the grid's default cell for its place.
struct CellStyle {
    std::optional<uint> format; // DrawFormat
    QColor textColour, background;
    QColor background2; // a second tone: the cell is painted halfway between the two
    std::optional<QFont> font;
    int margin = -1;
    int escapement = 0; // of the text, as in ui/FontText.h: 900 reads upwards, -900 downwards
};

/// The cell of a grid that others take their unset values from. A colour that it leaves unset is the system's.
struct CGridDefaultCell : CellStyle {
    int width = 40, height = 16;     // of new columns and rows
    void SetFont(const QFont& font); // measures them
};

/// Where a cell is drawn, measured or clicked. The style is complete.
struct CellPlace {
    CGridCtrl& grid;
    int row, column;
    QRect area;
    CellStyle style;
    bool printing = false;
};

/// One cell: a text with its looks. Other kinds draw or edit it in their own way (GridCells.h). Bound grids refill one
/// cell for all rows, so a cell answers from what was set just before.
class CGridCell : public CellStyle {
public:
    CGridCell() = default;
    CGridCell(const CGridCell&) = default;
    CGridCell& operator=(const CGridCell&) = default;
    virtual ~CGridCell() = default;

    QString text;
    QString tip;    // shown over the cell in place of its text
    int image = -1; // in the grid's list
    int data = -1;  // the window's own
    uint state = 0; // GridCellState
    QString GetTipText() const { return tip.isEmpty() ? text : tip; }
    virtual bool IsReadOnly() const { return state & GCS_READONLY; }

    virtual void Draw(QPainter& painter, const CellPlace& place);
    virtual QSize GetCellExtent(const CellPlace& place) const; // what it needs to be seen whole
    virtual QRect GetTextRect(const CellPlace& place) const;   // beside its image and buttons
    virtual bool ValidateEdit(const QString& /*text*/) const { return true; }
    virtual QWidget* CreateEditor(const CellPlace& place); // null: it is not edited by text
    virtual QRect GetEditorRect(const CellPlace& place) const { return place.area; }
    virtual LeaveOn GetLeaveKeys(bool typed) const { return typed ? LeaveOn::Arrows : LeaveOn::Vertical; }

    // The mouse, in pixels from the corner of the cell, and the space bar
    virtual void OnClickDown(const CellPlace&, QPoint) {}
    virtual void OnClick(const CellPlace&, QPoint) {}
    virtual void OnRClick(const CellPlace&, QPoint) {}
    virtual void OnDblClick(const CellPlace&, QPoint) {}
    virtual void OnSpaceKey(const CellPlace&) {}

protected:
    void DrawBackground(QPainter& painter, const CellPlace& place) const;
    void DrawContent(QPainter& painter, const CellPlace& place) const; // image, sort marker and text

private:
    QSize ImageSize(const CGridCtrl& grid) const;
};
