#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include <string_view>

namespace tyx {

/// A tilde in the text begins an escape. Without rows and columns, the symbol is the smallest square that holds it.
Encoded<ModuleMatrix> EncodeDataMatrixEcc200(std::string_view text, int rows = 0, int columns = 0);

}
