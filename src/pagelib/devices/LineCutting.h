#pragma once
#include <QPainterPath>

/// Lines in pieces, for a device that has no clip, no dashes and no hatches.
namespace tyx {

using Lines = QList<QPolygonF>;

Lines PartsWithin(const QPolygonF& line, const QRectF& area);

/// `pattern` has the lengths of dashes and gaps in turns. A line that would get too many stays whole.
Lines Dashed(const QPolygonF& line, const QList<qreal>& pattern);

/// The lines that cross a shape, `spacing` apart, at an angle in degrees clockwise from level; one runs through `origin`.
Lines HatchLines(const QPainterPath& shape, double angle, double spacing, QPointF origin);

}
