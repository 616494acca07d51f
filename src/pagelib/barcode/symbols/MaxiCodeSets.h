#pragma once
#include "pagelib/barcode/symbols/ReedSolomon.h"
#include <string_view>

namespace tyx {

/// Appends the codewords of a text, from code set A on.
void WriteMaxiCodeText(std::string_view text, Codewords& words);

/// -1 for a byte that set A lacks.
int MaxiCodeValueInSetA(char byte);

}
