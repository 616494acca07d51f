#pragma once
#include "pagelib/devices/DalTools.h"
#include <QPainterPath>

/// A device's shapes in Qt's terms.
namespace tyx {

/// Qt counts the edges between pixels. A line of an odd width is sharp when it runs through their centres.
QPointF OnGrid(Point point, const DalPen& pen);

QRectF Area(const Rect& rect);
/// Where the outline of a rectangle runs: on its outermost pixels, those of the right and bottom edges left out.
QRectF Outline(const Rect& rect, const DalPen& pen);

QPainterPath RoundRectPath(const QRectF& rect, int cornerWidth, int cornerHeight);
QPainterPath EllipsePath(const QRectF& box);

/// In widths of the pen, without the round ends that each dash gets.
QList<qreal> DashesOf(PenStyle style);

constexpr int HatchSpacing(int dpi) { return MulDiv(dpi, 192, 2540); } // 1.92 mm, as in a PDF

}
