#include "pagelib/charts/ChartLine.h"

namespace tyx {

// ---- Points

void ChartPoint::DrawData(const ChartPlot& plot)
{
    for (int row = 0; row < data.GetRowCount(); ++row) DrawMarkers(plot, row, data.rows[row].pointType);
}

void ChartPoint::DrawMarkers(const ChartPlot& plot, int row, int marker)
{
    const int markerSize = MulDiv(3, std::min(plot.GetLength(), plot.GetHeight()), 4);
    for (int column = 0; column < std::ssize(data.rows[row].values); ++column)
        if (const auto value = data.GetValue(row, column); value && range.Contains(*value)) {
            const Point centre = plot.At(plot.AlongOf(column), range.ValueToPixel(plot.GetHeight(), *value));
            DrawPointMarker(centre, data.rows[row].color, marker, markerSize);
        }
}

void ChartPoint::DrawLegendKey(Point corner, int keySize, const ChartRow& row)
{
    DrawPointMarker({corner.x + keySize / 2, corner.y + keySize / 2}, row.color, row.pointType, 15 * keySize);
}

void ChartPoint::DrawPointMarker(Point centre, Color color, int marker, int markerSize)
{
    const int penWidth = markerSize / 400 + 1, lastPoint = penWidth == 1; // which a thin line leaves out
    const auto [x, y] = centre;
    const Rect box = Rect{x, y, x, y}.Grown(markerSize / 100 + 1), whole = box.Adjusted(0, 0, lastPoint, lastPoint);
    canvas.SetPen({PenStyle::Solid, penWidth, color});
    canvas.SetBrush(DalBrush::Solid(color));
    switch (marker) {
    case Square: return canvas.Rectangle(whole);
    case Triangle: return canvas.Polygon({{x, box.top}, box.BottomRight(), {box.left, box.bottom}});
    case Circle: return canvas.Ellipse(box);
    case PlusSign:
        canvas.Line({x, whole.top}, {x, whole.bottom});
        return canvas.Line({whole.left, y}, {whole.right, y});
    case Cross:
        canvas.Line(whole.TopLeft(), whole.BottomRight());
        return canvas.Line({box.left, box.bottom}, {whole.right, box.top - lastPoint});
    case Dot: return canvas.Dot(centre, color);
    }
}

// ---- Lines

static bool IsDrawn(int lineStyle) { return lineStyle >= 0 && lineStyle < int(PenStyle::Null); }

// The lengths of dashes and gaps in turn, along the longer side of each segment.
static std::vector<int> DashesOf(PenStyle style, int width)
{
    const int dash = width + 20, gap = width / 2 + width + 9, afterDash = 2 * width - width / 2 + 10;
    switch (style) {
    case PenStyle::Dash: return {dash, gap};
    case PenStyle::Dot: return {1, gap};
    case PenStyle::DashDot: return {dash, afterDash, 1, gap};
    default: return {dash, afterDash, 1, gap + 1, 1, gap};
    }
}

void ChartLine::DrawData(const ChartPlot& plot)
{
    for (int row = 0; row < data.GetRowCount(); ++row) {
        const ChartRow& series = data.rows[row];
        if (series.lineStyle < 0) continue;
        std::vector<Point> points;
        for (int column = 0; column < std::ssize(series.values); ++column)
            if (const auto value = data.GetValue(row, column))
                points.push_back(plot.At(plot.AlongOf(column), range.ValueToPixel(plot.GetHeight(), *value)));
        DrawStyledPolyline(std::move(points), series, Truncated(plot.GetLineWidth() * look.lineSize));
        if (look.signsShown) DrawMarkers(plot, row, Cross);
    }
}

void ChartLine::DrawStyledPolyline(std::vector<Point> points, const ChartRow& row, int width)
{
    if (!IsDrawn(row.lineStyle)) return;
    const auto style = PenStyle(row.lineStyle);
    const bool isOnePiece = width <= 1 || style == PenStyle::Solid;
    canvas.SetPen({isOnePiece ? style : PenStyle::Solid, width, row.color});
    if (isOnePiece) return canvas.Polyline(std::move(points));

    const std::vector<int> dashes = DashesOf(style, width);
    std::size_t dash = 0;
    int left = dashes[0]; // of the dash or gap; it goes on round a corner
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Point from = points[i - 1];
        const int dx = points[i].x - from.x, dy = points[i].y - from.y, length = std::max(std::abs(dx), std::abs(dy));
        const auto at = [&](int step) {
            return Point{from.x + MulDiv(dx, step, length), from.y + MulDiv(dy, step, length)};
        };
        for (int done = 0; done < length;) {
            const int piece = std::min(left, length - done);
            if (dash % 2 == 0) canvas.Line(at(done), at(done + piece));
            done += piece;
            if ((left -= piece) == 0) left = dashes[dash = (dash + 1) % dashes.size()];
        }
    }
}

void ChartLine::DrawLegendKey(Point corner, int keySize, const ChartRow& row)
{
    if (!IsDrawn(row.lineStyle)) return;
    using Bars = std::vector<std::pair<int, int>>;
    const auto ninths = [&](int from) { return std::pair(MulDiv(from, keySize, 9), MulDiv(from + 1, keySize, 9)); };
    const int edge = keySize / 8;
    const std::pair dash(edge, MulDiv(4, keySize, 9));
    const Bars samples[] = {{{edge, keySize - edge}},
        {dash, {keySize - dash.second, keySize - edge}},
        {ninths(1), ninths(3), ninths(5), ninths(7)},
        {dash, ninths(5)},
        {dash, ninths(5), ninths(7)}};
    canvas.SetPen({PenStyle::Solid, 1, row.color});
    canvas.SetBrush(DalBrush::Solid(row.color));
    for (const auto& [from, to] : samples[row.lineStyle])
        canvas.Rectangle(Rect{from, keySize / 3, to, keySize - keySize / 3}.Moved(corner.x, corner.y));
}

}
