#include "pagelib/devices/fonts/DalTrueTypeFont.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/FontFile.h"
#include <cmath>

namespace tyx {
namespace {

constexpr size_t os2Size = 78; // of its first version

std::string AnsiOf(FontBytes utf16)
{
    static const UnicodeTable ansi = UnicodeTableOf("CP1252");
    std::string text;
    for (size_t at = 0; utf16.Holds(at, 2); at += 2) {
        const auto found = std::ranges::find(ansi, utf16.U16(at));
        text += found == ansi.end() ? '?' : char(found - ansi.begin());
    }
    return text;
}

void ReadNames(const TrueTypeFile& file, FontDescription& font)
{
    constexpr int unicode = 0, macintosh = 1, windows = 3, macEnglish = 0, windowsEnglish = 1033;
    for (const TrueTypeFile::Name& name : file.GetNames()) {
        std::string* text = name.id == 1   ? &font.familyName
                            : name.id == 4 ? &font.fullName
                            : name.id == 6 ? &font.fontName
                                           : nullptr;
        if (!text) continue;
        if (name.platform == unicode || (name.platform == windows && name.language == windowsEnglish))
            *text = AnsiOf({name.text});
        else if (name.platform == macintosh && name.language == macEnglish) *text = name.text;
    }
}

void ReadHeadAndPost(FontBytes head, FontBytes post, FontDescription& font)
{
    font.unitsPerEm = head.U16(18);
    font.bbox = {head.S16(36), head.S16(38), head.S16(40), head.S16(42)};
    font.bold = head.U16(44) & 1;
    font.italic = head.U16(44) & 2;
    font.italicAngle = std::lround(int32_t(post.U32(4)) / 65536.0);
    font.underlinePosition = post.S16(8);
    font.underlineThickness = post.S16(10);
    font.isFixedPitch = post.U32(12) != 0;
}

void ReadVerticalMetrics(FontBytes hhea, FontBytes os2, FontDescription& font)
{
    const int ascender = hhea.S16(4), descender = hhea.S16(6), lineGap = hhea.S16(8);
    font.ascent = os2.Size() >= os2Size ? os2.U16(74) : ascender;
    font.descent = os2.Size() >= os2Size ? os2.U16(76) : -descender;
    font.internalLeading = font.ascent + font.descent - font.unitsPerEm;
    font.externalLeading = std::max(lineGap + ascender - descender - font.ascent - font.descent, 0);
    font.capHeight = os2.S16(88);

    size_t at = 10;
    for (int32_t* field : {&font.subscriptXSize,
             &font.subscriptYSize,
             &font.subscriptXOffset,
             &font.subscriptYOffset,
             &font.superscriptXSize,
             &font.superscriptYSize,
             &font.superscriptXOffset,
             &font.superscriptYOffset,
             &font.strikeoutSize,
             &font.strikeoutPosition}) {
        *field = os2.S16(at);
        at += 2;
    }
}

}

std::shared_ptr<const DalTrueTypeFont> DalTrueTypeFont::Load(const std::string& fileName)
{
    return Parse(ReadFontFile(fileName), fileName);
}

std::shared_ptr<const DalTrueTypeFont> DalTrueTypeFont::Parse(std::string_view bytes, std::string fileName)
{
    const auto file = TrueTypeFile::Read(bytes);
    return file ? std::make_shared<DalTrueTypeFont>(*file, std::move(fileName)) : nullptr;
}

DalTrueTypeFont::DalTrueTypeFont(const TrueTypeFile& file, std::string fileName)
    : fileName(std::move(fileName)), charMap(file.GetCharacterMap())
{
    const FontBytes os2 = file.Table("OS/2");
    ReadNames(file, description);
    ReadHeadAndPost(file.Table("head"), file.Table("post"), description);
    ReadVerticalMetrics(file.Table("hhea"), os2, description);
    description.symbolic = charMap.IsSymbolic();
    if (os2.Size() >= os2Size) fsType = os2.U16(8);

    glyphs.reserve(file.GetGlyphCount());
    for (size_t glyph = 0; glyph < file.GetGlyphCount(); ++glyph) {
        const FontBytes outline = file.GetGlyph(glyph);
        glyphs.push_back({file.GetMetrics(glyph).advance, outline.S16(2), outline.S16(6)});
    }
}

size_t DalTrueTypeFont::GetMemorySize() const { return charMap.GetMemorySize() + glyphs.size() * sizeof(Glyph); }

bool DalTrueTypeFont::CanEmbed() const
{
    constexpr int restricted = 0x0002, printOrEdit = 0x000C, bitmapsOnly = 0x0200;
    return fsType && (!(*fsType & restricted) || *fsType & printOrEdit) && !(*fsType & bitmapsOnly);
}

bool DalTrueTypeFont::CanSubset() const
{
    constexpr int wholeOnly = 0x0100;
    return fsType && !(*fsType & wholeOnly);
}

uint16_t DalTrueTypeFont::GlyphIndex(uint8_t code, uint8_t charset) const
{
    const uint16_t glyph = charMap.GlyphOf(GlyphCharacter(code, charset));
    return glyph < glyphs.size() ? glyph : 0;
}

DalBinaryFont::Widths DalTrueTypeFont::MeasureCharacters(uint8_t charset) const
{
    Widths widths;
    for (int code = 0; code < 256; ++code) {
        const Glyph& glyph = glyphs[GlyphIndex(code, charset)];
        widths.advance[code] = glyph.advance;
        widths.abc[code] = {glyph.xMin, glyph.xMax - glyph.xMin, glyph.advance - glyph.xMax};
    }
    return widths;
}

}
