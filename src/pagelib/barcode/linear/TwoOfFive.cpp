#include "pagelib/barcode/linear/CheckCharacters.h"
#include "pagelib/barcode/linear/Encoders.h"

namespace tyx {

namespace {

constexpr std::string_view digitWidths[] = {
    "nnwwn", "wnnnw", "nwnnw", "wwnnn", "nnwnw", "wnwnn", "nwwnn", "nnnww", "wnnwn", "nwnwn"};

std::string_view WidthsOf(char digit) { return digitWidths[DigitOf(digit)]; }

std::string WithCheckDigit(const BarWriter& out, std::string_view digits)
{
    return out.autoChecksum ? std::string(digits) + CheckDigit(digits, 3, 1) : std::string(digits);
}

void WriteInterleaved(BarWriter& out, std::string_view bars, std::string_view spaces)
{
    for (std::size_t i = 0; i < 5; ++i) {
        out.Elements(bars.substr(i, 1));
        out.Elements(spaces.substr(i, 1));
    }
}

void WritePairs(BarWriter& out, std::string_view digits)
{
    out.Elements("nnnn");
    for (std::size_t i = 0; i < digits.size(); i += 2)
        WriteInterleaved(out, WidthsOf(digits[i]), WidthsOf(digits[i + 1]));
    out.Elements("wnn");
}

/// The codes of the German post. Their text has a layout, in which # is a digit; a text with points keeps its own.
bool EncodeGermanPost(BarWriter& out, std::string_view text, std::string layout, bool keepsPoints)
{
    std::string digits(text);
    std::erase_if(digits, [](char c) { return c == '.' || c == ' '; });
    const std::size_t length = std::ranges::count(layout, '#');
    if (out.autoChecksum && digits.size() == length) return false;
    const std::string number =
        Completed(digits, length, out.autoChecksum, [](std::string_view data) { return CheckDigit(data, 4, 9); });
    if (number.empty()) return false;

    for (const char digit : number) layout[layout.find('#')] = digit;
    if (keepsPoints && text.find('.') != text.npos) {
        layout = text;
        if (out.autoChecksum) layout += {' ', number.back()};
    }
    const Bars::Line line = *out.TakeLine(TextPosition::Below);
    WritePairs(out, number);
    out.code.texts.push_back({layout, line, 0, out.code.modules});
    return true;
}

}

bool EncodeInterleaved(BarWriter& out, std::string_view text)
{
    if (!AllDigits(text) || (text.size() + out.autoChecksum) % 2) return false;
    WritePairs(out, WithCheckDigit(out, text));
    return true;
}

bool EncodeIndustrial(BarWriter& out, std::string_view text)
{
    if (!AllDigits(text)) return false;
    out.Elements("wnwnnn");
    for (const char digit : WithCheckDigit(out, text)) WriteInterleaved(out, WidthsOf(digit), "nnnnn");
    out.Elements("wnnnw");
    return true;
}

bool EncodeMatrix(BarWriter& out, std::string_view text)
{
    if (!AllDigits(text)) return false;
    out.Element(2 * out.wide);
    out.Elements("nnnnn");
    for (const char digit : WithCheckDigit(out, text)) {
        out.Elements(WidthsOf(digit));
        out.Space(out.narrow);
    }
    out.Element(2 * out.wide);
    out.Elements("nnnn");
    return true;
}

bool EncodeIdentcode(BarWriter& out, std::string_view text)
{
    return EncodeGermanPost(out, text, "##.### ###.### #", true);
}

bool EncodeLeitcode(BarWriter& out, std::string_view text)
{
    return EncodeGermanPost(out, text, "#####.###.###.## #", false);
}

}
