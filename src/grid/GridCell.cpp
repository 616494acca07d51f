#include "grid/GridCell.h"
#include "grid/GridCtrl.h"

void CGridDefaultCell::SetFont(const QFont& chosen)
{
    font = chosen;
    const QFontMetrics metrics(chosen);
    margin = cellMargin;
    width = metrics.horizontalAdvance(" XXXXXXXXXXXX ");
    height = RowHeight(chosen);
}

// ---- Measures

QSize CGridCell::ImageSize(const CGridCtrl& grid) const
{
    return image >= 0 && image < grid.images.size() ? grid.imageSize : QSize(0, 0);
}

QRect CGridCell::GetTextRect(const CellPlace& place) const
{
    const int width = ImageSize(place.grid).width();
    return place.area.adjusted(width ? width + place.style.margin : 0, 0, 0, 0);
}

QSize CGridCell::GetCellExtent(const CellPlace& place) const
{
    const QSize picture = ImageSize(place.grid), needed = place.grid.MeasureText(text, place.style);
    return {needed.width() + picture.width() + (picture.isEmpty() || text.isEmpty() ? 0 : place.style.margin),
        std::max(needed.height(), picture.height())};
}

// ---- Drawing

void CGridCell::Draw(QPainter& painter, const CellPlace& place)
{
    if (state & GCS_OWNERDRAW) return place.grid.DrawOwnerCellText(painter, place, *this);
    DrawBackground(painter, place);
    DrawContent(painter, place);
}

void CGridCell::DrawBackground(QPainter& painter, const CellPlace& place) const
{
    const CGridCtrl& grid = place.grid;
    const QRect& area = place.area;
    const CellStyle& style = place.style;
    const CCellID focus = grid.GetFocusCell();
    const bool leads = (place.row == 0 && grid.rows.fixed && place.column == focus.column) ||
                       (place.column == 0 && grid.columns.fixed && place.row == focus.row);
    if (!place.printing || grid.printMode == 1 || grid.printMode == 2) painter.fillRect(area, style.background);
    painter.setPen(place.printing && grid.printMode == 3 ? QColor(Qt::black) : grid.gridLineColour);
    if (grid.gridLines & CGridCtrl::HorizontalLines) painter.drawLine(area.bottomLeft(), area.bottomRight());
    if (grid.gridLines & CGridCtrl::VerticalLines) painter.drawLine(area.topRight(), area.bottomRight());
    if (place.printing) return;

    if (state & GCS_FOCUSED && grid.frameFocusCell) DrawFocusFrame(painter, area, style.background);
    if (grid.trackFocusCell && focus && leads && !grid.IsListMode()) { // a line on the side of the cells
        const bool isAbove = place.row < grid.rows.fixed;
        painter.fillRect(
            area.adjusted(isAbove ? 0 : area.width() - 2, isAbove ? area.height() - 2 : 0, 0, 0), Colours::accent);
    }
}

void CGridCell::DrawContent(QPainter& painter, const CellPlace& place) const
{
    const CGridCtrl& grid = place.grid;
    const CellStyle& style = place.style;
    const uint format = *style.format;
    CellPlace inner = place;
    inner.area.adjust(style.margin, 0, -style.margin, 0);

    if (const QSize size = ImageSize(grid);
        !size.isEmpty() && size.height() <= place.area.height() + 2 * style.margin) {
        QRect at(inner.area.topLeft(), size);
        if (state & GCS_CENTERIMAGE && format & DT_CENTER) at.moveCenter({inner.area.center().x(), at.center().y()});
        if (format & DT_VCENTER) at.moveCenter({at.center().x(), inner.area.center().y()});
        if (state & GCS_SELECTED) painter.fillRect(at, grid.palette().base()); // pictures are made for a light ground
        grid.images[image].paint(&painter, at);
    }
    if (!place.printing && place.row == 0 && grid.headerSort && place.column >= grid.columns.fixed &&
        place.column == grid.GetSortColumn())
        DrawSortMarker(painter, place.area, grid.IsSortAscending());
    painter.setFont(*style.font);
    painter.setPen(style.textColour);
    DrawText(painter, GetTextRect(inner), text, format, style.escapement);
}

// ---- Editing

QWidget* CGridCell::CreateEditor(const CellPlace&) { return new QLineEdit(text); }
