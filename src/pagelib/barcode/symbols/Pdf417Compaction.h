#pragma once
#include "pagelib/barcode/symbols/ReedSolomon.h"
#include <string_view>

namespace tyx {

/// Appends the codewords of a text: each stretch of it as text, as a number or as bytes.
void CompactPdf417(std::string_view text, Codewords& words);

}
