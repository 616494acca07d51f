#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include <string_view>

namespace tyx {

constexpr int pdf417RowHeight = 3; // modules

/// Settings out of range are brought into it. Rows win over columns, and room that is left raises the error level.
Encoded<ModuleMatrix> EncodePDF417(std::string_view text, const Pdf417Settings& settings = {});

}
