#include "Judges.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/DalAFMFont.h"
#include "pagelib/devices/fonts/DalFont.h"
#include "pagelib/devices/fonts/DalFontCatalog.h"
#include "pagelib/devices/fonts/DalTrueTypeFont.h"
#include "pagelib/devices/fonts/FontFile.h"
#include "pagelib/devices/fonts/StandardFonts.h"
#include "pagelib/devices/fonts/SystemFonts.h"
#include "pagelib/devices/fonts/TTFontSubsetter.h"
#include <gtest/gtest.h>
#include <random>

namespace tyx {
namespace {

std::string InstalledFont(const char* name, bool italic = false)
{
    return ReadFontFile(FindFontFiles({.faceName = name, .italic = italic}).front());
}

/// The font with two bytes of a table changed.
std::string Patched(std::string font, std::string_view tag, size_t at, uint16_t value)
{
    const size_t table = TrueTypeFile::Read(font)->Table(tag).bytes.data() - font.data();
    font[table + at] = char(value >> 8);
    font[table + at + 1] = char(value);
    return font;
}

/// What a Python program prints, in which `font` is the subset and `source` the font that it was made of.
std::string AskFontTools(const std::string& source, const std::set<char16_t>& used, const std::string& program)
{
    Judges judges;
    judges.Put("source.ttf", source);
    judges.Put("subset.ttf", SubsetTrueTypeFont(source, used).value());
    judges.Put("ask.py",
        "from fontTools.ttLib import TTFont\n"
        "source, font = TTFont('source.ttf'), TTFont('subset.ttf', checkChecksums=2)\n"
        "font.ensureDecompiled()\n" +
            program);
    return judges.Run("/usr/bin/python3 ask.py").output;
}

TEST(StandardFonts, TheCatalogueFindsAFamilyInAnyLetterCase)
{
    EXPECT_EQ(DalFontCatalog::Find("helvetica", true, false)->fileName, "Helvetica-Bold.vfm");
    EXPECT_EQ(DalFontCatalog::Find("Arial", false, false), nullptr);
    for (const DalFontCatalogEntry& entry : DalFontCatalog::GetEntries()) {
        const FontDescription font = DalAFMFont::Load(entry.fileName)->GetDescription();
        EXPECT_EQ(std::tie(font.familyName, font.bold, font.italic, font.symbolic),
            std::tie(entry.name, entry.bold, entry.italic, entry.symbolic));
    }
}

TEST(StandardFonts, HaveThePublishedMeasures)
{
    const FontDescription times = DalAFMFont::Load("TIMES-ITALIC.VFM")->GetDescription();
    EXPECT_EQ(times.fullName, "Times Italic");
    EXPECT_EQ(times.bbox, (std::array<int16_t, 4>{-169, -217, 1010, 883}));
    EXPECT_EQ(std::tuple(times.capHeight, times.italicAngle, times.underlinePosition), std::tuple(653, -15, -100));

    const struct {
        const char* file;
        uint8_t charset, code;
        int width;
    } cases[] = {{"Helvetica.vfm", 0, 'A', 667},
        {"Helvetica.vfm", 0, 0x80, 556},   // the euro
        {"Helvetica.vfm", 0, 0xA0, 278},   // as a space
        {"Helvetica.vfm", 0, 0xAD, 333},   // as a hyphen
        {"Helvetica.vfm", 0, 0x81, 0},     // no character
        {"Helvetica.vfm", 238, 0xA3, 556}, // L with stroke
        {"Helvetica.vfm", 77, 0xC6, 612},  // the increment sign
        {"Helvetica.vfm", 128, 0xE9, 556}, // a set without a table
        {"Symbol.vfm", 2, 'a', 631},
        {"Symbol.vfm", 0, 'a', 631},
        {"ZapfDingbats.vfm", 2, '4', 846}};
    for (const auto& [file, charset, code, width] : cases) {
        const DalFont font(DalAFMFont::Load(file), {.faceName = "", .height = -1000, .charset = charset});
        EXPECT_EQ(font.GetCharWidth(code), width) << file << ' ' << int(charset) << ' ' << int(code);
    }
}

TEST(StandardFonts, AreScaledToTheEmOrToTheCell)
{
    const auto helvetica = DalAFMFont::Load("Helvetica.vfm");
    const DalFont font(helvetica, {.faceName = "", .height = -423});
    EXPECT_EQ(font.GetTextExtent("Bonjour"), 1458);
    EXPECT_EQ(font.GetTextMetrics().height, 489);
    EXPECT_EQ(font.GetTopOffset(), -395);
    EXPECT_EQ(font.GetCharABCWidths('A').c, 5);
    EXPECT_EQ(DalFont(helvetica, {.faceName = "", .height = 1000}).GetEmHeight(), 885);
}

TEST(StandardFonts, AMetricFileIsReadFromDiskWholeOrNotAtAll)
{
    const std::string courier(builtInMetricFiles.front().bytes);
    Judges judges;
    judges.Put("Helvetica.vfm", courier);
    EXPECT_EQ(DalAFMFont::Load(judges.Path("Helvetica.vfm"))->GetDescription().fontName, "Courier");
    EXPECT_EQ(DalAFMFont::Load(judges.Path("missing.vfm")), nullptr);
    EXPECT_EQ(VfmFile::Read(courier)->characters.size(), 315);
    EXPECT_TRUE(courier.starts_with(std::string_view("\3\0\0\0VFM\2\0", 9)));
    EXPECT_FALSE(VfmFile::Read(courier.substr(0, 8) + '\1' + courier.substr(9))); // version 2.1
    for (size_t size = 0; size < courier.size(); size += 37) EXPECT_FALSE(VfmFile::Read(courier.substr(0, size)));
}

TEST(StandardFonts, AGlyphHasTheNameThatTheyKnow)
{
    EXPECT_EQ(GlyphNameForUnicode(0x0410), "Acyrillic");
    EXPECT_EQ(GlyphNameForUnicode(0x0080), ".notdef");
    EXPECT_EQ(GlyphNameForUnicode(0x017C), "zdotaccent"); // not "zdot"
    EXPECT_EQ(GlyphNameForUnicode(0x00B7), "periodcentered");
    EXPECT_EQ(GlyphNameForUnicode(0x2756), "uni2756");
}

TEST(TrueType, EverySignOfWingdingsHasALike)
{
    const auto font = DalTrueTypeFont::Parse(InstalledFont("DejaVu Sans"));
    for (int code = ' '; code < 256; ++code) EXPECT_NE(font->GlyphIndex(code, wingdingsCharset), 0) << code;
}

TEST(TrueType, GivesNamesAndMeasures)
{
    const auto font = DalTrueTypeFont::Parse(InstalledFont("Liberation Sans", true));
    const FontDescription& description = font->GetDescription();
    EXPECT_EQ(description.fontName, "LiberationSans-Italic");
    EXPECT_EQ(description.familyName, "Liberation Sans");
    EXPECT_EQ(std::tuple(description.unitsPerEm, description.ascent, description.descent, description.italicAngle),
        std::tuple(2048, 1854, 434, -12));
    EXPECT_EQ(std::tuple(description.internalLeading, description.externalLeading), std::tuple(240, 67));
    EXPECT_EQ(font->GetWidths(0).advance['A'], 1366);
    EXPECT_NE(font->GlyphIndex(0xE1, 161), font->GlyphIndex(0xE1, 0)); // alpha, and a with an acute
}

TEST(TrueType, KeepsToTheRightsThatTheFontGives)
{
    const std::string source = InstalledFont("Liberation Sans");
    const std::tuple<uint16_t, bool, bool> cases[] = {
        {0, true, true}, {0x0002, false, true}, {0x0006, true, true}, {0x0200, false, true}, {0x0100, true, false}};
    for (const auto& [fsType, embed, subset] : cases) {
        const auto font = DalTrueTypeFont::Parse(Patched(source, "OS/2", 8, fsType));
        EXPECT_EQ(std::pair(font->CanEmbed(), font->CanSubset()), std::pair(embed, subset)) << fsType;
    }
}

TEST(TrueType, ASubsetHoldsItsCharactersInOrder)
{
    EXPECT_EQ(AskFontTools(InstalledFont("Liberation Sans"), {'A', 'B'}, R"(
import re, struct
raw, cmap = open('subset.ttf', 'rb').read(), font.reader['cmap']
print(font['maxp'].numGlyphs, struct.unpack('>4H', cmap[36:44]), struct.unpack('>4H', cmap[26:34]))
print(struct.unpack('>4H', cmap[44:52]), '%X' % (sum(struct.unpack('>%dI' % (len(raw) / 4), raw)) % 2**32))
print(re.sub('^[A-Z]{6}', 'TAG', font['name'].getName(6, 3, 1).toUnicode()), max(n.nameID for n in font['name'].names))
print(font['head'].indexToLocFormat, len(font.reader['OS/2']) == len(source.reader['OS/2']))
)"),
        "5 (1, 32, 65, 65535) (1, 32, 66, 65535)\n(0, 65506, 65474, 1) B1B0AFBA\nTAG+LiberationSans 7\n1 True\n");
}

// The accents of DejaVu's capitals are glyphs that no character leads to.
TEST(TrueType, ASubsetDrawsComposedGlyphsAsItsSourceDoes)
{
    std::set<char16_t> used;
    for (char16_t character = 0xC0; character < 0x180; ++character) used.insert(character);
    EXPECT_EQ(AskFontTools(InstalledFont("DejaVu Sans"), used, R"(
def shape(font, code):
    name = font.getBestCmap()[code]
    return list(font['glyf'][name].getCoordinates(font['glyf'])[0]), font['hmtx'][name]
print([code for code in range(0xC0, 0x180) if shape(font, code) != shape(source, code)])
print(ord('e') in font.getBestCmap(), font['maxp'].numGlyphs > len(font.getBestCmap()) + 1)
)"),
        "[]\nTrue True\n");
}

TEST(TrueType, AFontOfSymbolsStaysOneInItsSubset)
{
    const std::string source =
        Patched(SubsetTrueTypeFont(InstalledFont("DejaVu Sans"), {0xF001}).value(), "cmap", 6, 0);
    const auto subset = DalTrueTypeFont::Parse(SubsetTrueTypeFont(source, {0xF001}).value());
    EXPECT_EQ(DalFont(subset, {}).GetCharset(), symbolCharset);
    EXPECT_EQ(subset->GlyphIndex(1, symbolCharset), 3);
}

TEST(TrueType, DamageIsRefusedOrHarmless)
{
    const std::set<char16_t> used{'A', u'\u00E9', u'\u01FA'};
    const std::string source = SubsetTrueTypeFont(InstalledFont("Liberation Sans"), used).value();
    for (size_t size = 0; size < source.size() - 200; size += 101)
        EXPECT_FALSE(DalTrueTypeFont::Parse(source.substr(0, size)));
    EXPECT_FALSE(DalTrueTypeFont::Parse(Patched(source, "head", 18, 0))); // no units in an em

    const auto file = TrueTypeFile::Read(source);
    std::vector<std::string_view> targets{std::string_view(source).substr(0, 220)};
    for (const char* tag : {"cmap", "glyf", "head", "hhea", "loca", "maxp", "name"})
        targets.push_back(file->Table(tag).bytes);
    std::mt19937 random(1);
    for (size_t round = 0; round < 400; ++round) {
        std::string damaged = source;
        const std::string_view target = targets[round % targets.size()];
        for (int i = 0; i < 6; ++i) damaged[target.data() - source.data() + random() % target.size()] = random();
        const auto font = DalTrueTypeFont::Parse(damaged);
        if (!font) continue;
        DalFont(font, {.faceName = "", .height = INT32_MIN}).GetTextExtent("A\xE9");
        EXPECT_LT(SubsetTrueTypeFont(damaged, used).value_or("").size(), 100000) << round;
    }
}

}
}
