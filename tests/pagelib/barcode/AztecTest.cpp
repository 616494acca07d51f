#include "barcode/Scanner.h"
#include "pagelib/barcode/symbols/AztecEncoder.h"
#include <gtest/gtest.h>

namespace tyx {
namespace {

const std::string zxing = "ZXingReader -format Aztec -ispure";
const std::string capitals = BytesFrom('A', 'Z'), bytes = BytesFrom(128, 255);
const Texts alphabets = {capitals + ' ',
    BytesFrom('a', 'z'),
    BytesFrom('0', '9') + ",. ",
    BytesFrom(1, 31) + "@\\^_`|~\177",
    BytesFrom('!', '/') + ":;<=>?[]{}",
    "\r\n.,:  ",
    bytes};

TEST(Aztec, ChoosesItsSize)
{
    const struct {
        std::string text;
        AztecSettings settings;
        int side; // 0: it fails
    } cases[] = {
        {"HELLO WORLD", {}, 15},
        {"HELLO WORLD", {.control = 50}, 19},
        {"HELLO WORLD", {.control = 104}, 27},
        {"HELLO WORLD", {.control = 232}, 151},
        {"HELLO WORLD", {.control = 102, .menu = 1}, 0},
        {"HELLO WORLD", {.control = 223, .menu = 1}, 0},
        {"HELLO WORLD", {.control = 100}, 0},
        {"HELLO WORLD", {.control = 233}, 0},
        {"HELLO WORLD", {.control = -1}, 0},
        {"HELLO WORLD", {.multipleSymbols = 27}, 0},
        {"HELLO WORLD", {.multipleSymbols = 2, .id = "A B"}, 0},
        {"\0332 1", {.flags = 1}, 0},
        {capitals, {.control = 201}, 0},
        {std::string(62, '\xFF'), {.control = 1}, 31}, // its stuffed bits are too many for a compact symbol
        {std::string(3000, '\xFF'), {}, 0},
    };
    for (const auto& [text, settings, side] : cases) {
        const auto symbol = EncodeAztec(text, settings);
        EXPECT_EQ(symbol.value.GetRows(), side) << settings.control;
        EXPECT_EQ(symbol.error, side ? BarcodeError::None : BarcodeError::Failed);
    }
}

TEST(Aztec, HasRoomForTextsOfAnyLength)
{
    for (const char* kind : {"7", "A", "\xE9"}) {
        std::string text;
        while (text.size() < 600) EXPECT_TRUE(EncodeAztec(text += kind, {}).value.GetRows()) << text.size();
    }
}

TEST(Aztec, HasTheModulesOfZintInEverySizeAndAsARune)
{
    const Judges judges;
    const auto expectSame = [&](const std::string& text, const AztecSettings& settings, const std::string& options) {
        const ModuleMatrix symbol = EncodeAztec(text, settings).value;
        EXPECT_EQ(RowsOf(symbol), RowsFromZint(judges, options, text, symbol.GetColumns())) << options;
    };
    for (int version = 1; version <= 36; ++version)
        expectSame("HELLO",
            {.control = version <= 4 ? 100 + version : 196 + version},
            "-b AZTEC --vers=" + std::to_string(version));
    expectSame("HELLO", {.menu = 1}, "-b AZTEC --init");
    expectSame("HELLO", {.control = 205, .menu = 1}, "-b AZTEC --init --vers=9");
    for (const char* number : {"0", "25", "255"}) expectSame(number, {.control = 300}, "-b AZRUNE");
}

TEST(Aztec, GeneratedTextsAreReadBack)
{
    Scanner scanner;
    scanner.dpi = 508; // modules of seven pixels: ZXing loses its way in a large symbol of uneven ones
    Texts texts;
    const auto add = [&](const std::string& text) {
        EXPECT_TRUE(scanner.AddSymbol(TyxRenderAztec, TyxAztec, text)) << text;
        texts.push_back(text);
    };
    TextGenerator mixed(alphabets);
    for (int length = 1; length < 100; ++length) add(mixed.Next(length, length % 2 ? 3 : 12));
    for (const int length : {30, 31, 32, 33, 62, 63, 64}) add("a" + TextGenerator({bytes}).Next(length) + "bcd");
    for (const int length : {400, 900, 1800}) add(mixed.Next(length));
    TyxSetAztecControl(scanner.doc, 1); // so that the data fill the symbol
    for (int length = 1; length < 70; length += 2) add(std::string(length, '\xFF'));
    add(TextGenerator({bytes}).Next(2300)); // more than one binary run holds
    scanner.ExpectToRead(zxing + " -bytes", texts);
}

TEST(Aztec, FlagsAreReadAsTheyAreMeant)
{
    Scanner scanner;
    TyxSetAztecFlags(scanner.doc, 1);
    for (const char* text : {"\03301012\0330211", "\033226\xC3\xA9t\xC3\xA9", "a\033\033b\033c"})
        scanner.AddSymbol(TyxRenderAztec, TyxAztec, text);
    scanner.ExpectToRead(zxing + " -bytes", Texts{"1012\035211", "\xC3\xA9t\xC3\xA9", "a\033b\033c"});
    const Texts reports = scanner.Read(zxing);
    EXPECT_TRUE(Contains(reports[0], "]z1")) << reports[0];
    EXPECT_TRUE(Contains(reports[1], "\"\xC3\xA9t\xC3\xA9\"")) << reports[1];
}

TEST(Aztec, SpreadsATextOverSeveralSymbols)
{
    const auto generated = [](std::size_t length) { return TextGenerator(alphabets).Next(length); };
    const struct {
        std::string text, id;
        int wanted, count = wanted;
    } cases[] = {
        {generated(120), "X", 2},
        {generated(300), "", 5},
        {generated(1560), "heat-1.semi-final.", 26},
        {"ABCDEFGH", "", 5},    // none is left empty at the end,
        {"ABC", "a1B2c3D4", 3}, // nor filled by its header,
        {"AB", "", 4, 2},       // nor made without a character for it
    };
    for (const auto& [text, id, wanted, count] : cases) {
        const Texts rows = RowsOf(EncodeAztec(text, {.multipleSymbols = wanted, .id = id}).value);
        const std::size_t side = rows.size();
        ASSERT_EQ(rows[0].size(), (side + 1) * count - 1);

        const Judges judges;
        std::string read;
        for (int i = 0; i < count; ++i) {
            std::string picture = "P1 " + std::to_string(side) + ' ' + std::to_string(side) + '\n';
            for (const std::string& row : rows) picture += row.substr(i * (side + 1), side);
            judges.Put("a.pbm", picture + '\n');
            const std::string report =
                judges.Run("convert a.pbm -bordercolor white -border 2 -scale 300% a.png && " + zxing + " a.png")
                    .output;
            EXPECT_TRUE(Contains(report,
                "symbol " + std::to_string(i + 1) + " of " + std::to_string(count) + " (parity/id: '" + id + "')"))
                << report;
            read += judges.Run(zxing + " -bytes a.png").output;
        }
        EXPECT_EQ(read, text);
    }
}

}
}
