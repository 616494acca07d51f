#pragma once
#include <QColor>

/// The colours of the program. Windows name them from here or from their palette, never by numbers of their own.
namespace Colours {
inline constexpr QColor ink{0x1b, 0x24, 0x30}, faintInk{0x56, 0x61, 0x6f};      // texts; those that matter less
inline constexpr QColor paper{0xff, 0xff, 0xff}, stripe{0xf6, 0xf8, 0xfb};      // of fields and cells; every second row
inline constexpr QColor ground{0xf3, 0xf5, 0xf8}, header{0xe9, 0xed, 0xf3};     // of windows; of the titles in a grid
inline constexpr QColor rule{0xdc, 0xe1, 0xe8}, edge{0xb9, 0xc2, 0xce};         // between cells; around controls
inline constexpr QColor accent{0x23, 0x62, 0xa2}, paleAccent{0xdc, 0xea, 0xf7}; // selected, confirming; under the mouse
}

/// A text on its ground.
struct CellColours {
    QColor text, background;
};

constexpr double readableContrast = 4.5;
double Contrast(const QColor& a, const QColor& b); // from 1, the same lightness, to 21, black and white

/// The colour itself if it can be read with the other, else the nearest lightness of its hue that can.
QColor Readable(const QColor& colour, const QColor& other);

/// The more colourful of the two gives way: black on dark red becomes black on a lighter red.
CellColours Readable(const CellColours& given);

QColor Blend(const QColor& a, const QColor& b); // halfway between them
QColor Pale(const QColor& colour);              // its hue as a calm ground for dark text
