#include "pagelib/base/CodePage.h"
#include <algorithm>
#include <cstdint>
#include <iconv.h>

namespace tyx {

namespace {

const char* EncodingOf(int charset)
{
    static constexpr std::pair<int, const char*> encodings[] = {{symbolCharset, "ISO-8859-1"},
        {77, "MACINTOSH"},
        {128, "CP932"},
        {134, "CP936"},
        {136, "CP950"},
        {161, "CP1253"},
        {162, "CP1254"},
        {163, "CP1258"},
        {177, "CP1255"},
        {178, "CP1256"},
        {186, "CP1257"},
        {204, "CP1251"},
        {222, "CP874"},
        {238, "CP1250"},
        {255, "CP850"}};
    for (const auto& [known, encoding] : encodings)
        if (known == charset) return encoding;
    return "CP1252";
}

class Converter {
public:
    Converter(const char* from, const char* to) : handle(iconv_open(to, from)) {}
    Converter(const Converter&) = delete;
    ~Converter()
    {
        if (IsOpen()) iconv_close(handle);
    }

    /// Takes from the text all that comes before the first character that it cannot convert.
    std::string Convert(std::string_view& text)
    {
        if (!IsOpen() || text.empty()) return {};
        std::string result(4 * text.size(), '\0');
        char *in = const_cast<char*>(text.data()), *out = result.data();
        std::size_t inLeft = text.size(), outLeft = result.size();
        iconv(handle, &in, &inLeft, &out, &outLeft);
        iconv(handle, nullptr, nullptr, &out, &outLeft); // some encodings hold a letter back, waiting for its accent
        text.remove_prefix(text.size() - inLeft);
        result.resize(result.size() - outLeft);
        return result;
    }

private:
    bool IsOpen() const { return std::intptr_t(handle) != -1; }

    iconv_t handle;
};

std::string Recoded(std::string_view text, const char* from, const char* to)
{
    const bool fromUtf8 = std::string_view(from) == "UTF-8";
    Converter converter(from, to);
    std::string result = converter.Convert(text);
    while (!text.empty()) {
        do text.remove_prefix(1);
        while (fromUtf8 && !text.empty() && (text[0] & 0xC0) == 0x80);
        result += '?' + converter.Convert(text);
    }
    return result;
}

bool IsAscii(std::string_view text)
{
    return std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; });
}

}

UnicodeTable UnicodeTableOf(const char* encoding)
{
    Converter converter(encoding, "UTF-16LE");
    UnicodeTable table{};
    for (int code = 0; code < 256; ++code) {
        const char byte = char(code);
        std::string_view text(&byte, 1);
        const std::string unit = converter.Convert(text);
        if (unit.size() == 2) table[code] = char16_t(std::uint8_t(unit[0]) | std::uint8_t(unit[1]) << 8);
    }
    return table;
}

std::string CharsetToUtf8(std::string_view text, int charset)
{
    return IsAscii(text) ? std::string(text) : Recoded(text, EncodingOf(charset), "UTF-8");
}

std::string Utf8ToCharset(std::string_view utf8, int charset)
{
    return IsAscii(utf8) ? std::string(utf8) : Recoded(utf8, "UTF-8", EncodingOf(charset));
}

}
