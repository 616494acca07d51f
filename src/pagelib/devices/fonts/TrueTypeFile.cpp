#include "pagelib/devices/fonts/TrueTypeFile.h"
#include <algorithm>

namespace tyx {

std::optional<CharacterMap> CharacterMap::Read(FontBytes cmap)
{
    if (cmap.U16(0) != 0) return {};
    CharacterMap map;
    FontBytes chosen;
    for (size_t i = 0, at = 4; i < cmap.U16(2) && cmap.Holds(at, 8); ++i, at += 8) {
        const int platform = cmap.U16(at), encoding = cmap.U16(at + 2);
        const FontBytes subtable = cmap.From(cmap.U32(at + 4));
        const bool usable = platform == 0 ? subtable.U16(0) == 4 : platform == 3 && encoding <= 1;
        if (!usable) continue;
        chosen = subtable;
        map.symbolic = platform == 3 && encoding == 0;
    }
    const size_t length = std::min<size_t>(chosen.U16(2), chosen.Size()), segments = chosen.U16(6) / 2;
    if (chosen.U16(0) != 4 || segments == 0 || length < 16 + 8 * segments) return {};
    map.subtable = chosen.Part(0, length).bytes;
    return map;
}

uint16_t CharacterMap::GlyphOf(char16_t character) const
{
    const FontBytes table{subtable};
    const size_t arraySize = table.U16(6) & ~1;
    const size_t ends = 14, starts = ends + arraySize + 2, deltas = starts + arraySize, ranges = deltas + arraySize;

    size_t low = 0, high = arraySize / 2;
    while (low < high) {
        const size_t middle = (low + high) / 2;
        if (table.U16(ends + 2 * middle) < character) low = middle + 1;
        else high = middle;
    }
    const size_t segment = 2 * low;
    const uint16_t start = table.U16(starts + segment), delta = table.U16(deltas + segment);
    if (segment == arraySize || start > character) return 0;

    const size_t rangeOffset = table.U16(ranges + segment);
    if (rangeOffset == 0) return character + delta;
    const uint16_t glyph = table.U16(ranges + segment + rangeOffset + 2 * (character - start));
    return glyph == 0 ? 0 : glyph + delta;
}

std::optional<TrueTypeFile> TrueTypeFile::Read(std::string_view bytes)
{
    const FontBytes whole{bytes};
    const size_t count = whole.U16(4);
    if (whole.U32(0) != version || !whole.Holds(12, 16 * count)) return {};

    TrueTypeFile file;
    for (size_t at = 12; at < 12 + 16 * count; at += 16)
        file.tables[bytes.substr(at, 4)] = whole.Part(whole.U32(at + 8), whole.U32(at + 12));
    file.head = file.Table("head");
    file.hhea = file.Table("hhea");
    file.hmtx = file.Table("hmtx");
    file.maxp = file.Table("maxp");
    file.loca = file.Table("loca");
    file.glyf = file.Table("glyf");

    auto charMap = CharacterMap::Read(file.Table("cmap"));
    if (!charMap || !file.IsComplete() || !file.AreGlyphsInOrder()) return {};
    file.charMap = std::move(*charMap);
    return file;
}

bool TrueTypeFile::IsComplete() const
{
    const FontBytes name = Table("name");
    const int unitsPerEm = head.U16(18);
    return head.Size() >= 54 && head.U32(0) == version && unitsPerEm > 0 && hhea.Size() >= 36 && maxp.Size() >= 32 &&
           GetGlyphCount() > 0 && GetMetricsCount() > 0 && hmtx.Size() >= 4 * GetMetricsCount() &&
           loca.Size() >= (GetGlyphCount() + 1) * (HasLongOffsets() ? 4 : 2) && glyf.Size() > 0 &&
           Table("post").Size() >= 32 && name.U16(0) == 0 && name.Holds(6, 12 * size_t(name.U16(2)));
}

FontBytes TrueTypeFile::Table(std::string_view tag) const
{
    const auto found = tables.find(tag);
    return found == tables.end() ? FontBytes{} : found->second;
}

std::vector<TrueTypeFile::Name> TrueTypeFile::GetNames() const
{
    const FontBytes table = Table("name"), storage = table.From(table.U16(4));
    std::vector<Name> names;
    for (size_t at = 6; names.size() < table.U16(2); at += 12) {
        const FontBytes text = storage.Part(table.U16(at + 10), table.U16(at + 8));
        names.push_back({table.U16(at), table.U16(at + 2), table.U16(at + 4), table.U16(at + 6), text.bytes});
    }
    return names;
}

// Glyphs that overlap could make a subset many times larger than its font.
bool TrueTypeFile::AreGlyphsInOrder() const
{
    for (size_t glyph = 0; glyph < GetGlyphCount(); ++glyph)
        if (OffsetOf(glyph) > OffsetOf(glyph + 1)) return false;
    return true;
}

FontBytes TrueTypeFile::GetGlyph(size_t glyph) const
{
    if (glyph >= GetGlyphCount()) return {};
    return glyf.Part(OffsetOf(glyph), OffsetOf(glyph + 1) - OffsetOf(glyph));
}

TrueTypeFile::HorizontalMetrics TrueTypeFile::GetMetrics(size_t glyph) const
{
    const size_t pairs = GetMetricsCount();
    if (glyph < pairs) return {hmtx.U16(4 * glyph), hmtx.S16(4 * glyph + 2)};
    return {hmtx.U16(4 * (pairs - 1)), hmtx.S16(4 * pairs + 2 * (glyph - pairs))};
}

}
