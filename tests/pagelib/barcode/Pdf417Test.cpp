#include "barcode/Scanner.h"
#include "pagelib/barcode/symbols/Pdf417Compaction.h"
#include "pagelib/barcode/symbols/Pdf417Encoder.h"
#include "pagelib/barcode/symbols/Pdf417Patterns.h"
#include <gtest/gtest.h>

namespace tyx {
namespace {

const std::string zxing = "ZXingReader -bytes -format PDF417 -norotate -noscale";

/// Those of the data columns, row by row.
Codewords WordsOf(const ModuleMatrix& symbol)
{
    Codewords words;
    const Texts rows = RowsOf(symbol);
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (std::size_t at = 34; at + 35 < rows[row].size(); at += 17) {
            const auto& cluster = pdf417Patterns[row % 3];
            const int pattern = std::stoi(rows[row].substr(at + 1, 16), nullptr, 2);
            words.push_back(std::uint16_t(std::ranges::find(cluster, pattern) - cluster));
        }
    return words;
}

TEST(Pdf417, GivesTheExampleOfTheStandard)
{
    const ModuleMatrix symbol = EncodePDF417("PDF417").value;
    EXPECT_EQ(symbol.GetRows(), 13);
    EXPECT_EQ(WordsOf(symbol), (Codewords{5, 453, 178, 121, 239, 807, 896, 604, 841, 445, 798, 896, 674}));
}

TEST(Pdf417, CutsATextIntoSegments)
{
    const std::pair<std::string, Codewords> cases[] = {
        {"000000000000A", {840, 0, 0, 0, 0, 0, 28, 29}},
        {"0000000000000A", {902, 15, 217, 379, 11, 100, 900, 29}},
        {"0000000", {840, 0, 0, 0}},
        {"00000000", {902, 123, 411, 100}},
        {"AB\x80Z", {1, 913, 128, 779}},
        {"A\x80Z", {901, 65, 128, 90}},
        {"\x80\x80\x80\x80\x80\x80", {924, 215, 312, 558, 104, 768}},
        {"aBc;;;D", {810, 811, 88, 750, 0, 873}},
    };
    for (const auto& [text, expected] : cases) {
        Codewords words;
        CompactPdf417(text, words);
        EXPECT_EQ(words, expected) << text;
    }
}

TEST(Pdf417, ChoosesItsShapeAndRaisesTheLevelWhereThereIsRoom)
{
    const struct {
        int dataWords;
        Pdf417Settings settings;
        int rows, columns, level;
    } cases[] = {
        {200, {}, 34, 7, 4},
        {5, {-1, 30, 3}, 3, 5, 2},
        {5, {0, 30, 0}, 3, 30, 5},
        {5, {99, -4, 0}, 90, 6, 8},
        {5, {-7, 0, 1000}, 90, 1, 5},
        {200, {-1, 0, 1}, 8, 30, 4},
        {900, {8, 1, 0}, 58, 16, 3},
        {926, {-1, 30, 0}, 32, 29, 0},
    };
    for (const auto& [dataWords, settings, rows, columns, level] : cases) {
        const ModuleMatrix symbol = EncodePDF417(std::string(2 * dataWords - 2, 'A'), settings).value;
        const Codewords words = WordsOf(symbol);
        EXPECT_EQ(symbol.GetRows(), rows) << dataWords;
        ASSERT_EQ(std::ssize(words), rows * columns) << dataWords;
        EXPECT_EQ(std::ssize(words) - words[0], 2 << level) << dataWords;
    }
}

TEST(Pdf417, GeneratedTextsAreReadBack)
{
    const std::string digits = BytesFrom('0', '9'), capitals = BytesFrom('A', 'Z'), bytes = BytesFrom(128, 255);
    const Texts alphabets = {digits,
        capitals + ' ',
        BytesFrom('a', 'z'),
        "&\r\t,:#-.$/+%*=^ ",
        ";<>@[\\]_`~!\n\"|()?{}'",
        BytesFrom(1, 255)};
    Scanner scanner;
    Texts texts;
    const auto add = [&](const std::string& text) {
        EXPECT_TRUE(scanner.AddSymbol(TyxRenderPDF417, TyxPDF417, text)) << text;
        texts.push_back(text);
    };
    TextGenerator mixed(alphabets);
    for (int length = 1; length < 130; ++length) add(mixed.Next(length, length % 2 ? 4 : 20));
    for (int length = 1; length < 14; ++length) add(TextGenerator({bytes}).Next(length) + (length % 2 ? "" : capitals));
    for (const int length : {43, 44, 45, 89}) add(TextGenerator({digits}).Next(length));
    for (const auto& [alphabet, most] : {std::pair{digits, 2710}, {capitals, 1850}, {bytes, 1108}}) {
        add(TextGenerator({alphabet}).Next(most));
        EXPECT_EQ(EncodePDF417(texts.back() + alphabet[0]).error, BarcodeError::TextTooLong);
    }
    for (int level = 0; level <= 8; ++level) {
        TyxSetPDF417ErrorLevel(scanner.doc, level);
        add(mixed.Next(40));
    }
    scanner.ExpectToRead(zxing, texts);
}

// A decoder would mend a wrong pattern without a word.
TEST(Pdf417, HasTheModulesOfZint)
{
    const Judges judges;
    TextGenerator generator({BytesFrom(128, 255)});
    for (int i = 0; i < 30; ++i) {
        const std::string text = generator.Next(300);
        const ModuleMatrix symbol = EncodePDF417(text, {8, 10}).value;
        ASSERT_EQ(RowsOf(symbol), RowsFromZint(judges, "-b PDF417 --cols=10 --secure=8", text, symbol.GetColumns()));
    }
}

}
}
