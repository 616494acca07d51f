#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include <string_view>

namespace tyx {

/// 33 rows of 30 hexagons, in mode 2, 3, 4 or 6. Odd rows stand half a module to the right; the bullseye's are light.
Encoded<ModuleMatrix> EncodeMaxiCode(const MaxiCodeFields& fields);

/// The fields of a carrier's message: its header and year, then postal code, country, service class and the rest,
/// with a GS behind each of the three.
Encoded<MaxiCodeFields> ReadCarrierMessage(std::string_view text);

}
