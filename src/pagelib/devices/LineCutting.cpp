#include "pagelib/devices/LineCutting.h"
#include <cmath>
#include <QLineF>
#include <QTransform>

namespace tyx {

namespace {

/// From where to where a stretch lies in an area, as shares of its length; the first is the greater when nowhere.
std::pair<double, double> SharesWithin(const QLineF& stretch, const QRectF& area)
{
    double from = 0, to = 1;
    const auto limit = [&](double start, double step, double low, double high) {
        if (step == 0) {
            if (start < low || start > high) to = -1;
            return;
        }
        const double a = (low - start) / step, b = (high - start) / step;
        from = std::max(from, std::min(a, b));
        to = std::min(to, std::max(a, b));
    };
    limit(stretch.x1(), stretch.dx(), area.left(), area.right());
    limit(stretch.y1(), stretch.dy(), area.top(), area.bottom());
    return {from, to};
}

double LengthOf(const QPolygonF& line)
{
    double length = 0;
    for (qsizetype k = 1; k < line.size(); ++k) length += QLineF(line[k - 1], line[k]).length();
    return length;
}

/// Where outlines cross a level line, from the left, and whether downwards (1) or upwards (-1).
std::vector<std::pair<double, int>> Crossings(const Lines& outlines, double y)
{
    std::vector<std::pair<double, int>> crossings;
    for (const QPolygonF& outline : outlines)
        for (qsizetype k = 0; k < outline.size(); ++k) {
            const QLineF edge(outline[k], outline[(k + 1) % outline.size()]);
            if ((edge.y1() <= y) != (edge.y2() <= y))
                crossings.emplace_back(edge.pointAt((y - edge.y1()) / edge.dy()).x(), edge.dy() > 0 ? 1 : -1);
        }
    std::ranges::sort(crossings);
    return crossings;
}

}

Lines PartsWithin(const QPolygonF& line, const QRectF& area)
{
    Lines parts;
    bool goesOn = false;
    for (qsizetype k = 1; k < line.size(); ++k) {
        const QLineF stretch(line[k - 1], line[k]);
        const auto [from, to] = SharesWithin(stretch, area);
        if (from <= to) {
            if (!goesOn) parts << QPolygonF(QList{stretch.pointAt(from)});
            parts.last() << stretch.pointAt(to);
        }
        goesOn = from <= to && to == 1;
    }
    return parts;
}

Lines Dashed(const QPolygonF& line, const QList<qreal>& pattern)
{
    constexpr double mostDashes = 20000;
    if (pattern.isEmpty() || LengthOf(line) > mostDashes * pattern[1]) return {line};
    Lines dashes{QPolygonF(QList{line.first()})};
    qsizetype step = 0;
    double next = pattern[0]; // from the start of the present stretch to the end of the dash or gap
    for (qsizetype k = 1; k < line.size(); ++k) {
        const QLineF stretch(line[k - 1], line[k]);
        for (; next < stretch.length(); next += pattern[++step % pattern.size()]) {
            if (step % 2) dashes << QPolygonF();
            dashes.last() << stretch.pointAt(next / stretch.length());
        }
        next -= stretch.length();
        if (step % 2 == 0) dashes.last() << line[k];
    }
    return dashes;
}

Lines HatchLines(const QPainterPath& shape, double angle, double spacing, QPointF origin)
{
    const QTransform back = QTransform::fromTranslate(origin.x(), origin.y()).rotate(angle);
    const QPainterPath level = back.inverted().map(shape);
    const Lines outlines = level.toSubpathPolygons();
    const QRectF bounds = level.controlPointRect();
    Lines lines;
    for (double y = std::ceil(bounds.top() / spacing) * spacing; y < bounds.bottom(); y += spacing) {
        int winding = 0;
        for (const auto& [x, direction] : Crossings(outlines, y)) {
            if (winding == 0) lines << QPolygonF();
            const bool wasOutside = winding == 0;
            winding += direction;
            if (wasOutside || winding == 0) lines.last() << back.map(QPointF(x, y));
        }
    }
    return lines;
}

}
