#include "pagelib/barcode/linear/CheckCharacters.h"
#include "pagelib/barcode/linear/Encoders.h"

namespace tyx {

namespace {

// Set A, which begins with a space, and set C, which begins with a bar. Set B is their mirror image.
constexpr std::string_view digitWidths[] = {
    "3211", "2221", "2122", "1411", "1132", "1231", "1114", "1312", "1213", "3112"};

constexpr std::string_view ean13Sets[] = { // by the first digit
    "AAAAAA",
    "AABABB",
    "AABBAB",
    "AABBBA",
    "ABAABB",
    "ABBAAB",
    "ABBBAA",
    "ABABAB",
    "ABABBA",
    "ABBABA"};
constexpr std::string_view upcESets[] = { // by the check digit
    "BBBAAA",
    "BBABAA",
    "BBAABA",
    "BBAAAB",
    "BABBAA",
    "BAABBA",
    "BAAABB",
    "BABABA",
    "BABAAB",
    "BAABAB"};
constexpr std::string_view ean5Sets[] = {
    "BBAAA", "BABAA", "BAABA", "BAAAB", "ABBAA", "AABBA", "AAABB", "ABABA", "ABAAB", "AABAB"};
constexpr std::string_view ean2Sets[] = {"AA", "AB", "BA", "BB"};

constexpr int ean8Centres[] = {7, 14, 21, 28, 40, 47, 54, 61};
constexpr int ean13Centres[] = {4, 17, 24, 31, 38, 45, 52, 64, 71, 78, 85, 92, 99};
constexpr int upcACentres[] = {4, 22, 29, 36, 43, 50, 70, 77, 84, 91, 98, 111};
constexpr int upcECentres[] = {4, 18, 25, 32, 39, 46, 53, 66};

constexpr int margin = 11; // for a digit that stands beside the bars

char EanCheckDigit(std::string_view digits)
{
    return digits.size() % 2 ? CheckDigit(digits, 3, 1) : CheckDigit(digits, 1, 3);
}

/// The check digit of the UPC-A number for which the seven digits stand.
char UpcECheckDigit(std::string_view digits)
{
    const char last = digits[6];
    const auto part = [&](std::size_t from, std::size_t count) { return std::string(digits.substr(from, count)); };
    if (last <= '2') return EanCheckDigit(part(0, 3) + last + "0000" + part(3, 3));
    if (last == '3') return EanCheckDigit(part(0, 4) + "00000" + part(4, 2));
    if (last == '4') return EanCheckDigit(part(0, 5) + "00000" + part(5, 1));
    return EanCheckDigit(part(0, 6) + "0000" + last);
}

char IsbnCheckCharacter(std::string_view digits)
{
    int sum = 0;
    for (int i = 0; i < 9; ++i) sum += DigitOf(digits[i]) * (10 - i);
    return "0123456789X"[(11 - sum % 11) % 11];
}

void WriteDigit(BarWriter& out, char digit, char set)
{
    const std::string_view widths = digitWidths[DigitOf(digit)];
    for (int i = 0; i < 4; ++i) out.Element(DigitOf(widths[set == 'B' ? 3 - i : i]));
}

/// The digits between their guards, which reach half way into the line of the text. `sets` are those of the left half;
/// UPC-E has no right one.
void WriteSymbol(
    BarWriter& out, std::string_view number, std::size_t first, std::string_view sets, std::span<const int> centres)
{
    const Bars::Band before = out.band;
    const auto line = out.TakeLine(out.textPosition);
    if (line) out.code.texts.push_back({.characters = std::string(number), .line = *line, .centres = centres});
    const Bars::Band ofDigits = out.band;
    const auto guard = [&](std::string_view widths) {
        out.band.top = (before.top + ofDigits.top) / 2;
        out.band.bottom = (before.bottom + ofDigits.bottom) / 2;
        out.Elements(widths);
        out.band = ofDigits;
    };

    guard("111");
    for (std::size_t i = 0; i < sets.size(); ++i) WriteDigit(out, number[first + i], sets[i]);
    guard("11111");
    const std::string_view right = number.substr(first + sets.size());
    if (right.size() == sets.size()) {
        for (const char digit : right) WriteDigit(out, digit, 'C');
        guard("111");
    } else {
        guard("1");
    }
    out.band = before;
}

void WriteEan13(BarWriter& out, std::string_view number)
{
    out.Space(margin);
    WriteSymbol(out, number, 1, ean13Sets[DigitOf(number[0])], ean13Centres);
}

void WriteAddOn(BarWriter& out, std::string_view digits, std::string_view sets)
{
    out.Elements("112");
    for (std::size_t i = 0; i < digits.size(); ++i) {
        if (i > 0) out.Elements("11");
        WriteDigit(out, digits[i], sets[i]);
    }
}

}

bool EncodeEan8(BarWriter& out, std::string_view text)
{
    const std::string number = Completed(text, 8, out.autoChecksum, EanCheckDigit);
    if (number.empty()) return false;
    WriteSymbol(out, number, 0, "AAAA", ean8Centres);
    return true;
}

bool EncodeEan13(BarWriter& out, std::string_view text)
{
    const std::string number = Completed(text, 13, out.autoChecksum, EanCheckDigit);
    if (number.empty()) return false;
    WriteEan13(out, number);
    return true;
}

bool EncodeUpcA(BarWriter& out, std::string_view text)
{
    const std::string number = Completed(text, 12, out.autoChecksum, EanCheckDigit);
    if (number.empty()) return false;
    out.Space(margin);
    WriteSymbol(out, number, 0, "AAAAAA", upcACentres);
    out.Space(margin);
    return true;
}

bool EncodeUpcE(BarWriter& out, std::string_view text)
{
    const std::string number = Completed(text, 8, out.autoChecksum, UpcECheckDigit);
    if (!number.starts_with('0')) return false;
    out.Space(margin);
    WriteSymbol(out, number, 1, upcESets[DigitOf(number.back())], upcECentres);
    out.Space(margin);
    return true;
}

bool EncodeIsbn(BarWriter& out, std::string_view text)
{
    std::string isbn(text.substr(0, 19));
    std::erase(isbn, '-');
    if (isbn.size() != 10 || !AllDigits(isbn.substr(0, 9)) || isbn[9] != IsbnCheckCharacter(isbn)) return false;

    const Bars::Line line = *out.TakeLine(TextPosition::Above);
    ++out.band.top;
    WriteEan13(out, Completed("978" + isbn.substr(0, 9), 13, true, EanCheckDigit));
    out.code.texts.push_back({"ISBN " + std::string(text), line, 0, out.code.modules});
    return true;
}

bool EncodeEan2(BarWriter& out, std::string_view text)
{
    if (text.size() != 2 || !AllDigits(text)) return false;
    WriteAddOn(out, text, ean2Sets[LeadingNumber(text) % 4]);
    out.Space(2);
    return true;
}

bool EncodeEan5(BarWriter& out, std::string_view text)
{
    if (text.size() != 5 || !AllDigits(text)) return false;
    WriteAddOn(out, text, ean5Sets[(10 - DigitOf(CheckDigit(text, 3, 9))) % 10]);
    return true;
}

bool EncodeWithAddOn(BarWriter& out, std::string_view text, BarEncoder& main, BarEncoder& addOn)
{
    const std::size_t split = text.find_first_of(" +");
    if (text.size() >= 20 || split == text.npos || !main(out, text.substr(0, split))) return false;

    // A reader looks for the add-on close to the last bar, so UPC's right margin moves behind it.
    const Bars::Bar last = out.code.bars.back();
    const std::int64_t rightMargin = out.code.modules - last.start - last.width;
    out.Space(10 - rightMargin);
    if (!out.WriteWithText(addOn, text.substr(split + 1), out.addOnTextPosition)) return false;
    out.Space(rightMargin);
    return true;
}

}
