#pragma once
#include "pagelib/devices/fonts/DalBinaryFont.h"
#include "pagelib/devices/LogFont.h"
#include <memory>
#include <string_view>

namespace tyx {

struct TextMetrics {
    int height = 0, ascent = 0, descent = 0, internalLeading = 0, externalLeading = 0;
    bool italic = false, fixedPitch = false, trueType = false;
};

/// A font program at one size and in one character set: what a device selects. Lengths are in device units.
class DalFont {
public:
    /// Where lines and small characters stand, measured from the baseline.
    struct Details {
        int underlinePosition = 0, underlineThickness = 0, strikeoutPosition = 0, strikeoutSize = 0;
        int subscriptYOffset = 0, subscriptYSize = 0, superscriptYOffset = 0, superscriptYSize = 0;
    };

    DalFont(std::shared_ptr<const DalBinaryFont> program, const LogFont& request);

    const std::shared_ptr<const DalBinaryFont>& GetProgram() const { return program; }
    const LogFont& GetRequest() const { return request; }
    uint8_t GetCharset() const { return charset; } // never the default set; the symbol set for a font of symbols
    int GetEmHeight() const { return emHeight; }
    const TextMetrics& GetTextMetrics() const { return metrics; }
    const Details& GetDetails() const { return details; }
    int GetTopOffset() const; // from the top of a line to its baseline, upwards: a negative number

    int GetTextExtent(std::string_view text) const { return Scale(GetDesignWidth(text)); } // the width
    int64_t GetDesignWidth(std::string_view text) const; // not rounded: in the program's design units
    int GetCharWidth(char character) const { return Scale(widths.advance[uint8_t(character)]); }
    AbcWidths GetCharABCWidths(char character) const;
    int Scale(int64_t designUnits) const;

private:
    std::shared_ptr<const DalBinaryFont> program;
    LogFont request;
    uint8_t charset;
    const DalBinaryFont::Widths& widths;
    int emHeight;
    TextMetrics metrics;
    Details details;
};

}
