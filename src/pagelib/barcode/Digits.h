#pragma once
#include "pagelib/base/Ascii.h"

namespace tyx {

constexpr bool AllDigits(std::string_view text) { return std::ranges::all_of(text, IsDigit); }
constexpr int DigitOf(char digit) { return digit - '0'; }

/// The number that a text begins with, behind any blanks; 0 when there is none. It ends after nine digits.
constexpr int LeadingNumber(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    int number = 0;
    for (const char digit : text.substr(0, 9)) {
        if (!IsDigit(digit)) break;
        number = number * 10 + DigitOf(digit);
    }
    return isNegative ? -number : number;
}

}
