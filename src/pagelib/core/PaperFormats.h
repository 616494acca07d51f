#pragma once
#include "pagelib/base/Geometry.h"

namespace tyx {

struct PaperFormat {
    int deviceCode; // as printers number their papers
    Size size;
};

/// The codes run from -1, which is A4, down to -118; null for any other.
const PaperFormat* FindPaperFormat(int code);

}
