#include "pagelib/charts/ChartGrid.h"
#include "pagelib/charts/ChartAxisTexts.h"

namespace tyx {

static bool Shows(int type, ChartProperties::Lines axis) { return type == ChartProperties::BothAxes || type == axis; }

ChartGrid::ChartGrid(const ChartScene& scene, const Kind& kind, Stacking stacking)
    : ChartBase(scene),
      kind(kind),
      stacking(stacking),
      range(RangeOf(data, stacking, look.autoScaling)),
      scale(look.yGridStep == ChartProperties::autoStep ? ComputeYStep(range) : ValueScale{look.yGridStep})
{}

void ChartGrid::DrawPlot(const Rect& room)
{
    const double divisor = stacking == Stacking::Percentage ? 1 : look.yLabelDivisor;
    const ChartAxisTexts texts(*this, {range, scale, divisor, kind.hasBars}, room, margin);
    footNoteLimit = texts.GetFootNoteLimit();
    ChartPlot plot{texts.GetPlot(), look.gridRotation == 900, std::max(data.GetColumnCount() - !kind.hasBars, 1)};
    const Point depth = GetDepth(plot);
    plot.rect = plot.rect.Adjusted(0, -depth.y, -depth.x, 0);
    if (plot.GetLength() <= 0 || plot.GetHeight() <= 0) return;

    if (!look.gridTransparent || look.gridBorderShown) DrawPlotBackground(plot);
    for (const Layer layer : kind.layers) {
        if (layer == Data) DrawData(plot);
        else if (layer == Axes) DrawAxes(plot);
        else DrawGridLines(plot);
    }
    texts.Draw(plot, kind.is3D ? shadowDepth : 0);
}

ChartPlot ChartGrid::GetBackWall(const ChartPlot& plot) const
{
    const Point depth = GetDepth(plot);
    return {plot.rect.Moved(depth.x, depth.y).Grown(-DepthGap(depth)), plot.isRotated, plot.intervals};
}

// The border takes the place of a line at the maximum.
std::vector<double> ChartGrid::GetGridValues(const ChartPlot& plot) const
{
    std::vector<double> values = scale.ValuesIn(range, plot.GetHeight());
    if (look.gridBorderShown) std::erase(values, range.maximum);
    return values;
}

void ChartGrid::DrawPlotBackground(const ChartPlot& plot)
{
    if (look.gridShadow) DrawShadow(plot.rect, GetDepth(plot));
    const Rect &front = plot.rect, back = GetBackWall(plot).rect;
    if (kind.is3D) {
        canvas.SetPen(DalPen::Null());
        canvas.SetBrush(DalBrush::Solid(ShadeColour(look.gridBackgroundColor)));
        canvas.Polygon({front.TopLeft(), // the left wall and the floor
            back.TopLeft(),
            {back.left, back.bottom},
            back.BottomRight(),
            front.BottomRight(),
            {front.left, front.bottom}});
    }
    canvas.SetPen(
        look.gridBorderShown ? ChartPen(look.gridBorderStyle, plot.GetLineWidth(), look.axisColor) : DalPen::Null());
    canvas.SetBrush(
        look.gridTransparent && !kind.is3D ? DalBrush::Hollow() : DalBrush::Solid(look.gridBackgroundColor));
    canvas.Rectangle(back.Adjusted(0, 0, 1, 1));
}

// In 3D a line runs from the front over the floor or the side wall, and on along the back wall.
void ChartGrid::DrawGridLines(const ChartPlot& plot)
{
    const ChartPlot wall = GetBackWall(plot);
    const bool startsOnAxis = kind.is3D || look.gridStart == 0 || look.gridStart == 1;
    const auto line = [&](Point front, Point from, Point to) {
        if (kind.is3D) canvas.Line(front, from);
        canvas.Line(from, to);
    };
    canvas.SetPen(ChartPen(look.gridPenStyle, 1, look.gridColor));

    if (Shows(look.gridType, ChartProperties::XAxis) && plot.HasRoomForCategories()) {
        const int first = !kind.is3D && (look.gridBorderShown || !startsOnAxis);
        for (int i = first; i <= plot.intervals - bool(look.gridBorderShown); ++i)
            line(plot.At(plot.AlongOf(i), 0), wall.At(wall.AlongOf(i), 0), wall.At(wall.AlongOf(i), wall.GetHeight()));
    }
    if (!Shows(look.gridType, ChartProperties::YAxis)) return;
    std::vector<double> values = GetGridValues(plot);
    if (startsOnAxis && range.Contains(0)) values.push_back(0);
    for (const double value : values) {
        const int height = range.ValueToPixel(wall.GetHeight(), value);
        line(plot.At(0, range.ValueToPixel(plot.GetHeight(), value)),
            wall.At(0, height),
            wall.At(wall.GetLength(), height));
    }
}

void ChartGrid::DrawAxes(const ChartPlot& plot)
{
    const int tick = 2 * plot.GetLineWidth();
    const auto heightOf = [&](double value) { return range.ValueToPixel(plot.GetHeight(), value); };
    canvas.SetPen(ChartPen(look.axisPenStyle, plot.GetLineWidth(), look.axisColor));

    if (Shows(look.axisType, ChartProperties::XAxis)) {
        const Point end = plot.At(plot.GetLength(), heightOf(0));
        const ChartPlot wall = GetBackWall(plot);
        if (range.Contains(0)) canvas.Line(plot.At(0, heightOf(0)), end);
        if (range.Contains(0) && kind.is3D)
            canvas.Line(end, wall.At(wall.GetLength(), range.ValueToPixel(wall.GetHeight(), 0)));
        for (int i = 0; !kind.hasBars && plot.HasRoomForCategories() && i <= plot.intervals; ++i)
            canvas.Line(plot.At(plot.AlongOf(i), 0), plot.At(plot.AlongOf(i), -tick));
    }
    if (!Shows(look.axisType, ChartProperties::YAxis)) return;
    canvas.Line(plot.At(0, 0), plot.At(0, plot.GetHeight()));
    std::vector<double> values = scale.ValuesIn(range, plot.GetHeight());
    if (range.Contains(0)) values.push_back(0);
    for (const double value : values) canvas.Line(plot.At(0, heightOf(value)), plot.At(-tick, heightOf(value)));
}

}
