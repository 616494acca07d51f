#pragma once
#include <QPainterPath>

/// The outlines that records describe, in their own coordinates.
namespace metafile {

QPainterPath Lines(const QPolygonF& points);
QPainterPath Curves(const QPolygonF& points); // a start, then three points for each Bézier curve
QPainterPath Polygon(const QPolygonF& points);
QPainterPath Rectangle(const QRectF& box, QSizeF cornerEllipse = {0, 0});
QPainterPath Ellipse(const QRectF& box);

/// A part of the ellipse in the box, between the rays from its centre through two points.
struct Arc {
    enum Kind { Open, Chord, Pie };
    QRectF box;
    QPointF from, to;
};
QPainterPath Outline(const Arc& arc, Arc::Kind kind, bool clockwise);

}
