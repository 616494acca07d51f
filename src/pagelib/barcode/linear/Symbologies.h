#pragma once
#include "pagelib/barcode/linear/BarParams.h"
#include "pagelib/barcode/linear/Bars.h"
#include <optional>

namespace tyx {

/// In the first symbology that lies within the mask and accepts the text, if there is one.
std::optional<Bars> EncodeBars(const BarParams& params);

}
