#pragma once
#include "pagelib/devices/fonts/DalFont.h"

namespace tyx {

/// Cuts plain text into lines. Measuring a text and drawing it both ask here, so that they never disagree.
class LineBreaker {
public:
    struct Line {
        std::string_view text;
        enum End { Wrapped, LineFeed, EndOfText } end;
    };

    /// Lengths are in the font's units. `pitch` is the advance of all characters, 0 for the font's own.
    LineBreaker(const DalFont& font, int width, double pitch) : font(font), width(width), pitch(pitch) {}

    /// Takes the next line off `text`, with the space or line feed that ends it. A word that is too wide for a line of
    /// its own is cut, and so is any word where `fillLine` is set; one character is taken at least.
    Line TakeLine(std::string_view& text, bool fillLine = false) const;

    int WidthOf(std::string_view run) const; // in italics, up to where the ink of its last character ends

private:
    std::size_t LengthOfLine(std::string_view text, bool fillLine) const;
    int WidthOf(std::string_view run, std::int64_t designWidth) const;

    const DalFont& font;
    int width;
    double pitch;
};

}
