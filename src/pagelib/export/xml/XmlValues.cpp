#include "pagelib/export/xml/XmlValues.h"
#include <algorithm>
#include <array>
#include <charconv>

namespace tyx {

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr auto sextets = [] {
    std::array<signed char, 256> values;
    values.fill(-1);
    for (std::size_t i = 0; i < alphabet.size(); ++i) values[alphabet[i]] = char(i);
    return values;
}();

/// Takes blanks and a sign from the text.
int TakeSign(std::string_view& text)
{
    while (!text.empty() && (text[0] == ' ' || (text[0] >= '\t' && text[0] <= '\r'))) text.remove_prefix(1);
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    return isNegative ? -1 : 1;
}

}

XmlNumber::XmlNumber(double value, int decimals)
    : size(std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr - digits)
{}

XmlNumber XmlNumber::Hex(std::uint32_t value)
{
    XmlNumber number;
    char* const behindPrefix = std::copy_n("0x", 2, number.digits);
    number.size = std::to_chars(behindPrefix, std::end(number.digits), value, 16).ptr - number.digits;
    return number;
}

void XmlNumber::SetInteger(std::int64_t value) { size = std::to_chars(digits, std::end(digits), value).ptr - digits; }

std::optional<std::int64_t> ParseXmlInteger(std::string_view text)
{
    const bool isHex = text.starts_with("0x") || text.starts_with("0X");
    if (isHex) text.remove_prefix(2);
    if (text.empty()) return 0;
    const int sign = TakeSign(text);
    std::uint32_t value = UINT32_MAX; // stays so when the digits are too many
    const auto [end, error] = std::from_chars(text.begin(), text.end(), value, isHex ? 16 : 10);
    if (error == std::errc::invalid_argument || end != text.end()) return {};
    return sign * std::int64_t(value);
}

std::optional<double> ParseXmlDouble(std::string_view text)
{
    if (text.empty()) return 0;
    const int sign = TakeSign(text);
    double value = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), value);
    if (error != std::errc() || end != text.end() || text.starts_with('-')) return {};
    return sign * value;
}

std::string Base64Encode(std::string_view bytes)
{
    constexpr int groupsPerLine = 19;
    std::string text;
    text.reserve(bytes.size() / 57 * 77 + 77);
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        const std::size_t count = std::min<std::size_t>(bytes.size() - at, 3);
        std::uint32_t bits = 0;
        for (std::size_t i = 0; i < count; ++i) bits |= std::uint8_t(bytes[at + i]) << (16 - 8 * i);
        for (std::size_t i = 0; i < 4; ++i) text += i <= count ? alphabet[bits >> (18 - 6 * i) & 63] : '=';
        if (at / 3 % groupsPerLine == groupsPerLine - 1) text += '\n';
    }
    return text;
}

std::optional<std::string> Base64Decode(std::string_view text)
{
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    while (!text.empty()) {
        if (text.size() < 4) return {};
        const int count = text[3] != '=' ? 3 : text[2] != '=' ? 2 : 1;
        std::uint32_t bits = 0;
        for (int i = 0; i <= count; ++i) {
            const int sextet = sextets[std::uint8_t(text[i])];
            if (sextet < 0) return {};
            bits |= sextet << (18 - 6 * i);
        }
        for (int i = 0; i < count; ++i) bytes += char(bits >> (16 - 8 * i));
        text.remove_prefix(text.substr(4).starts_with('\n') ? 5 : 4);
    }
    return bytes;
}

}
