#pragma once
#include <algorithm>
#include <QRect>

/// Objects are held in pixels of the page, 96 to the inch whatever the screen or the printer.
inline constexpr int dpi = 96;

/// Coordinates from reports and files are held within this, so that no sum or product of them overflows.
inline constexpr int farthest = 1'000'000;
constexpr int Bounded(qint64 value) { return int(std::clamp<qint64>(value, -farthest, farthest)); }

/// Adds a half and cuts, as every conversion to pixels does. What is no number gives 0.
constexpr int Rounded(double value)
{
    return value == value ? int(std::clamp<double>(value + 0.5, -farthest, farthest)) : 0;
}

constexpr double PixelsToInches(int pixels) { return double(pixels) / dpi; }
constexpr double PixelsToCentimetres(int pixels) { return pixels / (dpi / 2.54); }
constexpr int InchesToPixels(double inches) { return Rounded(dpi * inches); }
constexpr int CentimetresToPixels(double centimetres) { return Rounded(dpi / 2.54 * centimetres); }
constexpr int PointTenthsToPixels(int tenths) { return Rounded(dpi / 72.0 * (tenths / 10.0)); }
constexpr int PointsToPixels(int points) { return Rounded(dpi / 72.0 * points); }

/// Four edges; the right and the bottom one lie outside. A line runs from left, top to right, bottom, whichever way.
struct PageRect {
    int left = 0, top = 0, right = 0, bottom = 0;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    PageRect Moved(int dx, int dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
    PageRect Shrunk(int dx, int dy) const { return {left + dx, top + dy, right - dx, bottom - dy}; }
    PageRect Ordered() const
    {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }
    QRect ToQRect() const { return {left, top, Width(), Height()}; }
    bool operator==(const PageRect&) const = default;
};
