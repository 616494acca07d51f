#pragma once
#include <cstdint>
#include <vector>

namespace tyx {

/// A growing row of bits. A field has 24 of them at most.
class BitWriter {
public:
    /// The low bits of a value, the highest first.
    void Write(unsigned value, int count)
    {
        const std::uint64_t field = value & ((1u << count) - 1);
        if (words.size() < std::size_t((size + count) / 32 + 2))
            words.resize(2 * words.size() + 16); // Read takes pairs
        const std::uint64_t placed = field << (63 - size % 32 - count) << 1;
        words[size / 32] |= std::uint32_t(placed >> 32);
        words[size / 32 + 1] = std::uint32_t(placed);
        size += count;
    }

    void WriteReversed(unsigned value, int count)
    {
        for (int i = 0; i < count; ++i) Write(value >> i, 1);
    }

    /// Bits behind the end are 0.
    unsigned Read(int at, int count = 1) const
    {
        if (at >= size) return 0;
        const std::uint64_t both = std::uint64_t(words[at / 32]) << 32 | words[at / 32 + 1];
        return unsigned(both >> (64 - at % 32 - count)) & ((1u << count) - 1);
    }

    int GetSize() const { return size; }

private:
    std::vector<std::uint32_t> words;
    int size = 0;
};

}
