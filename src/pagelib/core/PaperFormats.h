#pragma once
#include "pagelib/base/Geometry.h"

namespace tyx {

struct PaperFormat {
    int deviceCode; // as printers number their papers
    Size size;
};

/// The codes run from -1, which is A4, down to -118; null for any other.
const PaperFormat* FindPaperFormat(int code);

bool IsSamePaper(Size a, Size b); // to within 0.9 mm

// The code of the first format that fits, or 0.
int PaperFormatFromSize(Size size);
int PaperFormatFromDeviceCode(int deviceCode);

}
