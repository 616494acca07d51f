#include "pagelib/barcode/symbols/DataMatrixEcc000.h"
#include "pagelib/barcode/symbols/BitWriter.h"
#include <algorithm>
#include <array>
#include <bit>
#include <span>

namespace tyx {

namespace {

/// A group of characters is one number, to the base of the alphabet's size; the first character weighs least.
struct Format {
    std::string_view alphabet; // none: the bytes below `base`
    unsigned base;
    std::size_t group;
};

constexpr std::string_view alphanumeric = " ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.,-/";
constexpr Format formats[] = {{" 0123456789", 11, 6},
    {alphanumeric, 27, 5},
    {alphanumeric, 41, 4},
    {alphanumeric, 37, 4},
    {{}, 128, 1},
    {{}, 256, 1}};

constexpr unsigned Taps(std::initializer_list<int> delays)
{
    unsigned mask = 0;
    for (const int delay : delays) mask |= 1u << delay;
    return mask;
}

/// A step takes `inputs` bits and gives `outputs`: each the parity of the input bits of so many steps before.
struct ConvolutionalCode {
    int eccType, inputs, outputs, memory;
    unsigned taps[4][3]; // by output, then by input
};

// clang-format off
constexpr ConvolutionalCode codes[] = {
    {0, 1, 1, 0, {{Taps({0})}}},
    {3, 3, 4, 3, {{Taps({0}), Taps({3}), Taps({1, 2, 3})},
                  {Taps({2, 3}), Taps({0, 1, 3}), 0},
                  {Taps({1, 2, 3}), Taps({1}), Taps({0, 1})},
                  {Taps({0, 1}), Taps({0, 1, 2}), Taps({0, 1, 3})}}},
    {6, 2, 3, 11, {{Taps({0, 1, 3, 5, 6, 7, 10}), Taps({3, 7, 8, 11})},
                   {Taps({1, 4, 5, 8, 9, 10}), Taps({0, 3, 6, 8, 9})},
                   {Taps({0, 5, 6, 7}), Taps({0, 1, 2, 4, 7, 9, 11})}}},
    {8, 1, 2, 15, {{Taps({0, 2, 5, 6, 7, 8, 9, 10, 15})},
                   {Taps({0, 1, 3, 4, 6, 11, 13, 14, 15})}}},
    {12, 1, 4, 13, {{Taps({0, 4, 7, 10, 12, 13})},
                    {Taps({0, 3, 4, 7, 8, 9, 10, 11, 13})},
                    {Taps({0, 1, 2, 4, 5, 7, 9, 11, 12, 13})},
                    {Taps({0, 1, 2, 4, 5, 7, 9, 10, 11, 12, 13})}}},
};

constexpr std::uint8_t masterRandomBytes[] = {
    0x05, 0xFF, 0xC7, 0x31, 0x88, 0xA8, 0x83, 0x9C, 0x64, 0x87, 0x9F, 0x64, 0xB3, 0xE0, 0x4D, 0x9C,
    0x80, 0x29, 0x3A, 0x90, 0xB3, 0x8B, 0x9E, 0x90, 0x45, 0xBF, 0xF5, 0x68, 0x4B, 0x08, 0xCF, 0x44,
    0xB8, 0xD4, 0x4C, 0x5B, 0xA0, 0xAB, 0x72, 0x52, 0x1C, 0xE4, 0xD2, 0x74, 0xA4, 0xDA, 0x8A, 0x08,
    0xFA, 0xA7, 0xC7, 0xDD, 0x00, 0x30, 0xA9, 0xE6, 0x64, 0xAB, 0xD5, 0x8B, 0xED, 0x9C, 0x79, 0xF8,
    0x08, 0xD1, 0x8B, 0xC6, 0x22, 0x64, 0x0B, 0x33, 0x43, 0xD0, 0x80, 0xD4, 0x44, 0x95, 0x2E, 0x6F,
    0x5E, 0x13, 0x8D, 0x47, 0x62, 0x06, 0xEB, 0x80, 0x82, 0xC9, 0x41, 0xD5, 0x73, 0x8A, 0x30, 0x23,
    0x24, 0xE3, 0x7F, 0xB2, 0xA8, 0x0B, 0xED, 0x38, 0x42, 0x4C, 0xD7, 0xB0, 0xCE, 0x98, 0xBD, 0xE1,
    0xD5, 0xE4, 0xC3, 0x1D, 0x15, 0x4A, 0xCF, 0xD1, 0x1F, 0x39, 0x26, 0x18, 0x93, 0xFC, 0x19, 0xB2,
    0x2D, 0xAB, 0xF2, 0x6E, 0xA1, 0x9F, 0xAF, 0xD0, 0x8A, 0x2B, 0xA0, 0x56, 0xB0, 0x41, 0x6D, 0x43,
    0xA4, 0x63, 0xF3, 0xAA, 0x7D, 0xAF, 0x35, 0x57, 0xC2, 0x94, 0x4A, 0x65, 0x0B, 0x41, 0xDE, 0xB8,
    0xE2, 0x30, 0x12, 0x27, 0x9B, 0x66, 0x2B, 0x34, 0x5B, 0xB8, 0x99, 0xE8, 0x28, 0x71, 0xD0, 0x95,
    0x6B, 0x07, 0x4D, 0x3C, 0x7A, 0xB3, 0xE5, 0x29, 0xB3, 0xBA, 0x8C, 0xCC, 0x2D, 0xE0, 0xC9, 0xC0,
    0x22, 0xEC, 0x4C, 0xDE, 0xF8, 0x58, 0x07, 0xFC, 0x19, 0xF2, 0x64, 0xE2, 0xC3, 0xE2, 0xD8, 0xB9,
    0xFD, 0x67, 0xA0, 0xBC, 0xF5, 0x2E, 0xC9, 0x49, 0x75, 0x62, 0x82, 0x27, 0x10, 0xF4, 0x19, 0x6F,
    0x49, 0xF7, 0xB3, 0x84, 0x14, 0xEA, 0xEB, 0xE1, 0x2A, 0x31, 0xAB, 0x47, 0x7D, 0x08, 0x29, 0xAC,
    0xBB, 0x72, 0xFA, 0xFA, 0x62, 0xB8, 0xC8, 0xD3, 0x86, 0x89, 0x95, 0xFD, 0xDF, 0xCC, 0x9C, 0xAD,
    0xF1, 0xD4, 0x6C, 0x64, 0x23, 0x24, 0x2A, 0x56, 0x1F, 0x36, 0xEB, 0xB7, 0xD6, 0xFF, 0xDA, 0x57,
    0xF4, 0x50, 0x79, 0x08, 0x00,
};
// clang-format on

constexpr int leastSize = 9, mostSize = 49;

unsigned Crc(int format, std::string_view text)
{
    unsigned crc = 0;
    for (const std::uint8_t byte : std::string{char(format), '\0'} + std::string(text)) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0x8408 : 0);
    }
    return crc;
}

Encoded<BitWriter> Unprotected(std::string_view text, int formatNumber)
{
    if (formatNumber > std::ssize(formats)) return BarcodeError::UnknownFormat;
    if (formatNumber < 1) return BarcodeError::NoFormat;
    if (text.empty()) return BarcodeError::EmptyText;
    if (text.size() > 500) return BarcodeError::TextTooLong;

    const Format& format = formats[formatNumber - 1];
    BitWriter bits;
    bits.Write(formatNumber - 1, 5);
    bits.WriteReversed(Crc(formatNumber, text), 16);
    bits.WriteReversed(unsigned(text.size()), 9);
    for (std::size_t at = 0; at < text.size(); at += format.group) {
        unsigned number = 0, weight = 1;
        for (const char character : text.substr(at, format.group)) {
            const std::size_t value =
                format.alphabet.empty() ? std::uint8_t(character) : format.alphabet.find(character);
            if (value >= format.base) return BarcodeError::BadCharacter;
            number += unsigned(value) * weight;
            weight *= format.base;
        }
        bits.WriteReversed(number, std::bit_width(weight - 1));
    }
    return bits;
}

BitWriter Protected(const BitWriter& data, const ConvolutionalCode& code)
{
    BitWriter bits;
    bits.Write(0, 1);
    const int header = code.eccType == 0 ? 0b11 : 32 + code.eccType - 1;
    for (int bit = std::bit_width(unsigned(header)); bit-- > 0;) bits.Write(header >> bit & 1 ? 0b111 : 0, 3);

    const int steps = (data.GetSize() + code.inputs - 1) / code.inputs + code.memory;
    std::array<unsigned, 3> past{};
    for (int step = 0; step < steps; ++step) {
        for (int input = 0; input < code.inputs; ++input)
            past[input] = past[input] << 1 | data.Read(step * code.inputs + input);
        for (const auto& taps : std::span(code.taps).first(code.outputs))
            bits.Write(std::popcount((past[0] & taps[0]) ^ (past[1] & taps[1]) ^ (past[2] & taps[2])), 1);
    }
    return bits;
}

Encoded<int> SizeFor(int bits, int border, int rows, int columns)
{
    const auto holds = [&](int size) { return size > border + 1 && (size - border - 1) * (size - border - 1) >= bits; };
    if (rows == 0 && columns == 0) {
        for (int size = (border + 8) | 1; size <= mostSize; size += 2)
            if (holds(size)) return size;
        return BarcodeError::TextTooLong;
    }
    if (rows != 0 && columns != 0 && rows != columns) return BarcodeError::NoSuchSize;
    const int size = rows ? rows : columns;
    if (size < leastSize) return BarcodeError::SizeBelowLeast;
    if (size > mostSize) return BarcodeError::SizeAboveMost;
    if (size % 2 == 0) return BarcodeError::NoSuchSize;
    if (!holds(size)) return BarcodeError::NoRoom;
    return size;
}

/// The lower half of the numbers goes to every second place, the upper half between them; and so on within each half.
void Interleave(std::vector<int>& order, int low, int high, int start = 0, int step = 1)
{
    order[start] = low;
    if (low == high) return;
    const int middle = low + (high - low) / 2;
    Interleave(order, low, middle, start, 2 * step);
    Interleave(order, middle + 1, high, start + step, 2 * step);
}

/// The data area: each `side` bits are spread over all its rows and columns.
ModuleMatrix DataArea(const BitWriter& bits, int side)
{
    struct Place {
        int row, column;
    };
    std::vector<int> order(side);
    Interleave(order, 0, side - 1);
    std::vector<Place> slots(side);
    for (int i = 0; i < side; ++i)
        slots[order[i]] = {side - 1 - i, 2 * i < side ? 2 * i : 2 * (i - (side + 1) / 2) + 1};
    const auto placeOf = [&](int bit) {
        return Place{slots[bit % side].row, (slots[bit % side].column + order[bit / side]) % side};
    };

    ModuleMatrix area(side, side);
    for (int bit = 0; bit < side * side; ++bit) {
        const auto [row, column] = placeOf(bit);
        area.Set(row, column, bits.Read(bit) ^ (masterRandomBytes[bit / 8] >> (7 - bit % 8) & 1));
    }
    int bit = 1; // the first four bits lie in the corners
    for (const Place corner : {Place{0, side - 1}, {0, 0}, {side - 1, side - 1}}) {
        const auto [row, column] = placeOf(bit++);
        const bool wasDark = area.IsDark(corner.row, corner.column);
        area.Set(corner.row, corner.column, area.IsDark(row, column));
        area.Set(row, column, wasDark);
    }
    return area;
}

ModuleMatrix Framed(const ModuleMatrix& area, int border, bool isMirrored)
{
    const int side = area.GetRows(), size = side + border + 1;
    const auto isDark = [&](int row, int column) {
        if (row == 0) return column % 2 == 0;
        if (column == size - 1) return row % 2 == 0;
        if (column < border || row > side) return true;
        return isMirrored ? area.IsDark(side - 1 - (column - border), side - row)
                          : area.IsDark(row - 1, column - border);
    };
    ModuleMatrix symbol(size, size);
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) symbol.Set(row, column, isDark(row, column));
    return symbol;
}

}

Encoded<ModuleMatrix> EncodeDataMatrixEcc000(std::string_view text, const DataMatrixSettings& settings)
{
    const auto code = std::ranges::find(codes, settings.eccType, &ConvolutionalCode::eccType);
    if (code == std::end(codes)) return BarcodeError::UnknownEccType;
    const auto data = Unprotected(text, settings.encodingFormat);
    if (!data) return data.error;
    if (settings.border < 0 || settings.border > 15) return BarcodeError::BadBorder;

    const BitWriter bits = Protected(data.value, *code);
    const int border = std::max<int>(settings.border, 1);
    const auto size = SizeFor(bits.GetSize(), border, settings.rows, settings.columns);
    if (!size) return size.error;
    return Framed(DataArea(bits, size.value - border - 1), border, settings.mirror);
}

}
