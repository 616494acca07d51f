#include "pagelib/devices/DalShapes.h"
#include "pagelib/devices/Outlines.h"
#include <QtMath>

namespace tyx {

namespace {

QPainterPath PathThrough(std::span<const Point> points, const DalPen& pen)
{
    QPainterPath path(OnGrid(points.front(), pen));
    for (const Point point : points.subspan(1)) path.lineTo(OnGrid(point, pen));
    return path;
}

/// Degrees, counter-clockwise from three o'clock, on the circle of which the ellipse is a stretched picture.
struct Sweep {
    double start, length;

    Sweep(const Rect& box, Point from, Point to) : start(AngleOf(box, from)), length(AngleOf(box, to) - start)
    {
        if (length <= 0) length += 360;
    }

    static double AngleOf(const Rect& box, Point point)
    {
        const QRectF area = Area(box);
        const QPointF ray = QPointF(point.x, point.y) - area.center();
        const double angle = qRadiansToDegrees(std::atan2(-ray.y() * area.width(), ray.x() * area.height()));
        return angle < 0 ? angle + 360 : angle;
    }
};

QPainterPath ArcPath(const QRectF& box, double start, double length)
{
    QPainterPath path;
    path.arcMoveTo(box, start);
    path.arcTo(box, start, length);
    return path;
}

}

void DalShapes::LineTo(Point point)
{
    Polyline(std::array{position, point});
    position = point;
}

void DalShapes::Polyline(std::span<const Point> points)
{
    if (points.size() < 2) return;
    QPainterPath path = PathThrough(points, state.pen);
    if (state.pen.width <= 1 && path.elementCount() > 1) {
        // Both ends go back by half a pixel: the first pixel is covered whole, the last not at all.
        const auto halfStep = [&](int from) {
            const QPointF step = QPointF(path.elementAt(from + 1)) - QPointF(path.elementAt(from));
            return step / (2 * std::max(std::abs(step.x()), std::abs(step.y())));
        };
        const int last = path.elementCount() - 1;
        const QPointF first = QPointF(path.elementAt(0)) - halfStep(0);
        const QPointF end = QPointF(path.elementAt(last)) - halfStep(last - 1);
        path.setElementPositionAt(0, first.x(), first.y());
        path.setElementPositionAt(last, end.x(), end.y());
    }
    Stroke(path);
}

void DalShapes::Arc(const Rect& box, Point start, Point end)
{
    const Sweep sweep(box, start, end);
    Stroke(ArcPath(Outline(box, state.pen), sweep.start, sweep.length));
}

void DalShapes::RoundRect(const Rect& rect, int cornerWidth, int cornerHeight)
{
    Paint(RoundRectPath(Outline(rect, state.pen), cornerWidth, cornerHeight));
}

void DalShapes::Ellipse(const Rect& box) { Paint(EllipsePath(Outline(box, state.pen))); }

void DalShapes::Polygon(std::span<const Point> points)
{
    if (points.size() < 2) return;
    QPainterPath shape = PathThrough(points, state.pen);
    shape.closeSubpath();
    shape.setFillRule(Qt::WindingFill);
    Paint(shape);
}

void DalShapes::Pie(const Rect& box, Point start, Point end)
{
    const Sweep sweep(box, start, end);
    const QRectF outline = Outline(box, state.pen);
    QPainterPath shape = ArcPath(outline, sweep.start, sweep.length);
    if (sweep.length < 360) shape.lineTo(outline.center());
    shape.closeSubpath();
    Paint(shape);
}

void DalShapes::PieEdge(const Rect& box, Point start, Point end, int depth)
{
    const Sweep sweep(box, start, end);
    const QRectF rim = Outline(box, state.pen);
    for (const double front : {180.0, 540.0}) { // a large slice may leave the front half and come back to it
        const double from = std::max(sweep.start, front), to = std::min(sweep.start + sweep.length, front + 180);
        if (from >= to) continue;
        QPainterPath shape = ArcPath(rim, from, to - from);
        shape.arcTo(rim.translated(0, -double(depth)), to, from - to);
        shape.closeSubpath();
        Paint(shape);
    }
}

void DalShapes::FillRect(const Rect& rect, const DalBrush& brush) { Fill(RoundRectPath(Area(rect), 0, 0), brush); }

void DalShapes::FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient& gradient)
{
    FillWithGradient(RoundRectPath(Area(rect), cornerWidth, cornerHeight), rect, gradient);
}

void DalShapes::FillEllipseGradient(const Rect& box, const DalGradient& gradient)
{
    FillWithGradient(EllipsePath(Area(box)), box, gradient);
}

void DalShapes::Paint(const QPainterPath& shape)
{
    Fill(shape, state.brush);
    Stroke(shape);
}

}
