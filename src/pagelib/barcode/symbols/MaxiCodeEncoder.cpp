#include "pagelib/barcode/symbols/MaxiCodeEncoder.h"
#include "pagelib/barcode/Digits.h"
#include "pagelib/barcode/symbols/BitWriter.h"
#include "pagelib/barcode/symbols/MaxiCodeSets.h"
#include <optional>

namespace tyx {

namespace {

constexpr int rows = 33, columns = 30;
constexpr std::size_t primaryWords = 10, secondaryWords = 84;
constexpr std::uint16_t pad = 33, latch = 63;

// ---- Codewords

/// 36 bits: a length and a number in mode 2, six characters in mode 3.
std::optional<std::uint64_t> PostalBits(int mode, std::string_view code)
{
    if (mode == 2) {
        if (code.size() > 9 || !AllDigits(code)) return {};
        return std::uint64_t(code.size()) << 30 | LeadingNumber(code);
    }
    std::uint64_t bits = 0;
    for (std::size_t i = 0; i < 6; ++i) {
        const char character = i < code.size() ? code[i] : ' ';
        const int value = MaxiCodeValueInSetA(IsLetter(character) ? char(character & ~0x20) : character);
        if (value < 0) return {};
        bits = bits << 6 | value;
    }
    return bits;
}

/// What stands before the message: the mode, and in modes 2 and 3 the address.
Encoded<Codewords> HeadOf(const MaxiCodeFields& fields)
{
    if (fields.mode == 4 || fields.mode == 6) return Codewords{std::uint16_t(fields.mode)};
    if (fields.mode != 2 && fields.mode != 3) return BarcodeError::BadField;
    const auto postal = PostalBits(fields.mode, fields.postalCode);
    const std::uint64_t country = fields.countryCode, service = fields.serviceClass;
    if (!postal || country > 999 || service > 999) return BarcodeError::BadField;

    const std::uint64_t bits = service << 50 | country << 40 | *postal << 4 | fields.mode;
    Codewords words;
    for (std::size_t i = 0; i < primaryWords; ++i) words.push_back(bits >> 6 * i & 63);
    return words;
}

Encoded<Codewords> DataOf(const MaxiCodeFields& fields)
{
    auto [words, error] = HeadOf(fields);
    if (error != BarcodeError::None) return error;
    if (fields.symbolCount >= 2) {
        if (fields.symbolCount > 8 || fields.symbolNumber < 1 || fields.symbolNumber > 8) return BarcodeError::BadField;
        words.insert(words.end(), {pad, std::uint16_t((fields.symbolNumber - 1) << 3 | (fields.symbolCount - 1))});
    }
    WriteMaxiCodeText(fields.message, words);
    if (words.size() > primaryWords + secondaryWords) return BarcodeError::TextTooLong;
    words.push_back(latch); // to set A or B, which alone have the pad
    words.resize(primaryWords + secondaryWords, pad);
    return words;
}

// ---- Modules

// From row 9 on: the bullseye (o), and the modules that show the orientation, dark (#) or light (-).
constexpr int firstCentreRow = 9;
constexpr std::string_view centre[] = {
    "..........##.....-............",
    "...........#.....--...........",
    "...........ooooo..............",
    "...........ooooooo............",
    "..........oooooooo............",
    "..........ooooooooo...........",
    ".......#.oooooooooo...........",
    ".......-#ooooooooooo#-........",
    ".........oooooooooo.#.........",
    "..........ooooooooo...........",
    "..........oooooooo............",
    "...........ooooooo............",
    "...........oooooo.............",
    "..........#-.....#............",
    "..........#.....-#............",
};

/// As in the picture above; a point is a module of the data.
char FixedAt(int row, int column)
{
    if (row == 0 && column >= columns - 2) return '#';
    if (row % 2 == 1 && column == columns - 1) return '-';
    const int ofCentre = row - firstCentreRow;
    return ofCentre >= 0 && ofCentre < std::ssize(centre) ? centre[ofCentre][column] : '.';
}

struct Place {
    int row, column;
};

// Blocks are three rows of two modules. These are given by their bottom left one.
// clang-format off
constexpr Place primaryBlocks[] = {
    {11, 16}, {17, 18}, {23, 16}, {23, 12}, {20, 10}, {14, 10}, {11, 12}, {14, 18}, {20, 18}, {23, 14},
    {23, 10}, {17, 8}, {11, 10}, {11, 14}, {11, 18}, {17, 20}, {17, 6}, {14, 8}, {20, 8}, {23, 18},
    {23, 8}, {11, 8}, {14, 20}, {20, 20}, {20, 6}, {14, 6}, {11, 20}, {23, 20},
};
// clang-format on

/// By their top right module: to and fro in bands around the centre, then down the right edge.
std::vector<Place> SecondaryBlocks()
{
    std::vector<Place> blocks;
    for (int row = 0; row < rows; row += 3)
        for (int step = 0; step < 14; ++step) {
            const int column = row % 2 == 0 ? 1 + 2 * step : 27 - 2 * step;
            const auto isThis = [&](Place primary) { return primary.row == row + 2 && primary.column == column - 1; };
            const bool isInCentre = row >= 12 && row <= 18 && column >= 7 && column <= 21;
            if (!isInCentre && std::ranges::none_of(primaryBlocks, isThis)) blocks.push_back({row, column});
        }
    for (int row = 0; row < rows; row += 3) blocks.push_back({row, columns - 1});
    return blocks;
}

ModuleMatrix Modules(const BitWriter& bits)
{
    ModuleMatrix grid(rows, columns);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) grid.Set(row, column, FixedAt(row, column) == '#');

    int next = 0;
    const auto fill = [&](Place corner, int down) {
        for (int i = 0; i < 6; ++i) {
            const int row = corner.row + i / 2 * down, column = corner.column - i % 2 * down;
            if (FixedAt(row, column) == '.') grid.Set(row, column, bits.Read(next++));
        }
    };
    for (const Place block : primaryBlocks) fill(block, -1);
    for (const Place block : SecondaryBlocks()) fill(block, 1);
    return grid;
}

}

Encoded<ModuleMatrix> EncodeMaxiCode(const MaxiCodeFields& fields)
{
    const auto [data, error] = DataOf(fields);
    if (error != BarcodeError::None) return error;
    Codewords primary(data.begin(), data.begin() + primaryWords), secondary(data.begin() + primaryWords, data.end());
    ReedSolomon(6, 10).Protect(primary);
    ReedSolomon(6, 20).Protect(secondary, 2);

    BitWriter bits;
    for (const unsigned word : primary) bits.WriteReversed(word, 6);
    for (const unsigned word : secondary) bits.Write(word, 6);
    return Modules(bits);
}

Encoded<MaxiCodeFields> ReadCarrierMessage(std::string_view text)
{
    constexpr std::size_t headerAndYear = 9;
    if (!text.starts_with("[)>\03601\035") || text.size() <= headerAndYear) return BarcodeError::BadField;
    std::string_view rest = text.substr(headerAndYear);
    const auto takeField = [&](std::size_t longest) {
        const std::string_view field = rest.substr(0, rest.find('\035'));
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
        return field.substr(0, longest);
    };
    const std::string postalCode(takeField(9));
    const int country = LeadingNumber(takeField(3)), service = LeadingNumber(takeField(3));
    const std::string message = std::string(text.substr(0, headerAndYear)).append(rest);
    return MaxiCodeFields{AllDigits(postalCode) ? 2 : 3, postalCode, country, service, message, 1, 1};
}

}
