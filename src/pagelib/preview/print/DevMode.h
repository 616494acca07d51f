#pragma once
#include "pagelib/base/Geometry.h"
#include <string>

namespace tyx {

/// How a printer is to print, in the numbers that hosts and set-up files use.
struct DevMode {
    /// The values that count: what the printer can do, and in which form the paper is given.
    enum Field : std::uint32_t {
        Orientation = 0x1,
        PaperSize = 0x2,
        PaperLength = 0x4,
        PaperWidth = 0x8,
        Scale = 0x10,
        Copies = 0x100,
        Bin = 0x200,
        Quality = 0x400,
        ColorMode = 0x800,
        Duplex = 0x1000,
        YResolution = 0x2000,
        TrueTypeOption = 0x4000,
        Collate = 0x8000,
        FormName = 0x10000,
    };
    static constexpr std::int16_t portrait = 1, landscape = 2, monochrome = 1, inColor = 2;
    static constexpr std::int16_t oneSided = 1, longEdge = 2, shortEdge = 3;
    static constexpr std::int16_t draft = -1, low = -2, medium = -3, high = -4;
    static constexpr std::int16_t a4 = 9, customPaper = 256, mostCopies = 9999;
    static constexpr int unitsPerTenth = 1000; // of a millimetre

    bool Has(Field field) const { return fields & field; }
    bool IsTwoSided() const { return Has(Duplex) && duplex != oneSided; }
    bool PrintsColors() const { return color == inColor; }
    Size GetPaper() const { return {paperWidth * unitsPerTenth, paperLength * unitsPerTenth}; } // as it is fed
    Size GetSheet() const { return orientation == landscape ? Size{GetPaper().height, GetPaper().width} : GetPaper(); }

    std::uint32_t fields = Orientation | PaperSize | Scale | Copies | Collate;
    std::int16_t orientation = portrait, paperSize = a4, paperLength = 2970, paperWidth = 2100;
    std::int16_t scale = 100; // percent
    std::int16_t copies = 1, bin = 0;
    std::int16_t quality = 0; // dots per inch, or from draft to high
    std::int16_t color = inColor, duplex = oneSided, yResolution = 0, trueTypeOption = 0, collate = 1;
    std::string formName{};
};

}
