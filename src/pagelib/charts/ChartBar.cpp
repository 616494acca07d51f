#include "pagelib/charts/ChartBar.h"
#include <cmath>

namespace tyx {

// ---- One bar

ChartBarBase::ChartBarBase(const ChartScene& scene, bool is3D, Stacking stacking)
    : ChartGrid(
          scene, {is3D ? std::array{GridLines, Data, Axes} : std::array{Axes, GridLines, Data}, true, is3D}, stacking)
{}

Point ChartBarBase::GetDepth(const ChartPlot& plot) const
{
    if (!kind.is3D) return {};
    const auto radians = [](int tenths) { return Plus(tenths, 5) / 10 * 3.141592 / 180; };
    const auto share = [&](double factor) { return MulDiv(GetDepthBase(plot), Truncated(factor * 1024), 3072); };
    const int run = share(std::cos(radians(look.angleZ))), rise = share(std::sin(radians(look.angleY)));
    return canvas.isTurned ? Point{rise, -run} : Point{run, -rise}; // the angles are those of the page
}

void ChartBarBase::DrawBar(const ChartPlot& plot, const Place& place, const ChartRow& row)
{
    const auto [from, to, low, high] = place;
    const Rect front = plot.Between(from, to, low, high);
    SetElementTools(row);
    if (!kind.is3D) return canvas.Rectangle(front);
    canvas.Rectangle(front.Adjusted(0, 0, 1, 1));

    // Its back is smaller than its front, as the back wall is.
    const Point depth = GetDepth(plot);
    const int gap = DepthGap(depth);
    const auto behind = [&](int along, int height) {
        const Point point = plot.At(along, height + gap - MulDiv(2 * height, gap, plot.GetHeight()));
        return Point{point.x + depth.x, point.y + depth.y};
    };
    const Point corner = plot.At(to, high), farCorner = behind(to - gap, high);
    const std::vector end{plot.At(from, high), corner, farCorner, behind(from + gap, high)};
    const std::vector flank{plot.At(to, low), corner, farCorner, behind(to - gap, low)};
    canvas.Polygon(plot.isRotated ? flank : end);
    SetElementTools(row, true); // the face at the right lies in the shade
    canvas.Polygon(plot.isRotated ? end : flank);
}

// ---- Side by side

ChartBar::Widths ChartBar::GetWidths(const ChartPlot& plot) const
{
    const int rows = data.GetRowCount(), interval = plot.GetUsableLength() / plot.intervals;
    const int unit = interval / (2 * rows + 1), usualGap = kind.is3D ? unit : 4 * unit / 5;
    int bar = unit + Truncated(usualGap * (1 - look.spaceCorrector));
    if (bar <= 0) return {1, 0};
    const int gap = Truncated(usualGap * look.spaceCorrector);
    if (kind.is3D) return {bar, gap};
    bar += MulDiv(rows + 1, bar / 5, rows);
    return {bar, std::max(gap, 1)};
}

void ChartBar::DrawData(const ChartPlot& plot)
{
    const auto [bar, gap] = GetWidths(plot);
    const int rows = data.GetRowCount(), length = plot.GetUsableLength(), lineWidth = plot.GetLineWidth();
    const int indent = (lineWidth + 1) / 2 + gap + (length / plot.intervals - (rows + 1) * gap - rows * bar) / 2;
    const int base = range.HeldToPixel(plot.GetHeight(), 0);
    for (int column = 0; column < data.GetColumnCount(); ++column)
        for (int place = 0; place < rows; ++place) {
            const int row = kind.is3D && plot.isRotated ? rows - 1 - place : place;
            const auto value = data.GetValue(row, column);
            if (!value || !range.Contains(*value)) continue;
            const int from = MulDiv(column, length, plot.intervals) + indent + place * (bar + gap);
            int end = range.ValueToPixel(plot.GetHeight(), *value);
            if (end == base) end += lineWidth; // a zero shows too
            DrawBar(plot, {from, from + bar, std::min(base, end), std::max(base, end)}, data.rows[row]);
        }
}

// ---- Stacked

int ChartStackedBar::GetUsualGap(const ChartPlot& plot) const
{
    return MulDiv(kind.is3D ? 15 : 10, plot.GetUsableLength(), Saturated(plot.intervals * std::int64_t(100)));
}

int ChartStackedBar::GetDepthBase(const ChartPlot& plot) const
{
    return plot.GetUsableLength() / plot.intervals + Truncated((1 - look.spaceCorrector) * GetUsualGap(plot));
}

void ChartStackedBar::DrawData(const ChartPlot& plot)
{
    const int length = plot.GetUsableLength(), interval = length / plot.intervals;
    const int gap = interval > 2 && interval < 10 ? 1 : Truncated(GetUsualGap(plot) * look.spaceCorrector);
    const auto edge = [&](int column) {
        return MulDiv(column, length, plot.intervals) + (plot.GetLineWidth() + 1) / 2;
    };
    for (int column = 0; column < data.GetColumnCount(); ++column) {
        std::vector<double> tops = StackTops(data, column, stacking);
        if (stacking == Stacking::Percentage) tops[0] = 100; // also without any value
        double below = 0;
        for (int row = data.GetRowCount() - 1; row >= 0; below = tops[row--]) {
            const int low = range.HeldToPixel(plot.GetHeight(), below),
                      high = range.HeldToPixel(plot.GetHeight(), tops[row]);
            if (high > low) DrawBar(plot, {edge(column) + gap, edge(column + 1) - gap, low, high}, data.rows[row]);
        }
    }
}

}
