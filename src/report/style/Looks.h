#pragma once
#include <algorithm>
#include <QColor>
#include <QString>

/// A colour as layouts, page texts and scripts give it: 0xBBGGRR.
using ColorRef = int;
inline constexpr ColorRef paperWhite = 0xFFFFFF;
constexpr ColorRef MakeColorRef(int red, int green, int blue)
{
    return (red & 255) | (green & 255) << 8 | (blue & 255) << 16;
}
inline ColorRef ToColorRef(const QColor& color) { return MakeColorRef(color.red(), color.green(), color.blue()); }
inline QColor ToQColor(ColorRef color) { return {color & 255, color >> 8 & 255, color >> 16 & 255}; }

/// A line or an outline.
struct Stroke {
    enum Style { Solid, Dash, Dot, DashDot, DashDotDot, Null, InsideFrame };
    bool on = true;
    int width = 0; // in pixels; 0 is as wide as 1
    int style = Solid;
    ColorRef color = 0;

    bool IsDrawn() const { return on && style != Null; }
    int DrawnWidth() const { return std::clamp(width, 1, 1000); }
    bool operator==(const Stroke&) const = default;
};

/// The inside of a box or an ellipse.
struct ShapeFill {
    bool on = false;
    ColorRef color = paperWhite;
    bool operator==(const ShapeFill&) const = default;
};

/// What lies behind a text or a picture.
struct Backdrop {
    char mode = 'T'; // 'T' nothing, 'S' the colour, 'R' a gradient from the top, any other letter one from the left
    ColorRef color = paperWhite, gradientStart = paperWhite, gradientEnd = paperWhite;
    bool operator==(const Backdrop&) const = default;
};

struct ReportFont {
    QString name;
    int size = 0; // in points; for a field, a column and the settings in tenths of a point
    bool bold = false, italic = false, underline = false, strikeOut = false;
    ColorRef color = 0;
    int characterSet = 0; // only kept for the page text
    bool operator==(const ReportFont&) const = default;
};

/// An alignment is the sum of a horizontal and a vertical value.
namespace TextAlign {
enum : int { Left = 0, Center = 1, Right = 2, Top = 0, VCenter = 4, Bottom = 8 };
}

/// How a picture takes its rectangle.
enum PictureAdjust : int {
    ADJUST_PICTURE_NIL,    // at its own size
    ADJUST_PICTURE_WIDTH,  // no wider than its height asks for, centred
    ADJUST_PICTURE_HEIGHT, // no higher than its width asks for, centred
    ADJUST_PICTURE_ALL,    // stretched
};

/// Distances from the four edges of the page.
struct PageMargins {
    int left = 150, right = 150, top = 150, bottom = 150;
    bool operator==(const PageMargins&) const = default;
};
