#include "grid/GridLook.h"

int RowHeight(const QFont& font) { return qCeil(QFontMetricsF(font).height()) * 3 / 2; }

QFont TitleFont(QFont font)
{
    font.setBold(true);
    return font;
}

void DrawFocusFrame(QPainter& painter, const QRect& cell, const QColor& background)
{
    painter.setPen(Readable(Colours::accent, background));
    painter.drawRect(cell.adjusted(0, 0, -2, -2));
}

void DrawSortMarker(QPainter& painter, const QRect& header, bool pointsUp)
{
    constexpr int height = 4;
    for (int line = 0; line < height; ++line) {
        const int half = pointsUp ? line : height - 1 - line;
        painter.fillRect(header.center().x() - half, header.top() + 1 + line, 2 * half + 1, 1, Colours::accent);
    }
}
