#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include <string_view>

namespace tyx {

/// The older Data Matrix: ECC 000, 050, 080, 100 and 140 are the types 0, 3, 6, 8 and 12. Its text has no escapes.
Encoded<ModuleMatrix> EncodeDataMatrixEcc000(std::string_view text, const DataMatrixSettings& settings);

}
