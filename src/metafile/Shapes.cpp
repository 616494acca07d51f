#include "metafile/Shapes.h"
#include <QtMath>

namespace metafile {

QPainterPath Lines(const QPolygonF& points)
{
    QPainterPath path;
    path.addPolygon(points);
    return path;
}

QPainterPath Curves(const QPolygonF& points)
{
    if (points.isEmpty()) return {};
    QPainterPath path(points[0]);
    for (qsizetype i = 1; i + 2 < points.size(); i += 3) path.cubicTo(points[i], points[i + 1], points[i + 2]);
    return path;
}

QPainterPath Polygon(const QPolygonF& points)
{
    QPainterPath path = Lines(points);
    path.closeSubpath();
    return path;
}

QPainterPath Rectangle(const QRectF& box, QSizeF cornerEllipse)
{
    QPainterPath path;
    path.addRoundedRect(box.normalized(), std::abs(cornerEllipse.width()) / 2, std::abs(cornerEllipse.height()) / 2);
    return path;
}

QPainterPath Ellipse(const QRectF& box)
{
    QPainterPath path;
    path.addEllipse(box.normalized());
    return path;
}

QPainterPath Outline(const Arc& arc, Arc::Kind kind, bool clockwise)
{
    const QRectF box = arc.box.normalized();
    if (box.isEmpty()) return {};
    const auto angleOf = [&](QPointF point) {
        const QPointF ray = point - box.center();
        return qRadiansToDegrees(std::atan2(-ray.y() / box.height(), ray.x() / box.width()));
    };
    const double start = angleOf(arc.from), direction = clockwise ? -1 : 1;
    const double sweep = std::fmod(direction * (angleOf(arc.to) - start) + 720, 360);

    QPainterPath path;
    path.arcMoveTo(box, start);
    path.arcTo(box, start, direction * (sweep > 0 ? sweep : 360));
    if (kind == Arc::Pie) path.lineTo(box.center());
    if (kind != Arc::Open) path.closeSubpath();
    return path;
}

}
