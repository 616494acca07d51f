#pragma once
#include "pagelib/base/Geometry.h"
#include <charconv>
#include <concepts>
#include <string>
#include <string_view>

namespace tyx {

/// Text in the syntax of PDF. Numbers know no locale and have no exponent; a double has six significant digits.
///
///     text << "/Count " << 3 << '\n';
///     text.Line(2000, 27700, "m");
class PdfText {
public:
    struct Fixed {
        double value;
        int decimals;
    };
    struct Digits { // with leading zeros
        int64_t value;
        size_t count = 10;
    };
    struct Components { // red, green and blue, from 0 to 1
        Color color;
    };
    struct Literal { // a string in parentheses
        std::string_view bytes;
    };
    struct Name { // what follows a slash
        std::string_view bytes;
    };
    struct Hex {
        std::string_view bytes;
    };

    PdfText& operator<<(std::string_view text) { return bytes += text, *this; }
    PdfText& operator<<(char character) { return bytes += character, *this; }
    PdfText& operator<<(std::integral auto number)
    {
        char digits[24];
        return *this << std::string_view(digits, std::to_chars(digits, std::end(digits), number).ptr);
    }
    PdfText& operator<<(double number);
    PdfText& operator<<(Point point) { return *this << point.x << ' ' << point.y; }
    PdfText& operator<<(Fixed number);
    PdfText& operator<<(Digits number);
    PdfText& operator<<(Components components);
    PdfText& operator<<(Literal literal);
    PdfText& operator<<(Name name);
    PdfText& operator<<(Hex hex);

    /// Its arguments between blanks, and a line feed.
    void Line(const auto& first, const auto&... others)
    {
        *this << first;
        ((*this << ' ' << others), ...);
        *this << '\n';
    }

    std::string bytes;
};

}
