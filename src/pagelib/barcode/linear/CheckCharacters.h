#pragma once
#include "pagelib/barcode/Digits.h"
#include <string>

namespace tyx {

constexpr bool IsAscii(std::string_view text)
{
    return std::ranges::none_of(text, [](char c) { return c & 0x80; });
}

constexpr bool IsMadeOf(std::string_view text, std::string_view alphabet)
{
    return text.find_first_not_of(alphabet) == text.npos;
}

/// The digit that brings the sum to a multiple of ten; the two weights alternate from the left.
constexpr char CheckDigit(std::string_view digits, int first, int second)
{
    int sum = 0;
    for (std::size_t i = 0; i < digits.size(); ++i) sum = (sum + DigitOf(digits[i]) * (i % 2 ? second : first)) % 10;
    return char('0' + (10 - sum) % 10);
}

/// Characters count by their place in the alphabet. The weights run from 1 at the right end to `heaviest`, and again.
constexpr std::size_t WeightedSum(std::string_view text, std::string_view alphabet, std::size_t heaviest = 1)
{
    std::size_t sum = 0;
    for (std::size_t i = 0; i < text.size(); ++i) sum += alphabet.find(text[text.size() - 1 - i]) * (i % heaviest + 1);
    return sum;
}

constexpr char CheckCharacter(std::string_view text, std::string_view alphabet, std::size_t heaviest = 1)
{
    return alphabet[WeightedSum(text, alphabet, heaviest) % alphabet.size()];
}

/// The `length` digits of a number that ends in a check digit: the text if it has the right one, the text and its
/// check digit if that is missing and may be added, and otherwise none.
std::string Completed(std::string_view text, std::size_t length, bool mayAdd, auto checkDigitOf)
{
    if (!AllDigits(text) || (text.size() != length && !(mayAdd && text.size() == length - 1))) return {};
    std::string whole(text.substr(0, length - 1));
    whole += checkDigitOf(whole);
    return whole.starts_with(text) ? whole : std::string();
}

}
