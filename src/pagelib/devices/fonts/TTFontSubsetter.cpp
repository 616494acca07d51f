#include "pagelib/devices/fonts/TTFontSubsetter.h"
#include "pagelib/devices/fonts/TrueTypeFile.h"
#include <algorithm>
#include <bit>

namespace tyx {
namespace {

constexpr size_t tableCount = 13, directorySize = 12 + 16 * tableCount;
constexpr char16_t lastCode = 0xFFFF; // closes every character map, and is no character

void Put16(std::string& bytes, uint16_t value) { bytes += {char(value >> 8), char(value)}; }

void Put32(std::string& bytes, uint32_t value)
{
    Put16(bytes, value >> 16);
    Put16(bytes, value);
}

void Set16(std::string& bytes, size_t at, uint16_t value)
{
    bytes[at] = char(value >> 8);
    bytes[at + 1] = char(value);
}

void Set32(std::string& bytes, size_t at, uint32_t value)
{
    Set16(bytes, at, value >> 16);
    Set16(bytes, at + 2, value);
}

void Pad(std::string& bytes) { bytes.resize((bytes.size() + 3) / 4 * 4); }

uint32_t Checksum(FontBytes padded)
{
    uint32_t sum = 0;
    for (size_t at = 0; at < padded.Size(); at += 4) sum += padded.U32(at);
    return sum;
}

/// The three numbers with which the format prepares a binary search.
void PutSearchFields(std::string& bytes, size_t count, size_t entrySize)
{
    const size_t searchRange = std::bit_floor(count) * entrySize;
    Put16(bytes, searchRange);
    Put16(bytes, std::bit_width(count) - 1);
    Put16(bytes, count * entrySize - searchRange);
}

/// Where a composite glyph names the glyphs that it is made of.
std::vector<size_t> ComponentPlaces(FontBytes glyph)
{
    enum { WordArguments = 0x01, OneScale = 0x08, MoreFollow = 0x20, TwoScales = 0x40, FourScales = 0x80 };
    std::vector<size_t> places;
    if (glyph.S16(0) >= 0) return places;
    for (size_t at = 10; glyph.Holds(at, 4);) {
        const int flags = glyph.U16(at);
        places.push_back(at + 2);
        if (!(flags & MoreFollow)) break;
        at += (flags & WordArguments ? 8 : 6) + (flags & OneScale        ? 2
                                                    : flags & TwoScales  ? 4
                                                    : flags & FourScales ? 8
                                                                         : 0);
    }
    return places;
}

class TTFontSubsetter {
public:
    TTFontSubsetter(const TrueTypeFile& source, std::set<char16_t> used);
    std::optional<std::string> GetResult() const;

private:
    uint16_t Existing(uint16_t glyph) const { return glyph < source.GetGlyphCount() ? glyph : 0; }
    uint16_t GlyphOf(char16_t code) const { return Existing(source.GetCharacterMap().GlyphOf(code)); }
    std::set<uint16_t> FindComponents() const;
    std::pair<std::string, std::string> MakeGlyfAndLoca() const;
    std::string MakeCmap() const;
    std::string MakeHmtx() const;
    std::optional<std::string> MakeName() const;
    std::string MakeTag() const;
    std::string MakeOs2() const;
    std::string Copy(std::string_view tag) const { return std::string(source.Table(tag).bytes); }
    std::string CopyWith(std::string_view tag, size_t size, size_t at, uint16_t value) const;

    const TrueTypeFile& source;
    std::set<char16_t> codes;     // glyph 1 is that of the first
    std::vector<uint16_t> glyphs; // the source's glyph for each new one
};

TTFontSubsetter::TTFontSubsetter(const TrueTypeFile& source, std::set<char16_t> used)
    : source(source), codes(std::move(used))
{
    codes.insert({1, ' '});
    codes.erase(0);
    codes.erase(lastCode);

    std::set<uint16_t> withoutCode = FindComponents();
    for (char16_t code = 1; code < lastCode && !withoutCode.empty(); ++code)
        if (withoutCode.erase(GlyphOf(code))) codes.insert(code);

    glyphs.push_back(0);
    for (char16_t code : codes) glyphs.push_back(GlyphOf(code));
    glyphs.insert(glyphs.end(), withoutCode.begin(), withoutCode.end());
}

std::set<uint16_t> TTFontSubsetter::FindComponents() const
{
    std::vector<uint16_t> waiting{0};
    for (char16_t code : codes) waiting.push_back(GlyphOf(code));
    std::set<uint16_t> components;
    while (!waiting.empty()) {
        const FontBytes glyph = source.GetGlyph(waiting.back());
        waiting.pop_back();
        for (size_t place : ComponentPlaces(glyph)) {
            const uint16_t component = Existing(glyph.U16(place));
            if (component != 0 && components.insert(component).second) waiting.push_back(component);
        }
    }
    return components;
}

std::pair<std::string, std::string> TTFontSubsetter::MakeGlyfAndLoca() const
{
    std::map<uint16_t, uint16_t> newGlyphOf;
    for (size_t i = 0; i < glyphs.size(); ++i) newGlyphOf.emplace(glyphs[i], i);

    std::string glyf, loca;
    for (size_t i = 0; i < glyphs.size(); ++i) {
        const size_t start = glyf.size();
        Put32(loca, start);
        if (i > 0 && glyphs[i] == 0) continue; // a code that the font does not have
        const FontBytes glyph = source.GetGlyph(glyphs[i]);
        glyf += glyph.bytes;
        for (size_t place : ComponentPlaces(glyph)) Set16(glyf, start + place, newGlyphOf[Existing(glyph.U16(place))]);
        Pad(glyf);
    }
    Put32(loca, glyf.size());
    return {glyf, loca};
}

std::string TTFontSubsetter::MakeCmap() const
{
    struct Segment {
        uint16_t start, end, delta;
    };
    std::vector<Segment> segments;
    uint16_t glyph = 0;
    for (uint16_t code : codes) {
        ++glyph;
        if (!segments.empty() && segments.back().end + 1 == code) ++segments.back().end;
        else segments.push_back({code, code, uint16_t(glyph - code)});
    }
    segments.push_back({lastCode, lastCode, 1});

    std::string cmap;
    for (int field : {0, 1, 3, source.GetCharacterMap().IsSymbolic() ? 0 : 1, 0, 12}) Put16(cmap, field);
    const int count = segments.size();
    for (int field : {4, 16 + 8 * count, 0, 2 * count}) Put16(cmap, field);
    PutSearchFields(cmap, count, 2);
    for (const Segment& segment : segments) Put16(cmap, segment.end);
    Put16(cmap, 0);
    for (const Segment& segment : segments) Put16(cmap, segment.start);
    for (const Segment& segment : segments) Put16(cmap, segment.delta);
    cmap.append(2 * count, '\0');
    return cmap;
}

std::string TTFontSubsetter::MakeHmtx() const
{
    std::string hmtx;
    for (uint16_t glyph : glyphs) {
        const auto metrics = source.GetMetrics(glyph);
        Put16(hmtx, metrics.advance);
        Put16(hmtx, metrics.leftSideBearing);
    }
    return hmtx;
}

// Subsets of one font must differ in their tags; drawn from the characters, the same document gets the same again.
std::string TTFontSubsetter::MakeTag() const
{
    size_t hash = std::hash<std::u16string>()({codes.begin(), codes.end()});
    std::string tag;
    for (; tag.size() < 6; hash /= 26) tag += char('A' + hash % 26);
    return tag + '+';
}

std::optional<std::string> TTFontSubsetter::MakeName() const
{
    auto names = source.GetNames();
    std::erase_if(names, [](const auto& name) { return name.id > 7; });
    const std::string tag = MakeTag();
    std::string wideTag, table, storage;
    for (char letter : tag) Put16(wideTag, letter);

    for (size_t field : {size_t(0), names.size(), 6 + 12 * names.size()}) Put16(table, field);
    for (const auto& name : names) {
        const size_t start = storage.size();
        if (name.id == 1 || name.id == 3 || name.id == 4 || name.id == 6) storage += name.IsUtf16() ? wideTag : tag;
        storage += name.text;
        for (uint16_t field : {name.platform, name.encoding, name.language, name.id}) Put16(table, field);
        Put16(table, storage.size() - start);
        Put16(table, start);
        if (std::max(table.size(), storage.size()) > 0xFFFF) return {};
    }
    return table + storage;
}

std::string TTFontSubsetter::MakeOs2() const
{
    constexpr size_t familyClass = 30, panose = 32, panoseSize = 10;
    std::string os2 = Copy("OS/2");
    if (os2.size() < panose + panoseSize) return os2;
    Set16(os2, familyClass, 0);
    return os2.replace(panose, panoseSize, panoseSize, '\1');
}

std::string TTFontSubsetter::CopyWith(std::string_view tag, size_t size, size_t at, uint16_t value) const
{
    std::string table = Copy(tag).substr(0, size);
    Set16(table, at, value);
    return table;
}

std::optional<std::string> TTFontSubsetter::GetResult() const
{
    constexpr size_t checksumAdjustment = 8, offsetFormat = 50, metricsCount = 34, glyphCount = 4;
    const auto name = MakeName();
    if (!name || glyphs.size() > 0xFFFF) return {};
    const auto [glyf, loca] = MakeGlyfAndLoca();
    std::string head = CopyWith("head", 54, offsetFormat, 1), post = Copy("post").substr(0, 32);
    Set32(head, checksumAdjustment, 0);
    Set32(post, 0, 0x00030000); // no glyph names

    const std::pair<std::string_view, std::string> tables[tableCount] = {{"cvt ", Copy("cvt ")},
        {"fpgm", Copy("fpgm")},
        {"glyf", glyf},
        {"post", post},
        {"cmap", MakeCmap()},
        {"hmtx", MakeHmtx()},
        {"loca", loca},
        {"prep", Copy("prep")},
        {"name", *name},
        {"head", head},
        {"hhea", CopyWith("hhea", 36, metricsCount, glyphs.size())},
        {"maxp", CopyWith("maxp", 32, glyphCount, glyphs.size())},
        {"OS/2", MakeOs2()}};

    std::string body;
    std::map<std::string_view, std::string> records;
    for (const auto& [tag, table] : tables) {
        const size_t start = body.size();
        body += table;
        Pad(body);
        for (size_t field : {size_t(Checksum(FontBytes{body}.From(start))), directorySize + start, table.size()})
            Put32(records[tag], field);
    }

    std::string font;
    Put32(font, TrueTypeFile::version);
    Put16(font, tableCount);
    PutSearchFields(font, tableCount, 16);
    for (const auto& [tag, record] : records) font.append(tag).append(record);
    font += body;
    Set32(font, FontBytes{records["head"]}.U32(4) + checksumAdjustment, 0xB1B0AFBA - Checksum({font}));
    return font;
}

}

std::optional<std::string> SubsetTrueTypeFont(std::string_view source, std::set<char16_t> used)
{
    const auto file = TrueTypeFile::Read(source);
    return file ? TTFontSubsetter(*file, std::move(used)).GetResult() : std::nullopt;
}

}
