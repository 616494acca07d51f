#include "pagelib/devices/pdf/PdfOutput.h"
#include "pagelib/base/CodePage.h"
#include "pagelib/devices/pdf/DalPDFEncryptionDictionary.h"
#include <utility>
#include <zlib.h>

namespace tyx {

namespace {

/// PDF's own encoding of texts differs from Windows-1252 between 0x80 and 0xA0: such a text becomes UTF-16.
std::string AsTextString(std::string_view text)
{
    if (std::ranges::none_of(text, [](uint8_t byte) { return byte >= 0x80 && byte <= 0xA0; })) return std::string(text);
    static const UnicodeTable ansi = UnicodeTableOf("CP1252");
    std::string utf16 = "\xFE\xFF";
    for (uint8_t byte : text) {
        const char16_t character = ansi[byte] ? ansi[byte] : u'?';
        utf16 += {char(character >> 8), char(character)};
    }
    return utf16;
}

std::string Deflated(std::string_view data)
{
    uLongf size = compressBound(data.size());
    std::string packed(size, '\0');
    const auto source = reinterpret_cast<const Bytef*>(data.data());
    if (compress(reinterpret_cast<Bytef*>(packed.data()), &size, source, data.size()) != Z_OK) throw std::bad_alloc();
    packed.resize(size);
    return packed;
}

}

void PdfObjectText::WriteString(std::string_view key, std::string_view text)
{
    Line(key, Literal{Encipher(AsTextString(text))});
}

std::string PdfObjectText::Encipher(std::string data) const
{
    if (coding.encryption) return coding.encryption->Encipher(std::move(data), number);
    return data;
}

std::string PdfObjectText::Pack(std::string_view data) const
{
    return Encipher(coding.compression ? Deflated(data) : std::string(data));
}

std::string PdfObjectText::Length(std::string_view packed)
{
    PdfText entry;
    entry.Line("/Length", Digits{std::ssize(packed)});
    return entry.bytes;
}

void PdfObjectText::EndWithImageData(std::string data)
{
    imageData = Encipher(std::move(data));
    *this << Length(imageData) << ">>\nstream\n";
}

void PdfOutput::Write(std::string_view text)
{
    stream.WriteText(text);
    position += text.size();
}

void PdfOutput::Write(const DalPDFObject& object)
{
    if (!stream.IsGood()) return;
    PdfObjectText text(coding, object.number);
    text.Line(object.number, "0 obj");
    object.Write(text);
    const int64_t start = position;
    if (!text.imageData.empty()) {
        Write(std::exchange(text.bytes, "endstream\n"));
        Write(text.imageData);
    }
    text.Line("endobj");
    Write(text.bytes);
    if (object.number >= std::ssize(places)) places.resize(object.number + 1);
    places[object.number] = {start, position - start};
}

}
