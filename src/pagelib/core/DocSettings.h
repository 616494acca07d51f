#pragma once
#include "pagelib/base/Geometry.h"

namespace tyx {

/// The settings that travel with a document's pages: a file holds them, and reading the file takes them over.
struct DocSettings {
    Size pageSize{2100000, 2970000}; // of new pages, as is the output rectangle
    Rect outRect{200000, 200000, 1900000, 2770000};

    std::uint8_t gradientPrint = 0; // 2: a printed gradient gives way to the colour
    Color gradientPrintColor = 0xE6E6E6;
    int printPositionMode = 0;
    Point printOffset;

    int previewControl = 1;
    std::uint8_t reservedOption = 1;
    bool pageScrollerTracking = true, previewWithScrollers = true, paperView = true;
};

}
