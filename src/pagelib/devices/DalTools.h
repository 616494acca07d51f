#pragma once
#include "pagelib/base/Geometry.h"

/// What a device draws with. All are plain values, in the device's units.
namespace tyx {

enum class PenStyle : uint8_t { Solid, Dash, Dot, DashDot, DashDotDot, Null };

struct DalPen {
    PenStyle style = PenStyle::Solid;
    int width = 0; // 0 is the thinnest line that the device can draw
    Color color = 0;

    static constexpr DalPen Null() { return {.style = PenStyle::Null}; }
    bool operator==(const DalPen&) const = default;
};

enum class BrushStyle { Hollow, Solid, Hatched };
enum class HatchStyle : uint8_t { Horizontal, Vertical, ForwardDiagonal, BackwardDiagonal, Cross, DiagonalCross };

struct DalBrush {
    BrushStyle style = BrushStyle::Solid;
    Color color = 0;
    HatchStyle hatch = HatchStyle::Horizontal;
    Point origin{}; // where the hatch begins, so that it moves with its shape

    static constexpr DalBrush Hollow() { return {.style = BrushStyle::Hollow}; }
    static constexpr DalBrush Solid(Color color) { return {.color = color}; }
    static constexpr DalBrush Hatched(HatchStyle hatch, Color color, Point origin = {})
    {
        return {BrushStyle::Hatched, color, hatch, origin};
    }
    bool operator==(const DalBrush&) const = default;
};

/// The values are the background modes of the shapes.
enum class GradientMode { Linear = 2, Rectangular = 3, Elliptic = 4 };

struct DalGradient {
    static constexpr uint8_t twoColors = 0x80;

    Color startColor = 0, middleColor = 0, endColor = 0;
    uint8_t middle = twoColors; // or the place of the middle colour, in percent
    int angle = 0;              // 0 runs downwards, 900 to the left, 1800 upwards, 2700 to the right
    GradientMode mode = GradientMode::Linear;

    bool HasMiddleColor() const { return mode == GradientMode::Linear && !(middle & twoColors); }
};

/// Whether the background colour fills the gaps of hatches and the cells of characters.
enum class BkMode { Transparent = 1, Opaque = 2 };

/// Which point of a text stands at the position given.
struct TextAlign {
    enum Horizontal { Left, Right, Center } horizontal = Left;
    enum Vertical { Top, Bottom, Baseline } vertical = Top;
};

}
