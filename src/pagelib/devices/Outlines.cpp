#include "pagelib/devices/Outlines.h"

namespace tyx {

QPointF OnGrid(Point point, const DalPen& pen)
{
    const double shift = pen.style != PenStyle::Null && std::max(pen.width, 1) % 2 ? 0.5 : 0;
    return {point.x + shift, point.y + shift};
}

QRectF Area(const Rect& rect)
{
    return QRectF(QPointF(rect.left, rect.top), QPointF(rect.right, rect.bottom)).normalized();
}

QRectF Outline(const Rect& rect, const DalPen& pen)
{
    if (pen.style == PenStyle::Null) return Area(rect);
    const Rect inside = rect.Normalized().Adjusted(0, 0, -1, -1);
    return {OnGrid(inside.TopLeft(), pen), OnGrid(inside.BottomRight(), pen)};
}

QPainterPath RoundRectPath(const QRectF& rect, int cornerWidth, int cornerHeight)
{
    QPainterPath path;
    path.addRoundedRect(rect, cornerWidth / 2.0, cornerHeight / 2.0);
    return path;
}

QPainterPath EllipsePath(const QRectF& box)
{
    QPainterPath path;
    path.addEllipse(box);
    return path;
}

QList<qreal> DashesOf(PenStyle style)
{
    constexpr qreal dot = 0.01;
    switch (style) {
    case PenStyle::Dash: return {2, 2};
    case PenStyle::Dot: return {dot, 2};
    case PenStyle::DashDot: return {2, 2, dot, 2};
    case PenStyle::DashDotDot: return {2, 2, dot, 2, dot, 2};
    default: return {};
    }
}

}
