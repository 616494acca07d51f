#include "pagelib/devices/fonts/VfmFile.h"
#include "pagelib/base/Ascii.h"
#include <concepts>

namespace tyx {
namespace {

constexpr uint8_t majorVersion = 2, minorVersion = 0;
constexpr size_t recordSize = 22;

// Numbers are little-endian, a flag takes 32 bits, and a text follows its length.
struct Reader {
    std::string_view rest;
    bool good = true;

    std::string_view Take(size_t count)
    {
        if (count > rest.size()) good = false;
        if (!good) return {};
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(count);
        return taken;
    }
    template <std::integral Number> void Field(Number& number)
    {
        const std::string_view bytes = Take(std::same_as<Number, bool> ? 4 : sizeof number);
        uint32_t value = 0;
        for (size_t i = 0; i < bytes.size(); ++i) value |= uint32_t(uint8_t(bytes[i])) << 8 * i;
        number = Number(value);
    }
    void Field(std::string& text)
    {
        uint32_t length = 0;
        Field(length);
        text = Take(length);
    }
    void operator()(auto&... fields) { (Field(fields), ...); }
};

struct Writer {
    std::string bytes;

    template <std::integral Number> void Field(Number number)
    {
        const size_t size = std::same_as<Number, bool> ? 4 : sizeof number;
        for (size_t i = 0; i < size; ++i) bytes += char(uint32_t(number) >> 8 * i);
    }
    void Field(const std::string& text)
    {
        Field(uint32_t(text.size()));
        bytes += text;
    }
    void operator()(const auto&... fields) { (Field(fields), ...); }
};

void TransferDescription(auto& transfer, auto& font)
{
    std::string afmVersion, version, notice; // not kept
    int32_t reserved = 0;
    transfer(afmVersion, font.fontName, font.fullName, font.familyName, font.weight);
    transfer(font.bbox[0], font.bbox[1], font.bbox[2], font.bbox[3], version, notice, font.encodingScheme);
    transfer(font.capHeight, font.ascent, font.descent, font.italicAngle, reserved, font.isFixedPitch);
    transfer(font.underlineThickness, font.underlinePosition, font.strikeoutSize, font.strikeoutPosition);
    transfer(font.subscriptXSize, font.subscriptYSize, font.subscriptXOffset, font.subscriptYOffset);
    transfer(font.superscriptXSize, font.superscriptYSize, font.superscriptXOffset, font.superscriptYOffset);
    transfer(font.internalLeading, font.externalLeading, font.bold, font.italic, font.symbolic);
}

void TransferCharacter(auto& transfer, auto& it)
{
    transfer(it.code, it.unicode, it.width, it.widthY, it.a, it.b, it.c, it.llx, it.lly, it.urx, it.ury);
}

}

std::optional<VfmFile> VfmFile::Read(std::string_view bytes)
{
    Reader read{bytes};
    std::string signature;
    uint8_t major = 0, minor = 0;
    read(signature, major, minor);
    if (!EqualIgnoringCase(signature, "VFM") || major != majorVersion || minor != minorVersion) return {};

    VfmFile file;
    uint32_t count = 0;
    TransferDescription(read, file.description);
    read(count);
    if (!read.good || count > read.rest.size() / recordSize) return {};
    file.characters.resize(count);
    for (VCharacterDetails& character : file.characters) TransferCharacter(read, character);
    return file;
}

std::string VfmFile::Write() const
{
    Writer write;
    write(std::string("VFM"), majorVersion, minorVersion);
    TransferDescription(write, description);
    write(uint32_t(characters.size()));
    for (const VCharacterDetails& character : characters) TransferCharacter(write, character);
    return write.bytes;
}

}
