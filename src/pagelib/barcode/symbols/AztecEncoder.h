#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include <string_view>

namespace tyx {

/// One symbol, a rune, or several symbols of one size side by side, one module apart.
Encoded<ModuleMatrix> EncodeAztec(std::string_view text, const AztecSettings& settings = {});

}
