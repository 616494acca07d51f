#include "pagelib/barcode/symbols/ReedSolomon.h"

namespace tyx {

/// A product is `power[log[a] + log[b]]`. The logarithm of 0 leads to where all powers are 0.
struct ReedSolomon::Field {
    Field(int bits, int polynomial) : log(1 << bits), power(4 << bits)
    {
        const int order = (1 << bits) - 1;
        log[0] = std::uint16_t(2 * order);
        for (int exponent = 0, value = 1; exponent < order; ++exponent) {
            power[exponent] = power[exponent + order] = std::uint16_t(value);
            log[value] = std::uint16_t(exponent);
            value = value * 2 > order ? value * 2 ^ polynomial : value * 2;
        }
    }

    Codewords log, power;
};

const ReedSolomon::Field& ReedSolomon::FieldOf(int bits)
{
    static const Field fields[] = {{4, 0x13}, {6, 0x43}, {8, 0x12D}, {10, 0x409}, {12, 0x1069}};
    return fields[bits / 2 - 2];
}

ReedSolomon::ReedSolomon(int bits, int count) : field(FieldOf(bits)), generator(count + 1)
{
    generator[0] = 1;
    for (int root = 1; root <= count; ++root)
        for (int i = root; i > 0; --i) generator[i] ^= field.power[field.log[generator[i - 1]] + root];
    generator.erase(generator.begin());
    for (std::uint16_t& coefficient : generator) coefficient = field.log[coefficient];
}

void ReedSolomon::Protect(Codewords& words, int blocks) const
{
    const std::size_t data = words.size(), count = generator.size();
    words.resize(data + count * blocks);
    Codewords rest(count + 1);
    for (int block = 0; block < blocks; ++block) {
        std::fill(rest.begin(), rest.end(), 0);
        std::size_t at = block;
        for (; at < data; at += blocks) {
            const std::uint16_t* times = &field.power[field.log[words[at] ^ rest[0]]];
            for (std::size_t i = 0; i < count; ++i) rest[i] = rest[i + 1] ^ times[generator[i]];
        }
        for (std::size_t i = 0; i < count; ++i, at += blocks) words[at] = rest[i];
    }
}

}
