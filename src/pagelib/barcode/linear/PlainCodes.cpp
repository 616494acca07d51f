#include "pagelib/barcode/linear/CheckCharacters.h"
#include "pagelib/barcode/linear/Encoders.h"
#include <bit>

namespace tyx {

namespace {

constexpr std::string_view codabarAlphabet = "0123456789-$:/.+abcd";
constexpr std::string_view codabarData = codabarAlphabet.substr(0, 16), codabarEnds = codabarAlphabet.substr(16);
constexpr std::string_view code11Alphabet = "0123456789-";

// clang-format off
constexpr std::string_view codabarWidths[] = {
    "nnnnnww", "nnnnwwn", "nnnwnnw", "wwnnnnn", "nnwnnwn", "wnnnnwn", "nwnnnnw", "nwnnwnn", "nwwnnnn", "wnnwnnn",
    "nnnwwnn", "nnwwnnn", "wnnnwnw", "wnwnnnw", "wnwnwnn", "nnwnwnw", "nnwwnwn", "nwnwnnw", "nnnwnww", "nnnwwwn",
};
constexpr std::string_view code11Widths[] = {
    "nnnnw", "wnnnw", "nwnnw", "wwnnn", "nnwnw", "wnwnn", "nwwnn", "nnnww", "wnnwn", "wnnnn", "nnwnn",
};
constexpr std::uint16_t telepenModules[] = {
    0xEEEE, 0xBBBA, 0xE3BA, 0xAEEE, 0xEBBA, 0xB8EE, 0x88EE, 0xABBA, 0xEE3A, 0xBAEE, 0xE2EE, 0xAE3A, 0xEAEE, 0xA23A,
    0x8A3A, 0xAAEE, 0xEEBA, 0xBB8E, 0xE38E, 0xAEBA, 0xEB8E, 0xB8BA, 0x88BA, 0xAB8E, 0xE88E, 0xBABA, 0xE2BA, 0xA88E,
    0xEABA, 0xA28E, 0x8A8E, 0xAABA, 0xEEE2, 0xBBAE, 0xE3AE, 0xAEE2, 0xEBAE, 0xB8E2, 0x88E2, 0xABAE, 0xEE2E, 0xBAE2,
    0xE2E2, 0xAE2E, 0xEAE2, 0xA22E, 0x8A2E, 0xAAE2, 0xEEAE, 0xBA22, 0xE222, 0xAEAE, 0xEA22, 0xB8AE, 0x88AE, 0xAA22,
    0xE8A2, 0xBAAE, 0xE2AE, 0xA8A2, 0xEAAE, 0xA2A2, 0x8AA2, 0xAAAE, 0xEEEA, 0xBBB8, 0xE3B8, 0xAEEA, 0xEBB8, 0xB8EA,
    0x88EA, 0xABB8, 0xEE38, 0xBAEA, 0xE2EA, 0xAE38, 0xEAEA, 0xA238, 0x8A38, 0xAAEA, 0xEEB8, 0xBB8A, 0xE38A, 0xAEB8,
    0xEB8A, 0xB8B8, 0x88B8, 0xAB8A, 0xE88A, 0xBAB8, 0xE2B8, 0xA88A, 0xEAB8, 0xA28A, 0x8A8A, 0xAAB8, 0xEE88, 0xBBAA,
    0xE3AA, 0xAE88, 0xEBAA, 0xB888, 0x8888, 0xABAA, 0xEE2A, 0xBA88, 0xE288, 0xAE2A, 0xEA88, 0xA22A, 0x8A2A, 0xAA88,
    0xEEAA, 0xBA28, 0xE228, 0xAEAA, 0xEA28, 0xB8AA, 0x88AA, 0xAA28, 0xE8A8, 0xBAAA, 0xE2AA, 0xA8A8, 0xEAAA, 0xA2A8,
    0x8AA8, 0xAAAA,
};
// clang-format on

/// Every second digit counts with the sum of the digits of its double.
char MsiCheckDigit(std::string digits)
{
    for (std::size_t i = 1; i < digits.size(); i += 2) digits[i] = "0246813579"[DigitOf(digits[i])];
    return CheckDigit(digits, 1, 1);
}

void WriteTelepen(BarWriter& out, int character)
{
    std::uint16_t modules = telepenModules[character];
    for (int left = 16; left > 0;) {
        const int width = std::min(left, modules & 0x8000 ? std::countl_one(modules) : std::countl_zero(modules));
        out.Element(width);
        modules = std::uint16_t(modules << width);
        left -= width;
    }
}

}

bool EncodeCodabar(BarWriter& out, std::string_view given)
{
    std::string text(given);
    std::ranges::transform(text, text.begin(), ToLower);
    if (text.size() < 3 || !IsMadeOf(std::string{text.front(), text.back()}, codabarEnds) ||
        !IsMadeOf(text.substr(1, text.size() - 2), codabarData))
        return false;
    if (out.autoChecksum) text.insert(text.end() - 1, codabarData[WeightedSum(text, codabarAlphabet) % 16]);
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (i > 0) out.Space(out.narrow);
        out.Elements(codabarWidths[codabarAlphabet.find(text[i])]);
    }
    return true;
}

bool EncodeCode11(BarWriter& out, std::string_view given)
{
    if (!IsMadeOf(given, code11Alphabet)) return false;
    std::string text(given);
    if (out.autoChecksum)
        for (const int heaviest : {10, 9}) text += CheckCharacter(text, code11Alphabet, heaviest);
    out.Elements("nnwwnn");
    for (const char character : text) {
        out.Elements(code11Widths[code11Alphabet.find(character)]);
        out.Space(out.narrow);
    }
    out.Elements("nnwwn");
    return true;
}

bool EncodeMsi(BarWriter& out, std::string_view given)
{
    if (!AllDigits(given)) return false;
    std::string text(given);
    if (out.autoChecksum) text += MsiCheckDigit(text);
    out.Elements("wn");
    for (const char digit : text)
        for (int bit = 8; bit > 0; bit /= 2) out.Elements(DigitOf(digit) & bit ? "wn" : "nw");
    out.Elements("nwn");
    return true;
}

bool EncodeTelepen(BarWriter& out, std::string_view text)
{
    if (text.size() > longestBarText || !IsAscii(text)) return false;
    int sum = 0;
    WriteTelepen(out, '_');
    for (const char character : text) {
        WriteTelepen(out, character);
        sum += character;
    }
    if (out.autoChecksum) WriteTelepen(out, (127 - sum % 127) % 127);
    WriteTelepen(out, 'z');
    return true;
}

}
