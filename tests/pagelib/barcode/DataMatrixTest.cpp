#include "barcode/Scanner.h"
#include "pagelib/barcode/symbols/DataMatrixEcc000.h"
#include "pagelib/barcode/symbols/DataMatrixEcc200.h"
#include "pagelib/barcode/symbols/DataMatrixModes.h"
#include <gtest/gtest.h>
#include <zlib.h>

namespace tyx {
namespace {

const std::string zxing = "ZXingReader -bytes -format DataMatrix -ispure";
const std::string digits = BytesFrom('0', '9'), capitals = BytesFrom('A', 'Z');
const Texts alphabets = {digits,
    capitals + ' ',
    BytesFrom('a', 'z'),
    capitals + "\r*>",
    BytesFrom(32, 94),
    BytesFrom(128, 255),
    BytesFrom(1, 125)};

Codewords WordsOf(std::string_view text, std::vector<int> capacities = {3, 5, 8, 12, 18, 22})
{
    return EncodeDataMatrixTokens(ReadDataMatrixText(text).value, capacities).value;
}

TEST(DataMatrix, ChoosesItsModesAndEndsThem)
{
    const std::pair<std::string, Codewords> cases[] = {
        {"123456", {142, 164, 186}},
        {"\xE9", {235, 106}},
        {"AIMAIMAIM", {230, 91, 11, 91, 11, 91, 11}},      // one codeword is left, so no unlatch
        {"AIMAIMAIMA", {230, 91, 11, 91, 11, 91, 11, 66}}, // and it is ASCII
        {"AIMAIMAIMAI", {230, 91, 11, 91, 11, 91, 11, 254, 66, 74}},
        {"aimaimaim", {239, 91, 11, 91, 11, 91, 11}},
        {"AB>AB>AB>AB>", {238, 89, 219, 89, 219, 89, 219, 89, 219, 254}},
        {".A.C1.3.DATA", {240, 184, 27, 131, 198, 236, 238, 16, 21, 1}},
        {"\xAB\xE4\xF6\xFC\xE9\xBB", {231, 44, 108, 59, 226, 126, 1, 104}}, // a length of 0: to the end
        {"~101", {232, 131}},
        {"A~1", {66, 232}},
        {"~2001002254~1", {233, 1, 2, 254, 232}},
        {"~3", {234}},
        {"~5~~~@~d065", {236, 127, 1, 66}},
        {"~7000026~7015000~7090000", {241, 27, 241, 186, 142, 241, 193, 36, 212}},
    };
    for (const auto& [text, words] : cases) EXPECT_EQ(WordsOf(text), words) << text;
}

TEST(DataMatrix, HasTheModulesOfOtherEncodersInEverySize)
{
    const Judges judges;
    const std::pair<int, int> rectangles[] = {{8, 18}, {8, 32}, {12, 26}, {12, 36}, {16, 36}, {16, 48}};
    std::vector<std::pair<int, int>> sizes;
    for (const int side :
        {10, 12, 14, 16, 18, 20, 22, 24, 26, 32, 36, 40, 44, 48, 52, 64, 72, 80, 88, 96, 104, 120, 132, 144})
        sizes.emplace_back(side, side);
    sizes.insert(sizes.end(), std::begin(rectangles), std::end(rectangles));
    int version = 0;
    for (const auto& [rows, columns] : sizes)
        EXPECT_EQ(RowsOf(EncodeDataMatrixEcc200("123456", rows, columns).value),
            RowsFromZint(judges, "-b DATAMATRIX --vers=" + std::to_string(++version), "123456", columns))
            << rows << " x " << columns;
}

TEST(DataMatrix, GeneratedTextsAreReadBackAtEveryFill)
{
    Scanner scanner;
    Texts texts;
    const auto add = [&](const std::string& text) {
        EXPECT_TRUE(scanner.AddSymbol(TyxRenderDataMatrix, TyxDataMatrix, text)) << text;
        texts.push_back(text);
    };
    for (const std::string& alphabet : alphabets) {
        TextGenerator generator({alphabet}), endings(alphabets);
        for (int length = 1; length < 26; ++length) add(generator.Next(length) + endings.Next(length % 3, 1));
    }
    TextGenerator mixed(alphabets);
    for (int length = 5; length < 300; length += 4) add(mixed.Next(length, 16));
    for (const int length : {249, 250, 278}) add(TextGenerator({BytesFrom(128, 255)}).Next(length));

    scanner.ExpectToRead(zxing, texts);
}

TEST(DataMatrix, ARectangleIsReadByASecondDecoder)
{
    Scanner scanner;
    TyxSetDataMatrixRows(scanner.doc, 16);
    TyxSetDataMatrixColumns(scanner.doc, 48);
    Texts texts;
    for (const std::string& alphabet : alphabets) {
        texts.push_back(TextGenerator({alphabet}).Next(23));
        scanner.AddSymbol(TyxRenderDataMatrix, TyxDataMatrix, texts.back());
    }
    scanner.ExpectToRead("dmtxread -N1", texts);
}

TEST(DataMatrix, HoldsAllThatItsLargestSizeCan)
{
    Scanner scanner;
    Texts texts;
    for (const auto& [alphabet, most] : {std::pair{digits, 3116}, {capitals, 2335}, {BytesFrom(128, 255), 1556}}) {
        texts.push_back(TextGenerator({alphabet}).Next(most));
        EXPECT_TRUE(scanner.AddSymbol(TyxRenderDataMatrix, TyxDataMatrix, texts.back())) << most;
        EXPECT_FALSE(EncodeDataMatrixEcc200(texts.back() + alphabet[0]));
    }
    scanner.ExpectToRead(zxing, texts);
}

TEST(DataMatrix, EscapesAreReadBackFromWithinEveryMode)
{
    Scanner scanner;
    Texts expected;
    for (const std::string& alphabet : alphabets)
        for (int length = 9; length < 13; ++length) {
            const std::string run = TextGenerator({alphabet}).Next(length);
            scanner.AddSymbol(TyxRenderDataMatrix, TyxDataMatrix, "~1" + run + "~1" + run + "~7000003" + run + "~@");
            expected.push_back(run + '\035' + run + run + '\0');
        }
    scanner.ExpectToRead(zxing, expected);
}

TEST(DataMatrixEcc000, GivesTheExampleOfTheStandard)
{
    const Texts example = {"1010101010101",
        "1110100110010",
        "1100101011011",
        "1101110010100",
        "1110111010101",
        "1011000011000",
        "1111010011011",
        "1001001111100",
        "1101011110011",
        "1011111010100",
        "1100100111101",
        "1001101101110",
        "1111111111111"};
    EXPECT_EQ(RowsOf(EncodeDataMatrixEcc000("AB12-X", {3, 3}).value), example);

    Texts mirrored = example;
    for (int row = 1; row < 12; ++row)
        for (int column = 1; column < 12; ++column) mirrored[12 - column][12 - row] = example[row][column];
    EXPECT_EQ(
        RowsOf(EncodeDataMatrixEcc000("AB12-X", {.encodingFormat = 3, .eccType = 3, .mirror = 1}).value), mirrored);

    const Texts thick =
        RowsOf(EncodeDataMatrixEcc000("AB12-X", {.encodingFormat = 3, .eccType = 3, .border = 3}).value);
    ASSERT_EQ(thick.size(), 15u);
    for (int row = 1; row < 12; ++row) EXPECT_EQ(thick[row], "11" + example[row]);
    EXPECT_EQ(thick[13], "111111111111110");
}

// No other encoder is at hand: these were reckoned apart from the library, from the numbers of the standard.
TEST(DataMatrixEcc000, EncodesEveryFormatAndLevel)
{
    const struct {
        std::string text;
        int format, eccType;
        std::size_t size;
        uLong crcOfDataArea;
    } cases[] = {
        {"1", 1, 0, 9, 0x9BB23856},
        {"12345678901", 1, 6, 15, 0xB04F8070},
        {"SLALOM Z", 2, 8, 17, 0x2CC0D8A9},
        {"K1 2024", 4, 12, 21, 0xD73F253B},
        {"Canoe!", 5, 3, 15, 0x819BBE2C},
        {std::string(271, '\xE9'), 6, 0, 49, 0x549C59EB},
    };
    for (const auto& [text, format, eccType, size, crcOfDataArea] : cases) {
        const Texts rows = RowsOf(EncodeDataMatrixEcc000(text, {format, eccType}).value);
        ASSERT_EQ(rows.size(), size) << text;
        uLong crc = 0;
        for (std::size_t row = 1; row + 1 < size; ++row)
            crc = crc32_z(crc, reinterpret_cast<const Bytef*>(&rows[row][1]), size - 2);
        EXPECT_EQ(crc, crcOfDataArea) << text;
    }
}

}
}
