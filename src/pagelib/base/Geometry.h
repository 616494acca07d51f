#pragma once
#include <algorithm>
#include <cstdint>

namespace tyx {

/// Lengths in a document are tenths of a micrometre; angles are tenths of a degree.
constexpr int unitsPerInch = 254000;
constexpr int unitsPerCentimetre = 100000;

// Lengths come from hosts and from files: arithmetic on them stops at the ends of 32 bits.

constexpr int Saturated(std::int64_t value) { return int(std::clamp<std::int64_t>(value, INT32_MIN, INT32_MAX)); }
constexpr int Plus(int a, std::int64_t b) { return Saturated(a + b); }
constexpr int Minus(int a, std::int64_t b) { return Saturated(a - b); }

/// The integer part; 0 for what is not a number.
constexpr int Truncated(double value)
{
    return value == value ? int(std::clamp<double>(value, INT32_MIN, INT32_MAX)) : 0;
}

/// A length at another resolution; its integer part.
constexpr int Rescaled(int length, double toDpi, double fromDpi) { return Truncated(length * toDpi / fromDpi); }

/// a * b / c, halves rounded away from zero; -1 when c is 0.
constexpr int MulDiv(int a, int b, int c)
{
    if (c == 0) return -1;
    const std::int64_t product = std::int64_t(a) * b;
    return Saturated((product + ((product < 0) == (c < 0) ? c / 2 : -(c / 2))) / c);
}

constexpr bool IsSideways(int rotation) { return rotation == 900 || rotation == 2700; }

struct Point {
    int x = 0, y = 0;
    bool operator==(const Point&) const = default;
};

struct Size {
    int width = 0, height = 0;
    bool operator==(const Size&) const = default;
};

struct Rect {
    int left = 0, top = 0, right = 0, bottom = 0;

    constexpr int Width() const { return Minus(right, left); }
    constexpr int Height() const { return Minus(bottom, top); }
    constexpr Point TopLeft() const { return {left, top}; }
    constexpr Point BottomRight() const { return {right, bottom}; }
    constexpr Point Centre() const
    {
        return {int((std::int64_t(left) + right) / 2), int((std::int64_t(top) + bottom) / 2)};
    }

    constexpr Rect Adjusted(std::int64_t dLeft, std::int64_t dTop, std::int64_t dRight, std::int64_t dBottom) const
    {
        return {Plus(left, dLeft), Plus(top, dTop), Plus(right, dRight), Plus(bottom, dBottom)};
    }
    constexpr Rect Grown(std::int64_t by) const { return Adjusted(-by, -by, by, by); }
    constexpr Rect Moved(std::int64_t dx, std::int64_t dy) const { return Adjusted(dx, dy, dx, dy); }
    constexpr Rect Normalized() const
    {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }
    constexpr bool Touches(const Rect& other) const
    {
        return right >= other.left && left <= other.right && bottom >= other.top && top <= other.bottom;
    }
    constexpr Rect Within(const Rect& other) const // of two that touch
    {
        return {std::max(left, other.left),
            std::max(top, other.top),
            std::min(right, other.right),
            std::min(bottom, other.bottom)};
    }
    bool operator==(const Rect&) const = default;
};

using Color = std::uint32_t; // 0x00BBGGRR

constexpr Color black = 0, white = 0xFFFFFF;
constexpr Color Rgb(int red, int green, int blue) { return (red & 255) | (green & 255) << 8 | (blue & 255) << 16; }
constexpr int RedOf(Color color) { return color & 255; }
constexpr int GreenOf(Color color) { return color >> 8 & 255; }
constexpr int BlueOf(Color color) { return color >> 16 & 255; }

}
