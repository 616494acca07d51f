#include "grid/GridCell.h"
#include "grid/GridCtrl.h"

void CGridDefaultCell::SetFont(const QFont& chosen)
{
    font = chosen;
    const QFontMetrics metrics(chosen);
    margin = metrics.horizontalAdvance(' ');
    width = metrics.horizontalAdvance(" XXXXXXXXXXXX ");
    height = metrics.height() * 3 / 2;
}

// ---- Measures

QSize CGridCell::ImageSize(const CGridCtrl& grid) const
{
    return image >= 0 && image < grid.images.size() ? grid.images[image].actualSize(QSize(256, 256)) : QSize(0, 0);
}

QRect CGridCell::GetTextRect(const CellPlace& place) const
{
    const int width = ImageSize(place.grid).width();
    return place.area.adjusted(width ? width + place.style.margin : 0, 0, 0, 0);
}

QSize CGridCell::GetCellExtent(const CellPlace& place) const
{
    const QSize picture = ImageSize(place.grid), needed = place.grid.MeasureText(text, place.style);
    return {needed.width() + picture.width(), std::max(needed.height(), picture.height())};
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
    if (!place.printing || grid.printMode == 1 || grid.printMode == 2) {
        if (style.background == style.background2) painter.fillRect(area, style.background);
        else {
            QLinearGradient fade(area.topLeft(), style.gradient == Qt::Vertical ? area.bottomLeft() : area.topRight());
            fade.setColorAt(0, style.background);
            fade.setColorAt(1, style.background2);
            painter.fillRect(area, fade);
        }
    }
    painter.setPen(place.printing && grid.printMode == 3 ? QColor(Qt::black) : grid.gridLineColour);
    if (grid.gridLines & CGridCtrl::HorizontalLines) painter.drawLine(area.bottomLeft(), area.bottomRight());
    if (grid.gridLines & CGridCtrl::VerticalLines) painter.drawLine(area.topRight(), area.bottomRight());
    if (place.printing) return;

    if (state & GCS_HOT && grid.hotHighlight) {
        QLinearGradient glow(area.topLeft(), area.topRight());
        glow.setColorAt(0, QColor(255, 255, 0));
        glow.setColorAt(1, QColor(255, 192, 0));
        painter.fillRect(area, glow);
    }
    if (state & GCS_FOCUSED && grid.frameFocusCell) {
        painter.setPen(QPen(style.textColour, 1, Qt::DotLine));
        painter.drawRect(area.adjusted(0, 0, -1, -1));
    }
    const CCellID focus = grid.GetFocusCell();
    const bool leads = (place.row == 0 && grid.rows.fixed && place.column == focus.column) ||
                       (place.column == 0 && grid.columns.fixed && place.row == focus.row);
    if (grid.trackFocusCell && focus && leads) qDrawShadePanel(&painter, area, grid.palette());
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
        place.column == grid.GetSortColumn()) {
        const int size = std::min(QFontMetrics(*style.font).height(), inner.area.height()) - 8;
        const QRect square(inner.area.right() - size, inner.area.center().y() - size / 2, size, size);
        if (square.left() > inner.area.left()) {
            DrawSortMarker(painter, square, grid.IsSortAscending(), grid.palette());
            inner.area.setRight(square.left() - 2);
        }
    }
    painter.setFont(*style.font);
    painter.setPen(style.textColour);
    DrawText(painter, GetTextRect(inner), text, format, style.escapement);
}

// ---- Editing

QWidget* CGridCell::CreateEditor(const CellPlace& place)
{
    auto* line = new QLineEdit(text);
    line->setAlignment(Qt::Alignment(TextFlags(*place.style.format) & Qt::AlignHorizontal_Mask));
    return line;
}
