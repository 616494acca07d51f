#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include <cstdint>
#include <string_view>
#include <vector>

namespace tyx {

/// A byte of the data, FNC1, or a codeword that goes into the symbol as it is.
using DataMatrixToken = std::uint16_t;
constexpr DataMatrixToken fnc1Token = 0x100, codewordToken = 0x200, structuredAppendToken = codewordToken | 233;

/// Resolves the escapes of an ECC 200 text.
Encoded<std::vector<DataMatrixToken>> ReadDataMatrixText(std::string_view text);

}
