#include "barcode/Scanner.h"
#include "pagelib/barcode/symbols/MaxiCodeEncoder.h"
#include "pagelib/barcode/symbols/MaxiCodeSets.h"
#include <gtest/gtest.h>

namespace tyx {
namespace {

TEST(MaxiCode, ShiftsAndLatchesBetweenItsSets)
{
    const std::pair<std::string, Codewords> cases[] = {
        {"00000000", {48, 48, 48, 48, 48, 48, 48, 48}},
        {"000000065", {31, 0, 0, 0, 1, 1}},
        {"AaA", {1, 59, 1, 1}},
        {"aaAaAAaAAAaAAAAA", {63, 1, 1, 59, 1, 1, 56, 1, 1, 1, 57, 1, 1, 1, 1, 63, 1, 1, 1, 1, 1}},
        {"\xC1\xC1\xC1", {60, 1, 60, 1, 60, 1}},
        {"\xE1\xE1\xE1\xE1 \1A", {61, 61, 1, 1, 1, 1, 59, 62, 1, 58, 1}},
    };
    for (const auto& [text, expected] : cases) {
        Codewords words;
        WriteMaxiCodeText(text, words);
        EXPECT_EQ(words, expected) << text;
    }
}

TEST(MaxiCode, HasTheModulesOfZint)
{
    const Judges judges;
    const std::string full = TextGenerator({BytesFrom('A', 'Z') + '\r'}).Next(93); // its filling is not ours
    const std::pair<MaxiCodeFields, std::string> cases[] = {
        {{2, "12345", 250, 1, full.substr(9)}, "--mode=2 --primary=12345250001"},
        {{3, "b1050", 56, 999, full.substr(11), 2, 3}, "--mode=3 '--primary=B1050 056999' --structapp=2,3"},
        {{4, "", 0, 0, full}, "--mode=4"},
        {{6, "", 0, 0, full}, "--mode=6"},
    };
    for (auto [fields, options] : cases) {
        EXPECT_EQ(
            RowsOf(EncodeMaxiCode(fields).value), RowsFromZint(judges, "-b MAXICODE " + options, fields.message, 30))
            << options;
        fields.message += 'A';
        EXPECT_EQ(EncodeMaxiCode(fields).error, BarcodeError::TextTooLong);
    }
}

TEST(MaxiCode, GeneratedTextsAndACarriersMessageAreReadBack)
{
    Scanner scanner;
    Texts expected;
    const auto add = [&](std::string text) {
        std::ranges::replace(text, '\r', '\n'); // as ZXing does in set A
        scanner.AddPage(2.8, 2.8);
        TyxMaxiCodeEx(scanner.doc, scanner.margin, scanner.margin, -2.8, -2.8, 4, nullptr, 0, 0, text.c_str(), 1, 1);
        expected.push_back(text);
    };
    TextGenerator generator({BytesFrom('0', '9'),
        BytesFrom(32, 'Z'),
        BytesFrom('[', 127),
        BytesFrom(192, 223),
        BytesFrom(224, 255),
        BytesFrom(1, 32),
        BytesFrom(128, 191)});
    for (int i = 0; i < 90; ++i) add(generator.Next(1 + i / 2, i % 2 ? 4 : 12));
    for (int first = 1; first < 256; first += 17) add(BytesFrom(first, first + 16));

    for (const std::string postalCode : {"152382802", "B1050 "}) {
        expected.push_back("[)>\03601\03596" + postalCode + "\035840\035001\035AB00004951\035BOAT\036\4");
        scanner.AddPage(2.8, 2.8);
        TyxMaxiCode(scanner.doc, scanner.margin, scanner.margin, -2.8, -2.8, expected.back().c_str());
    }
    scanner.ExpectToRead("ZXingReader -bytes -format MaxiCode", expected);
}

}
}
