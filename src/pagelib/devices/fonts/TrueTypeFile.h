#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tyx {

/// A piece of a TrueType file, whose numbers are big-endian. What lies outside it reads as 0, or as empty.
struct FontBytes {
    std::string_view bytes;

    size_t Size() const { return bytes.size(); }
    bool Holds(size_t at, size_t count) const { return at <= Size() && count <= Size() - at; }
    FontBytes Part(size_t at, size_t count) const { return {Holds(at, count) ? bytes.substr(at, count) : ""}; }
    FontBytes From(size_t at) const { return Part(at, Size() - at); }
    uint16_t U16(size_t at) const { return Holds(at, 2) ? uint8_t(bytes[at]) << 8 | uint8_t(bytes[at + 1]) : 0; }
    int16_t S16(size_t at) const { return int16_t(U16(at)); }
    uint32_t U32(size_t at) const { return uint32_t(U16(at)) << 16 | U16(at + 2); }
};

/// A character map of format 4: from Unicode values to glyphs.
class CharacterMap {
public:
    static std::optional<CharacterMap> Read(FontBytes cmap);

    uint16_t GlyphOf(char16_t character) const; // 0 when it has none
    bool IsSymbolic() const { return symbolic; }
    size_t GetMemorySize() const { return subtable.size(); }

private:
    std::string subtable;
    bool symbolic = false;
};

/// A view on the tables of a TrueType file, checked so far that every glyph can be asked for.
class TrueTypeFile {
public:
    struct HorizontalMetrics {
        uint16_t advance;
        int16_t leftSideBearing;
    };
    struct Name {
        uint16_t platform, encoding, language, id;
        std::string_view text;

        bool IsUtf16() const { return platform == 0 || platform == 3; }
    };

    static constexpr uint32_t version = 0x00010000;

    static std::optional<TrueTypeFile> Read(std::string_view bytes); // which must outlive it

    FontBytes Table(std::string_view tag) const; // empty when it is missing
    const CharacterMap& GetCharacterMap() const { return charMap; }
    std::vector<Name> GetNames() const;
    size_t GetGlyphCount() const { return maxp.U16(4); }
    FontBytes GetGlyph(size_t glyph) const; // empty without an outline, or when it lies outside its table
    HorizontalMetrics GetMetrics(size_t glyph) const;

private:
    bool IsComplete() const;
    bool AreGlyphsInOrder() const;
    bool HasLongOffsets() const { return head.U16(50) != 0; }
    size_t OffsetOf(size_t glyph) const { return HasLongOffsets() ? loca.U32(4 * glyph) : 2 * loca.U16(2 * glyph); }
    size_t GetMetricsCount() const { return hhea.U16(34); }

    std::map<std::string_view, FontBytes> tables;
    FontBytes head, hhea, hmtx, maxp, loca, glyf;
    CharacterMap charMap;
};

}
