#pragma once
#include "pagelib/base/Geometry.h"

namespace tyx {

struct PaperFormat {
    int deviceCode; // as printers number their papers
    Size size;
};

/// The codes run from -1, which is A4, down to -118; null for any other.
const PaperFormat* FindPaperFormat(int code);

// The code of the first format that fits, or 0.
int PaperFormatFromSize(Size size); // to within 0.9 mm
int PaperFormatFromDeviceCode(int deviceCode);

}
