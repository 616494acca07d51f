#include "pagelib/devices/fonts/DalAFMFont.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/FontFile.h"
#include "pagelib/devices/fonts/StandardFonts.h"

namespace tyx {
namespace {

std::optional<VfmFile> ReadMetrics(std::string_view fileName)
{
    for (const BuiltInFile& file : builtInMetricFiles)
        if (EqualIgnoringCase(file.name, fileName)) return VfmFile::Read(file.bytes);
    return VfmFile::Read(ReadFontFile(std::string(fileName)));
}

}

std::shared_ptr<const DalAFMFont> DalAFMFont::Load(std::string_view fileName)
{
    auto file = ReadMetrics(fileName);
    return file ? std::make_shared<DalAFMFont>(std::move(*file)) : nullptr;
}

DalAFMFont::DalAFMFont(VfmFile file) : characters(std::move(file.characters))
{
    description = std::move(file.description);
}

DalBinaryFont::Widths DalAFMFont::MeasureCharacters(uint8_t charset) const
{
    Widths widths;
    for (int code = 0; code < 256; ++code) {
        const VCharacterDetails* character = Find(code, charset);
        if (!character) continue;
        widths.advance[code] = character->width;
        widths.abc[code] = {character->a, character->b, character->c};
    }
    return widths;
}

const VCharacterDetails* DalAFMFont::Find(uint8_t code, uint8_t charset) const
{
    if (charset == symbolCharset) {
        const auto found = std::ranges::find(characters, code, &VCharacterDetails::code);
        return found == characters.end() ? nullptr : &*found;
    }
    const uint16_t unicode = GlyphCharacter(code, charset);
    const auto found = std::ranges::lower_bound(characters, unicode, {}, &VCharacterDetails::unicode);
    return unicode != 0 && found != characters.end() && found->unicode == unicode ? &*found : nullptr;
}

}
