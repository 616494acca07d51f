#pragma once
#include "pagelib/barcode/symbols/DataMatrixText.h"
#include "pagelib/barcode/symbols/ReedSolomon.h"
#include <span>

namespace tyx {

/// The data codewords of an ECC 200 symbol, without padding, in the modes that take the fewest. How a mode ends depends
/// on the room that is left: the symbol must be the first of `capacities`, which rise, that holds the answer.
Encoded<Codewords> EncodeDataMatrixTokens(std::span<const DataMatrixToken> tokens, std::span<const int> capacities);

}
