#pragma once
#include "pagelib/devices/fonts/DalBinaryFont.h"
#include "pagelib/devices/fonts/TrueTypeFile.h"
#include <memory>

namespace tyx {

/// The measures, names and rights of a TrueType font. Its outlines stay in its file until a PDF embeds them.
class DalTrueTypeFont : public DalBinaryFont {
public:
    /// Null for a font that is damaged or of another technology.
    static std::shared_ptr<const DalTrueTypeFont> Load(const std::string& fileName);
    static std::shared_ptr<const DalTrueTypeFont> Parse(std::string_view bytes, std::string fileName = {});
    DalTrueTypeFont(const TrueTypeFile& file, std::string fileName);

    Kind GetKind() const override { return Kind::TrueType; }
    size_t GetMemorySize() const override;
    bool CanEmbed() const override;
    bool CanSubset() const override;
    const std::string& GetFileName() const { return fileName; }
    uint16_t GlyphIndex(uint8_t code, uint8_t charset) const;

private:
    struct Glyph {
        uint16_t advance;
        int16_t xMin, xMax;
    };

    Widths MeasureCharacters(uint8_t charset) const override;

    std::string fileName;
    CharacterMap charMap;
    std::vector<Glyph> glyphs;
    std::optional<uint16_t> fsType; // the rights, when the font states them
};

}
