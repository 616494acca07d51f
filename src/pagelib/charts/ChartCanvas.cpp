#include "pagelib/charts/ChartCanvas.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <cmath>
#include <numbers>

namespace tyx {

// ---- Fonts

ChartFont::ChartFont(const ChartTextStyle& style, int height) : color(style.color), quarters(style.angle / 900 & 3)
{
    if (height <= 0) return;
    LogFont request = style.font;
    request.height = height;
    font = DalFontManager::Instance().GetFont(request);
}

int ChartFont::GetWidth(std::string_view text) const
{
    constexpr int widest = 1 << 24; // so that the layout's sums stay within 32 bits
    return font ? std::min(font->GetTextExtent(text), widest) : 0;
}

Size ChartFont::GetBox(std::string_view text) const
{
    const int width = GetWidth(text), height = text.empty() ? 0 : GetMetrics().height;
    return IsVertical() ? Size{height, width} : Size{width, height};
}

int FitFontHeight(const ChartTextStyle& style, int start, int limit, double most, std::string_view text)
{
    const auto widthAt = [&](int height) { return ChartFont(style, height).GetWidth(text); };
    const int cap = Truncated(most), enough = MulDiv(95, limit, 100);
    if (start <= 0 || cap <= 0 || limit <= 0 || text.empty()) return 0;
    if (widthAt(cap) < enough) return cap;

    int low = 0, high = 4 * start;
    while (widthAt(high) < limit) high += std::max(start, cap / 8);
    for (int height = high / 2;; height = (low + high) / 2) {
        const int width = widthAt(height);
        if (width > limit) high = height;
        else if (width < enough) low = height;
        else return std::min(height, cap);
        if (low + 1 >= high) return std::min(low, cap);
    }
}

std::string WidestOf(const ChartTextStyle& style, const std::vector<std::string>& texts)
{
    const ChartFont font(style, 100);
    const auto widest = std::ranges::max_element(texts, {}, [&](const auto& text) { return font.GetWidth(text); });
    return widest == texts.end() ? std::string() : *widest;
}

// ---- Pens and brushes

DalPen ChartPen(int style, int width, Color color)
{
    return {style >= 0 && style <= int(PenStyle::Null) ? PenStyle(style) : PenStyle::Solid, width, color};
}

Color ShadeColour(Color color)
{
    const auto shade = [](int part) { return part > 75 ? part - 75 : part / 2; };
    return Rgb(shade(RedOf(color)), shade(GreenOf(color)), shade(BlueOf(color)));
}

// ---- The canvas

ChartCanvas::ChartCanvas(Dal& device, const Rect& area, bool isTurned)
    : isTurned(isTurned), device(device), area(area), savedState(device.SaveDC())
{
    device.SetTextAlign({});
}

Size ChartCanvas::GetSize() const
{
    return isTurned ? Size{area.Height(), area.Width()} : Size{area.Width(), area.Height()};
}

Point ChartCanvas::ToDevice(Point point) const
{
    if (isTurned) return {Minus(area.right, point.y), Plus(area.top, point.x)};
    return {Plus(area.left, point.x), Plus(area.top, point.y)};
}

Rect ChartCanvas::ToDevice(const Rect& rect) const
{
    const Point from = ToDevice(rect.TopLeft()), to = ToDevice(rect.BottomRight());
    return Rect{from.x, from.y, to.x, to.y}.Normalized();
}

void ChartCanvas::SetBrush(const ChartRow& row, bool isShaded)
{
    const auto& [style, color, hatch] = row.brush;
    const Color ground = isShaded ? ShadeColour(row.color) : row.color;
    if (style == ChartBrush::Hollow) return SetBrush(DalBrush::Hollow());
    if (style != ChartBrush::Hatched) return SetBrush(DalBrush::Solid(isShaded ? ground : color));
    if (hatch < 0 || hatch > int(HatchStyle::DiagonalCross)) return SetBrush(DalBrush::Solid(ground));
    device.SetBkMode(BkMode::Opaque);
    device.SetBkColor(ground);
    SetBrush(DalBrush::Hatched(HatchStyle(hatch), color, area.TopLeft()));
}

void ChartCanvas::Line(Point from, Point to) { device.Polyline(std::array{ToDevice(from), ToDevice(to)}); }

void ChartCanvas::Polyline(std::vector<Point> points)
{
    for (Point& point : points) point = ToDevice(point);
    device.Polyline(points);
}

void ChartCanvas::Polygon(std::vector<Point> points)
{
    for (Point& point : points) point = ToDevice(point);
    device.Polygon(points);
}

void ChartCanvas::PieWall(const Rect& box, Point start, Point end, int depth)
{
    if (!isTurned) return device.PieEdge(ToDevice(box), ToDevice(start), ToDevice(end), -depth);

    // Devices only know walls that hang down.
    using std::numbers::pi;
    const Point centre = box.Centre();
    const auto angleOf = [&](Point point) { // from the left end of the front half
        return pi + std::atan2(double(centre.y - point.y) * box.Width(), double(point.x - centre.x) * box.Height());
    };
    const double first = angleOf(start), last = angleOf(end) + (angleOf(end) > first ? 0 : 2 * pi);
    for (const double front : {0.0, 2 * pi}) {
        constexpr int pieces = 90;
        const double from = std::max(first, front), to = std::min(last, front + pi);
        if (from >= to) continue;
        std::vector<Point> wall(2 * pieces + 2);
        for (int i = 0; i <= pieces; ++i) {
            const double angle = from + (to - from) * i / pieces;
            wall[i] = {
                centre.x - int(std::cos(angle) * box.Width() / 2), centre.y + int(std::sin(angle) * box.Height() / 2)};
            wall[2 * pieces + 1 - i] = {wall[i].x, wall[i].y + depth};
        }
        Polygon(std::move(wall));
    }
}

void ChartCanvas::FillBackground(const ChartProperties& look)
{
    if (look.backgroundMode == 0) device.FillRect(area, DalBrush::Solid(look.backgroundStartColor));
    if (look.backgroundMode != 2) return;
    device.FillRectGradient(area,
        {.startColor = look.backgroundStartColor,
            .endColor = look.backgroundEndColor,
            .angle = isTurned ? 900 : 0,
            .mode =
                GradientMode(std::clamp(look.gradientStyle, int(GradientMode::Linear), int(GradientMode::Elliptic)))});
}

void ChartCanvas::Text(const ChartFont& font, std::string_view text, Point at, Side horizontal, Side vertical)
{
    if (!font.font || text.empty()) return;
    const Size box = font.GetBox(text);
    const int left = at.x - box.width * horizontal / 2, top = at.y - box.height * vertical / 2;
    const Point corners[] = {
        {left, top}, {left, top + box.height}, {left + box.width, top + box.height}, {left + box.width, top}};

    LogFont request = font.font->GetRequest();
    request.escapement = (font.quarters + (isTurned ? 3 : 0)) % 4 * 900;
    device.SelectFont(device.CreateFont(request));
    device.SetTextColor(font.color);
    device.SetBkMode(BkMode::Transparent);
    device.TextOut(ToDevice(corners[font.quarters]), text); // where its first letter begins
}

}
