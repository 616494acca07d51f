#include "pagelib/devices/pdf/PdfText.h"
#include <cmath>

namespace tyx {

PdfText& PdfText::operator<<(double number)
{
    if (std::abs(number) < 0.0001) return *this << '0';
    if (!(std::abs(number) < 999999)) return *this << Fixed{number, 0};
    char digits[16];
    const auto result = std::to_chars(digits, std::end(digits), number, std::chars_format::general, 6);
    return *this << std::string_view(digits, result.ptr);
}

PdfText& PdfText::operator<<(Fixed number)
{
    const double value = std::isnan(number.value) ? 0 : std::clamp<double>(number.value, INT32_MIN, INT32_MAX);
    char digits[32];
    const auto result = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, number.decimals);
    return *this << std::string_view(digits, result.ptr);
}

PdfText& PdfText::operator<<(Digits number)
{
    const size_t start = bytes.size();
    *this << number.value;
    bytes.insert(start, number.count - std::min(number.count, bytes.size() - start), '0');
    return *this;
}

PdfText& PdfText::operator<<(Components components)
{
    const Color color = components.color;
    return *this << RedOf(color) / 255.0 << ' ' << GreenOf(color) / 255.0 << ' ' << BlueOf(color) / 255.0;
}

PdfText& PdfText::operator<<(Literal literal)
{
    bytes += '(';
    for (char byte : literal.bytes) {
        switch (byte) {
        case '\t': bytes += "\\t"; break;
        case '\n': bytes += "\\n"; break;
        case '\r': bytes += "\\r"; break;
        case '(':
        case ')':
        case '\\': bytes += '\\'; [[fallthrough]];
        default: bytes += byte;
        }
    }
    return *this << ')';
}

PdfText& PdfText::operator<<(Name name)
{
    constexpr std::string_view delimiters = "#%()/<>[]{}";
    for (const char& byte : name.bytes) {
        if (byte > ' ' && byte <= '~' && delimiters.find(byte) == delimiters.npos) bytes += byte;
        else if (byte != '\0') *this << '#' << Hex{{&byte, 1}};
    }
    return *this;
}

PdfText& PdfText::operator<<(Hex hex)
{
    constexpr char digits[] = "0123456789abcdef";
    for (uint8_t byte : hex.bytes) *this << digits[byte >> 4] << digits[byte & 15];
    return *this;
}

}
