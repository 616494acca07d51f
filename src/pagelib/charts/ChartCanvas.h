#pragma once
#include "pagelib/charts/ChartData.h"
#include "pagelib/charts/ChartProperties.h"
#include "pagelib/devices/Dal.h"

namespace tyx {

/// A style of text at one height. A height of 0 measures and draws nothing.
class ChartFont {
public:
    ChartFont() = default;
    ChartFont(const ChartTextStyle& style, int height);

    int GetHeight() const { return font ? font->GetRequest().height : 0; }
    TextMetrics GetMetrics() const { return font ? font->GetTextMetrics() : TextMetrics(); }
    int GetWidth(std::string_view text) const;
    Size GetBox(std::string_view text) const; // as it stands, turned by its angle
    bool IsVertical() const { return quarters % 2; }

    Color color = black;
    int quarters = 0; // counter-clockwise
    Dal::FontPtr font;
};

/// The height at which a text is nearly as wide as the limit, searched from `start`; no more than `most`.
int FitFontHeight(const ChartTextStyle& style, int start, int limit, double most, std::string_view text);
std::string WidestOf(const ChartTextStyle& style, const std::vector<std::string>& texts);

DalPen ChartPen(int style, int width, Color color);
Color ShadeColour(Color color);

/// A rectangle of a device, seen from a chart that may be turned clockwise in it. The chart's corner is (0, 0).
class ChartCanvas {
public:
    ChartCanvas(Dal& device, const Rect& area, bool isTurned);
    ChartCanvas(const ChartCanvas&) = delete;
    ~ChartCanvas() { device.RestoreDC(savedState); }

    Size GetSize() const;
    const bool isTurned;

    void SetPen(const DalPen& pen) { device.SelectPen(pen); }
    void SetBrush(const DalBrush& brush) { device.SelectBrush(brush); }
    void SetBrush(const ChartRow& row, bool isShaded = false);

    void Line(Point from, Point to);
    void Polyline(std::vector<Point> points);
    void Polygon(std::vector<Point> points);
    void Dot(Point point, Color color) { device.SetPixel(ToDevice(point), color); }
    void Rectangle(const Rect& rect) { device.Rectangle(ToDevice(rect)); }
    void Ellipse(const Rect& box) { device.Ellipse(ToDevice(box)); }
    void Arc(const Rect& box, Point start, Point end) { device.Arc(ToDevice(box), ToDevice(start), ToDevice(end)); }
    void Pie(const Rect& box, Point start, Point end) { device.Pie(ToDevice(box), ToDevice(start), ToDevice(end)); }
    void PieWall(const Rect& box, Point start, Point end, int depth); // hangs below the slice's front
    void FillBackground(const ChartProperties& look);

    enum Side { Begin, Middle, End }; // of the text's box: left or top, centre, right or bottom
    void Text(const ChartFont& font, std::string_view text, Point at, Side horizontal, Side vertical);

private:
    Point ToDevice(Point point) const;
    Rect ToDevice(const Rect& rect) const;

    Dal& device;
    const Rect area;
    const int savedState;
};

}
