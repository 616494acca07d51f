#include "pagelib/charts/ChartPie.h"
#include <cmath>

namespace tyx {

using enum ChartProperties::PieLabels;

static constexpr double fullTurn = 102942 / 16384.0;

static int LabelRadius(int radius) { return MulDiv(21, radius, 20); }

ChartPie::ChartPie(const ChartScene& scene, double ratio)
    : ChartBase(scene), ratio(ratio), percentages(ComputePiePercentages(data, look.pieColumn))
{}

// ---- Texts

std::vector<std::string> ChartPie::BuildLegendTexts() const
{
    std::vector<std::string> texts = data.legends;
    for (std::size_t row = 0; look.pieLegendWithPercent && row < texts.size(); ++row)
        texts[row] += " (" + PrintPercentage(percentages[row]) + ")";
    return texts;
}

std::vector<std::string> ChartPie::GetLabels() const
{
    if (look.pieLabelType == PieLegends) return BuildLegendTexts();
    if (look.pieLabelType == PieXLabels) return data.xLabels;
    std::vector<std::string> labels;
    if (look.pieLabelType == PiePercentages)
        for (const int tenths : percentages) labels.push_back(PrintPercentage(tenths));
    return labels;
}

// Names shrink until they fit beside the pie; for percentages the pie does.
void ChartPie::FitLabels(const Rect& room, const std::vector<std::string>& labels)
{
    const ChartTextStyle style{look.legendStyle.font, look.pieTextColor};
    const std::string widest = WidestOf(style, labels);
    if (widest.empty()) return;
    const auto roomBeside = [&] { return room.Width() / 2 - LabelRadius(radius); };
    if (look.pieLabelType == PiePercentages) {
        radius = MulDiv(10, radius, 11);
        labelFont = {style, radius / 13 + 1};
        radius -= std::max(labelFont.GetWidth("100.0 %") - roomBeside(), 0);
    } else {
        const int height = radius / 13 + 1;
        radius = MulDiv(4, radius, 5);
        labelFont = {style, FitFontHeight(style, height, roomBeside(), height, widest)};
    }
}

void ChartPie::DrawPieLabel(const std::string& text, double share)
{
    const int right = Truncated(std::sin(-share * fullTurn) * LabelRadius(radius));
    const int up = Truncated(std::cos(share * fullTurn) * LabelRadius(radius) * ratio);
    const Point from = share >= 0.25 && share <= 0.75 ? lowerCentre : centre;
    const auto side = [](int outwards) {
        return outwards > 0 ? ChartCanvas::Begin : outwards < 0 ? ChartCanvas::End : ChartCanvas::Middle;
    };
    canvas.Text(labelFont, text, {from.x + right, from.y - up}, side(right), side(-up));
}

// ---- Slices

Rect ChartPie::FaceAt(Point middle) const
{
    const int shortRadius = Truncated(radius * ratio);
    return Rect{-radius, -shortRadius, radius, shortRadius}.Moved(middle.x, middle.y);
}

Point ChartPie::RimAt(double share) const
{
    return {centre.x + Truncated(std::sin(-share * fullTurn) * radius),
        centre.y - Truncated(std::cos(share * fullTurn) * radius * ratio)};
}

void ChartPie::DrawPlot(const Rect& room)
{
    radius = std::min(room.Width(), room.Height()) / 2;
    const int depth = Truncated((1 - ratio) * 0.5 * radius), lineWidth = LineWidthFor(room.Width(), room.Height());
    centre = lowerCentre = room.Centre();
    centre.y -= depth / 2;
    lowerCentre.y += depth / 2;
    const std::vector<std::string> labels = GetLabels();
    FitLabels(room, labels);

    const std::vector<double> tops = StackTops(data, look.pieColumn, Stacking::Percentage);
    if (tops[0] == 0 || radius <= 0) return;
    double below = 0;
    for (int row = data.GetRowCount() - 1; row >= 0; below = tops[row--]) {
        if (!data.GetValue(row, look.pieColumn)) continue;
        if (row < std::ssize(labels)) DrawPieLabel(labels[row], (below + tops[row]) / 200);
        DrawSlice(data.rows[row], below / 100, tops[row] / 100, lineWidth);
    }
    if (look.elementBorder) OutlineWall(lineWidth);
}

void ChartPie::DrawSlice(const ChartRow& row, double from, double to, int lineWidth)
{
    // Rounding may put two near points on one ray, or in the wrong order: a sliver would become the whole pie.
    const Point start = RimAt(from);
    Point end = RimAt(to);
    const std::int64_t turn =
        std::int64_t(start.y - centre.y) * (end.x - centre.x) - std::int64_t(start.x - centre.x) * (end.y - centre.y);
    if (to - from < 0.1 && turn <= 0) return;
    if (to - from > 0.9 && turn >= 0) end = start;

    if (const int depth = lowerCentre.y - centre.y; depth > 0) {
        SetElementTools(row, true, lineWidth);
        canvas.PieWall(FaceAt(centre), start, end, depth);
    }
    SetElementTools(row, false, lineWidth);
    canvas.Pie(FaceAt(centre), start, end);
}

void ChartPie::OutlineWall(int lineWidth)
{
    const Rect lower = FaceAt(lowerCentre);
    canvas.SetPen({PenStyle::Solid, lineWidth, black});
    canvas.Arc(lower, {lower.left, lowerCentre.y}, {lower.right, lowerCentre.y});
    for (const int x : {lower.left, lower.right - 1}) canvas.Line({x, centre.y}, {x, lowerCentre.y});
}

}
