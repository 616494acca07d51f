#pragma once
#include "pagelib/barcode/linear/BarParams.h"
#include "pagelib/barcode/linear/Bars.h"
#include <optional>

namespace tyx {

constexpr std::size_t longestBarText = 255; // of the symbologies that have a limit

class BarWriter;

/// A symbology. It answers false for a text that it does not accept; what it wrote is then thrown away.
using BarEncoder = bool(BarWriter& out, std::string_view text);

/// What a symbology writes its bars and texts with, from left to right.
///
///     out.Elements("nwnnwnwnn"); // a narrow bar, a wide space...
///     out.Elements("n");         // ...and the space behind them
class BarWriter {
public:
    BarWriter(const BarParams& params, TextPosition usual);

    /// Bars and spaces in turn, from one call to the next: n is narrow, w wide, and a digit so many modules.
    void Elements(std::string_view widths);
    void Element(std::int64_t width);
    void Pairs(std::string_view modules); // the quick way for digits alone, from a bar to a space
    void Space(std::int64_t width);       // a bar comes next, whatever came last

    /// Keeps a line free from the bars that follow.
    std::optional<Bars::Line> TakeLine(TextPosition position);
    /// Writes a code, and its text spread over its width.
    bool WriteWithText(BarEncoder& encode, std::string_view text, TextPosition position);

    const bool autoChecksum;
    const std::int64_t narrow, wide;
    const TextPosition textPosition, addOnTextPosition;
    Bars::Band band; // of the next bars
    Bars code;       // whose modules are those written so far

private:
    bool isBarNext = true;
};

}
