#include "pagelib/charts/ChartAxisTexts.h"

namespace tyx {

using enum ChartCanvas::Side;
using enum ChartProperties::LabelState;

static bool IsVertical(const ChartTextStyle& style) { return ChartFont(style, 0).IsVertical(); }
static int ShorterSide(const Rect& rect) { return std::min(rect.Width(), rect.Height()); }

ChartAxisTexts::ChartAxisTexts(const ChartScene& scene, const Axes& axes, const Rect& room, Point margin)
    : ChartScene(scene),
      axes(axes),
      isRotated(look.gridRotation == 900),
      leftLabels(isRotated ? xLabels : yLabels),
      lowerLabels(isRotated ? yLabels : xLabels),
      leftTitle(isRotated ? xTitle : yTitle),
      lowerTitle(isRotated ? yTitle : xTitle),
      area(room),
      plot(room)
{
    MeasureXLabelBand(room);
    MeasureYLabelBand(room);
    if (const int x = xLabels.font.GetHeight(), y = yLabels.font.GetHeight(); x && y) {
        xLabels.font = {look.xLabelStyle, std::min(x, y * 3 / 2)};
        yLabels.font = {look.yLabelStyle, std::min(y, x * 3 / 2)};
    }
    MeasureAxisTitles(room);
    ComputePlotArea(margin);
}

// ---- What they say

std::string ChartAxisTexts::GetXLabel(int column) const
{
    if (look.xLabelState == NumberLabels) return std::to_string(std::int64_t(look.xLabelStartValue) + column);
    return look.xLabelState == DataLabels && column < std::ssize(data.xLabels) ? data.xLabels[column] : "";
}

std::vector<std::pair<double, std::string>> ChartAxisTexts::GetYLabels(int extent) const
{
    std::vector<std::pair<double, std::string>> labels;
    const ValueScale& scale = axes.scale;
    for (const double value : ValueScale{scale.step * look.yLabelStep}.ValuesIn(axes.range, extent)) {
        if (look.yLabelState == NumberLabels)
            labels.emplace_back(value, scale.Print(LimitedValue(value / axes.divisor)));
        if (look.yLabelState == DataLabels && labels.size() < data.yLabels.size())
            labels.emplace_back(value, data.yLabels[labels.size()]);
    }
    return labels;
}

// ---- How large they are

// A label that lies across its axis has a fixed room; one that lies along it shares the axis with the others.
void ChartAxisTexts::MeasureXLabelBand(const Rect& room)
{
    const ChartTextStyle& style = look.xLabelStyle;
    const bool isNumber = look.xLabelState == NumberLabels;
    const std::vector ends{GetXLabel(0), GetXLabel(data.GetColumnCount() - 1)};
    xLabels.widest = WidestOf(style, look.xLabelState == DataLabels ? data.xLabels : ends);

    const int unit = ShorterSide(room) / 50;
    const int share = (isRotated ? room.Height() : room.Width()) / (data.GetColumnCount() + 1);
    const bool isAcross = IsVertical(style) != isRotated;
    const int limit = isAcross ? 2 * ShorterSide(room) / 15 : isNumber ? MulDiv(8, share, 10) : share;
    const int height = FitFontHeight(style, 2 * unit, limit, look.xLabelSize * 1.5 * unit, xLabels.widest);
    xLabels.font = {style, isAcross ? std::min(height, MulDiv(95, share, 100)) : height};
}

void ChartAxisTexts::MeasureYLabelBand(const Rect& room)
{
    const ChartTextStyle& style = look.yLabelStyle;
    const int extent = isRotated ? room.Width() : room.Height(), unit = ShorterSide(room) / 50;
    std::vector<std::string> texts;
    for (auto& [value, text] : GetYLabels(extent)) texts.push_back(std::move(text));
    yLabels.widest = WidestOf(style, texts);
    if (yLabels.widest.empty()) return;

    const int share = MulDiv(isRotated ? 8 : 9, extent / int(texts.size()), 10);
    const int limit = IsVertical(style) == isRotated ? 2 * ShorterSide(room) / 15 : share;
    yLabels.font = {
        style, std::max(FitFontHeight(style, 2 * unit, limit, look.yLabelSize * 1.5 * unit, yLabels.widest), 1)};
}

void ChartAxisTexts::MeasureAxisTitles(const Rect& room)
{
    const int width = room.Width(), height = room.Height();
    const auto fit = [&](const ChartTextStyle& style, const std::string& text, bool isX) {
        const bool isBelow = isX != isRotated;
        if (IsVertical(style)) {
            const int limit = isBelow ? 3 * (ShorterSide(room) / 50) : height;
            return FitFontHeight(
                style, width / 25 + 1, limit, ((isX ? height : width) / 25 + 1) * look.axisTitleSize, text);
        }
        const double most = (MulDiv(11, isX ? width : height, 250) + 1) * look.axisTitleSize;
        return FitFontHeight(style, MulDiv(11, height, 250) + 1, isBelow ? width : width / 10, most, text);
    };
    int x = fit(look.xAxisTitleStyle, data.xAxisTitle, true), y = fit(look.yAxisTitleStyle, data.yAxisTitle, false);
    if (x && y) x = y = std::min(x, y);
    xTitle = {data.xAxisTitle, {look.xAxisTitleStyle, x}};
    yTitle = {data.yAxisTitle, {look.yAxisTitleStyle, y}};
}

void ChartAxisTexts::ComputePlotArea(Point margin)
{
    const Size left = leftLabels.GetBox(), lower = lowerLabels.GetBox();
    const int leftBand = MulDiv(6, leftTitle.GetBox().width, 5), lowerBand = MulDiv(6, lowerTitle.GetBox().height, 5);
    area.left += leftBand - margin.x;
    area.bottom -= lowerBand + (lowerBand ? margin.y / 6 : 0);

    const int besideLabels = leftLabels.font.IsVertical() ? MulDiv(17, left.width, 10) : MulDiv(6, left.width, 5);
    const int belowLabels = lowerLabels.font.IsVertical() ? MulDiv(6, lower.height, 5) : lower.height;
    plot.left = area.left + margin.x + std::max(besideLabels, left.width ? left.width + ShorterSide(area) / 100 : 0);
    plot.bottom = area.bottom - (lower.height ? margin.y / 2 + belowLabels : lowerBand ? 2 * margin.y / 3 : 0);

    // Labels that stand on the grid's outer lines reach beyond them by their half.
    if (isRotated || !axes.hasBars) {
        plot.right = area.right -= lower.width / 2;
        plot.left = std::max(plot.left, area.left + lower.width / 2);
    }
    if (!isRotated || !axes.hasBars) {
        plot.top = area.top += left.height / 2;
        plot.bottom = std::min(plot.bottom, area.bottom - left.height / 2);
    }
    if (!axes.hasBars && lower.height)
        overhang = std::max(left.height / 2 - LineWidthFor(plot.Width(), plot.Height()), 0);
    plot.bottom -= overhang;
}

// ---- Where they stand

void ChartAxisTexts::DrawLabel(
    const ChartFont& font, std::string_view text, Point onAxis, bool isAtLeft, const Spacing& spacing) const
{
    const auto [x, y] = onAxis;
    if (isAtLeft) return canvas.Text(font, text, {x - spacing.left, y}, End, Middle);
    const int below = spacing.below + font.GetMetrics().externalLeading + (font.IsVertical() ? spacing.upright : 0);
    canvas.Text(font, text, {x, y + below}, Middle, Begin);
}

// They were measured before it was known how short the axis is: where they would touch, they shrink.
void ChartAxisTexts::DrawXLabels(const ChartPlot& drawn, const Spacing& spacing) const
{
    const int interval = drawn.GetUsableLength() / drawn.intervals, height = xLabels.font.GetHeight();
    const int needed = isRotated ? xLabels.GetBox().height : xLabels.GetBox().width;
    const ChartFont font(look.xLabelStyle, needed > interval ? MulDiv(height, interval, needed) - 1 : height);
    for (int column = 0; font.font && column < data.GetColumnCount(); ++column) {
        const Point onAxis = drawn.At(drawn.AlongOf(column) + (axes.hasBars ? interval / 2 : 0), 0);
        DrawLabel(font, GetXLabel(column), onAxis, isRotated, spacing);
    }
}

// Where they would touch, only every second or third is drawn.
void ChartAxisTexts::DrawYLabels(const ChartPlot& drawn, const Spacing& spacing) const
{
    const auto labels = GetYLabels(drawn.GetHeight());
    const auto heightOf = [&](std::size_t i) { return axes.range.ValueToPixel(drawn.GetHeight(), labels[i].first); };
    const Size box = yLabels.GetBox();
    const int needed = yLabels.font.GetMetrics().externalLeading + (isRotated ? MulDiv(6, box.width, 5) : box.height);
    std::size_t stride = 1;
    while (stride < labels.size() && heightOf(stride) <= needed) ++stride;
    for (std::size_t i = 0; i < labels.size(); i += stride)
        DrawLabel(yLabels.font, labels[i].second, drawn.At(0, heightOf(i)), !isRotated, spacing);
}

void ChartAxisTexts::Draw(const ChartPlot& drawn, int distance) const
{
    const int unit = ShorterSide(drawn.rect) / 50;
    const Spacing spacing{unit / 2 + distance, distance + overhang + MulDiv(1, drawn.rect.Height(), 400), 2 * unit / 5};
    DrawXLabels(drawn, spacing);
    DrawYLabels(drawn, spacing);

    const TextMetrics metrics = lowerTitle.font.GetMetrics();
    const int top = area.bottom + metrics.height / 4 + metrics.externalLeading;
    canvas.Text(lowerTitle.font, lowerTitle.widest, {area.Centre().x, top}, Middle, Begin);
    canvas.Text(leftTitle.font, leftTitle.widest, {area.left, area.Centre().y}, End, Middle);
}

}
