#pragma once
#include <cstdint>
#include <vector>

namespace tyx {

using Codewords = std::vector<std::uint16_t>;

/// The error correction of Data Matrix, Aztec and MaxiCode, for codewords of 4, 6, 8, 10 or 12 bits.
/// Its generator has the roots from α to α^count.
class ReedSolomon {
public:
    ReedSolomon(int bits, int count);

    /// Appends the check words. The words are dealt in turn to so many blocks, each of which gets `count` of them.
    void Protect(Codewords& words, int blocks = 1) const;

private:
    struct Field;
    static const Field& FieldOf(int bits);

    const Field& field;
    Codewords generator; // the logarithms of its coefficients, from the second highest
};

}
