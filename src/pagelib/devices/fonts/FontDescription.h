#pragma once
#include <array>
#include <cstdint>
#include <string>

namespace tyx {

/// What a font program says of itself as a whole. Lengths are in its design units.
struct FontDescription {
    int unitsPerEm = 1000;
    std::string fontName; // for PostScript
    std::string fullName, familyName, weight, encodingScheme;
    std::array<int16_t, 4> bbox{}; // x min, y min, x max, y max

    int32_t capHeight = 0;
    int32_t ascent = 0, descent = 0; // both positive
    int32_t italicAngle = 0;         // whole degrees
    int32_t underlineThickness = 0, underlinePosition = 0;
    int32_t strikeoutSize = 0, strikeoutPosition = 0;
    int32_t subscriptXSize = 0, subscriptYSize = 0, subscriptXOffset = 0, subscriptYOffset = 0;
    int32_t superscriptXSize = 0, superscriptYSize = 0, superscriptXOffset = 0, superscriptYOffset = 0;
    int32_t internalLeading = 0, externalLeading = 0;
    bool isFixedPitch = false, bold = false, italic = false, symbolic = false;
};

}
