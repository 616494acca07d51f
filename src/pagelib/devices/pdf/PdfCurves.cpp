#include "pagelib/devices/pdf/PdfCurves.h"
#include <cmath>
#include <numbers>

namespace tyx {

namespace {

constexpr double half = std::numbers::pi, quarter = half / 2, full = 2 * half;

/// An ellipse whose angles grow clockwise from three o'clock, as long as its radius y is negative.
struct Oval {
    double x, y, radiusX, radiusY;

    static Oval In(const Rect& box)
    {
        const double radiusX = (double(box.right) - box.left) / 2, radiusY = (double(box.bottom) - box.top) / 2;
        return {box.left + radiusX, box.top + radiusY, radiusX, radiusY};
    }

    double AngleOf(Point point) const
    {
        const auto share = [](double length, double radius) {
            return radius == 0 || length == 0 ? 0 : length / radius;
        };
        return std::atan2(share(point.y - y, radiusY), share(point.x - x, radiusX));
    }

    void WritePoint(PdfText& out, double u, double v) const { out << x + radiusX * u << ' ' << y + radiusY * v << ' '; }

    void GoTo(PdfText& out, double angle, std::string_view how) const
    {
        WritePoint(out, std::cos(angle), std::sin(angle));
        out.Line(how);
    }

    void WriteCurve(PdfText& out, double from, double to) const
    {
        const double k = 4.0 / 3 * std::tan((to - from) / 4);
        WritePoint(out, std::cos(from) - k * std::sin(from), std::sin(from) + k * std::cos(from));
        WritePoint(out, std::cos(to) + k * std::sin(to), std::sin(to) - k * std::cos(to));
        GoTo(out, to, "c");
    }

    /// One curve for each quarter that the arc passes through.
    void WriteCurves(PdfText& out, double from, double to) const
    {
        constexpr double tolerance = 1e-9;
        while (std::abs(to - from) > tolerance) {
            const double quarters = from / quarter;
            const double next = to > from ? std::min(to, (std::floor(quarters + tolerance) + 1) * quarter)
                                          : std::max(to, (std::ceil(quarters - tolerance) - 1) * quarter);
            WriteCurve(out, from, next);
            from = next;
        }
    }
};

bool AreClose(Point a, Point b) { return std::abs(int64_t(a.x) - b.x) <= 5 && std::abs(int64_t(a.y) - b.y) <= 5; }

void WriteBand(PdfText& out, const Oval& rim, double from, double to, int depth)
{
    if (from <= to) return;
    Oval moved = rim;
    moved.y += depth;
    rim.GoTo(out, from, "m");
    rim.WriteCurves(out, from, to);
    moved.GoTo(out, to, "l");
    moved.WriteCurves(out, to, from);
}

}

void WriteEllipse(PdfText& out, const Rect& box)
{
    const Oval oval = Oval::In(box);
    oval.GoTo(out, 0, "m");
    oval.WriteCurves(out, 0, -full);
}

void WriteRoundRect(PdfText& out, const Rect& rect, int cornerWidth, int cornerHeight)
{
    const Oval whole = Oval::In(rect);
    if (cornerWidth == 0 && cornerHeight == 0)
        return out.Line(rect.TopLeft(), 2 * whole.radiusX, 2 * whole.radiusY, "re");

    const auto within = [](int size, double radius) {
        return std::copysign(std::min(std::abs(size / 2.0), std::abs(radius)), radius);
    };
    const double radiusX = within(cornerWidth, whole.radiusX), radiusY = within(cornerHeight, whole.radiusY);
    const double dx = whole.radiusX - radiusX, dy = whole.radiusY - radiusY;
    double angle = 0;
    for (const auto& [x, y] : {std::pair{dx, -dy}, {-dx, -dy}, {-dx, dy}, {dx, dy}}) {
        const Oval corner{whole.x + x, whole.y + y, radiusX, radiusY};
        corner.GoTo(out, angle, angle == 0 ? "m" : "l");
        corner.WriteCurve(out, angle, angle - quarter);
        angle -= quarter;
    }
}

void WritePie(PdfText& out, const Rect& box, Point start, Point end)
{
    if (AreClose(start, end)) return WriteEllipse(out, box);
    const Oval oval = Oval::In(box);
    const double from = oval.AngleOf(start), to = oval.AngleOf(end);
    oval.GoTo(out, from, "m");
    oval.WriteCurves(out, from, to < from ? to : to - full);
    out.Line(oval.x, oval.y, "l");
}

void WriteArc(PdfText& out, const Rect& box, Point start, Point end)
{
    const Oval oval = Oval::In(box);
    const double width = std::max(std::abs(oval.radiusX), 0.5), height = std::max(std::abs(oval.radiusY), 0.5);
    const double radius = std::min(width, height);
    if (height > width) out.Line("1 0 0", PdfText::Fixed{height / width, 6}, "0 0 cm");
    else out.Line(PdfText::Fixed{width / height, 6}, "0 0 1 0 0 cm");

    const Oval upright{oval.x, oval.y, width, height}; // its angles grow counter-clockwise
    const Oval circle{oval.x * radius / width, oval.y * radius / height, radius, radius};
    double from = upright.AngleOf(start), to = upright.AngleOf(end);
    if (from == to) from = to = 0;
    circle.GoTo(out, from, "m");
    circle.WriteCurves(out, from, to > from ? to : to + full);
}

void WritePieEdge(PdfText& out, const Rect& box, Point start, Point end, int depth)
{
    const Oval rim = Oval::In(box);
    const double from = rim.AngleOf(start), to = rim.AngleOf(end); // positive in the front half
    if (AreClose(start, end)) return WriteBand(out, rim, half, 0, depth);
    if (to < from) return WriteBand(out, rim, from, std::max(to, 0.0), depth);
    WriteBand(out, rim, from, 0, depth);
    if (from > 0 && to < half) out.Line("h");
    WriteBand(out, rim, half, std::max(to, 0.0), depth);
}

}
