#pragma once
#include "pagelib/devices/Dal.h"

namespace tyx {

/// The device without output: it measures text, and is the base of devices that cannot do everything.
class DalBaseImpl : public Dal {
public:
    explicit DalBaseImpl(int dpiX = 2540, int dpiY = 2540) : Dal(dpiX, dpiY) {}

    DalDeviceType GetDeviceType() const override { return DalDeviceType::Base; }
    void IntersectClipRect(const Rect&) override {}
    void MoveTo(Point) override {}
    void LineTo(Point) override {}
    void Polyline(std::span<const Point>) override {}
    void Arc(const Rect&, Point, Point) override {}
    void SetPixel(Point, Color) override {}
    void Rectangle(const Rect&) override {}
    void RoundRect(const Rect&, int, int) override {}
    void Ellipse(const Rect&) override {}
    void Polygon(std::span<const Point>) override {}
    void Pie(const Rect&, Point, Point) override {}
    void PieEdge(const Rect&, Point, Point, int) override {}
    void DrawRectShadow(const Rect&, const Rect&, int, int) override {}
    void DrawEllipseShadow(const Rect&, const Rect&) override {}
    void FillRect(const Rect&, const DalBrush&) override {}
    void FillRoundRectGradient(const Rect&, int, int, const DalGradient&) override {}
    void FillEllipseGradient(const Rect&, const DalGradient&) override {}
    void DrawBitmap(const Rect&, const BitmapMaker&) override {}
    void ExtTextOut(Point, std::string_view, std::span<const int>) override {}
};

}
