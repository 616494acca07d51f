#include "grid/DrawFormat.h"

int TextFlags(uint format)
{
    int flags = format & DT_RIGHT ? Qt::AlignRight : format & DT_CENTER ? Qt::AlignHCenter : Qt::AlignLeft;
    if (format & DT_SINGLELINE) flags |= Qt::TextSingleLine;
    else if (format & DT_WORDBREAK) flags |= Qt::TextWordWrap;
    return flags | (format & DT_VCENTER ? Qt::AlignVCenter : format & DT_BOTTOM ? Qt::AlignBottom : Qt::AlignTop);
}

// Adding up letters is much faster than laying the text out, and most texts fit with room to spare.
static QString Elided(const QFontMetrics& metrics, const QString& text, int room)
{
    int width = 0;
    for (const QChar letter : text) width += metrics.horizontalAdvance(letter) + 1; // each is rounded
    return width <= room ? text : metrics.elidedText(text, Qt::ElideRight, room);
}

void DrawText(QPainter& painter, const QRect& area, const QString& text, uint format, int escapement)
{
    if (text.isEmpty() || area.isEmpty()) return;
    if (IsVertical(escapement)) {
        const QTransform turn = QTransform().rotate(-escapement / 10);
        painter.save();
        painter.setTransform(turn, true);
        DrawText(painter, turn.inverted().mapRect(area), text, format);
        return painter.restore();
    }
    const bool cut = format & DT_END_ELLIPSIS && format & DT_SINGLELINE;
    painter.drawText(area, TextFlags(format), cut ? Elided(painter.fontMetrics(), text, area.width()) : text);
}
