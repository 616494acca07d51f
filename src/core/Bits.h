#pragma once
#include <algorithm>
#include <bit>
#include <cstdint>

/// The places in the table of a knockout with so many entrants, 2 at least, and the number of its stages.
constexpr std::int64_t NextPowerOfTwo(int n) { return std::bit_ceil(std::uint32_t(std::max(n, 2))); }
constexpr int Log2OfPowerOfTwo(int n) { return std::countr_zero(std::uint64_t(NextPowerOfTwo(n))); }

struct HighLow {
    std::int16_t high, low;
};
constexpr HighLow SplitHighLow(std::uint32_t value) { return {std::int16_t(value >> 16), std::int16_t(value)}; }
constexpr int JoinHighLow(int high, int low) { return high << 16 | (low & 0xffff); }
