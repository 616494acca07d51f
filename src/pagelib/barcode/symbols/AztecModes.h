#pragma once
#include "pagelib/barcode/symbols/BitWriter.h"
#include <climits>
#include <optional>
#include <span>
#include <string_view>

namespace tyx {

/// What an Aztec symbol encodes at once: a byte, a pair that punctuation has one value for, or a flag.
struct AztecUnit {
    enum Kind : std::uint8_t { Byte, Pair, Flag };

    const char* text; // of a flag, the count of its digits and then these
    Kind kind;
};
using AztecUnits = std::vector<AztecUnit>;

/// They point into the text. With escapes, ESC and a digit begin a flag; none when its digits are missing.
std::optional<AztecUnits> ReadAztecUnits(std::string_view text, bool hasEscapes);

/// Appends units by the shortest way through the modes, and answers how many: all, or those with which the bits reach
/// the budget, but never fewer than `least`.
std::size_t WriteAztecUnits(
    std::span<const AztecUnit> units, BitWriter& bits, int budget = INT_MAX, std::size_t least = 0);

}
