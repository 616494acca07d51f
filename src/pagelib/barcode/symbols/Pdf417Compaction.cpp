#include "pagelib/barcode/symbols/Pdf417Compaction.h"
#include "pagelib/barcode/Digits.h"
#include <array>
#include <span>

namespace tyx {

namespace {

enum Codeword { ToText = 900, ToBytes = 901, ToNumber = 902, OneByte = 913, ToSixBytes = 924 };
enum SubMode { Upper = 1, Lower = 2, Mixed = 4, Punctuation = 8 };
enum Switch { PL = 25, LL = 27, AS = 27, ML = 28, AL = 28, PS = 29, PAL = 29 }; // latches and shifts

struct Character {
    std::uint8_t subModes = 0, value = 0; // it has the same value in all that hold it
};

constexpr auto characters = [] {
    std::array<Character, 256> table{};
    const auto add = [&](int subModes, std::string_view set, std::uint8_t value = 0) {
        for (const char character : set)
            table[character] = {std::uint8_t(table[character].subModes | subModes), value++};
    };
    add(Upper, "ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    add(Lower, "abcdefghijklmnopqrstuvwxyz");
    add(Mixed, "0123456789&\r\t,:#-.$/+%*=^");
    add(Punctuation, ";<>@[\\]_`~!\r\t,:\n-.$/\"|*()?{}'");
    add(Upper | Lower | Mixed, " ", 26);
    return table;
}();

Character CharacterOf(char byte) { return characters[std::uint8_t(byte)]; }

// ---- Segments

enum class Kind { Text, Number, Bytes };

struct Segment {
    Kind kind;
    std::size_t length;

    bool IsText() const { return kind == Kind::Text; }
    bool IsLongText() const { return IsText() && length >= 5; }
    bool IsBytes() const { return kind == Kind::Bytes; }
    bool IsOneByte() const { return IsBytes() && length == 1; }
};
using Segments = std::vector<Segment>;

Segments Runs(std::string_view text)
{
    Segments runs;
    while (!text.empty()) {
        const std::size_t digits = std::ranges::find_if_not(text, IsDigit) - text.begin();
        const Kind kind = digits >= 13 ? Kind::Number : CharacterOf(text[0]).subModes ? Kind::Text : Kind::Bytes;
        if (runs.empty() || runs.back().kind != kind) runs.push_back({kind, 0});
        runs.back().length += std::max<std::size_t>(digits, 1);
        text.remove_prefix(std::max<std::size_t>(digits, 1));
    }
    return runs;
}

/// Makes one segment of that kind out of `count` neighbours that belong together, until there are none.
template <std::size_t count> void Merge(Segments& segments, Kind kind, auto belongTogether)
{
    std::size_t kept = 0;
    for (const Segment segment : segments) {
        segments[kept++] = segment;
        while (kept >= count && belongTogether(&segments[kept - count])) {
            Segment& first = segments[kept - count];
            first.kind = kind;
            for (std::size_t i = 1; i < count; ++i) first.length += segments[--kept].length;
        }
    }
    segments.resize(kept);
}

Segments SegmentsOf(std::string_view text)
{
    const auto eitherWay = [](auto absorbs) {
        return [=](const Segment* pair) { return absorbs(pair[0], pair[1]) || absorbs(pair[1], pair[0]); };
    };
    Segments segments = Runs(text);
    Merge<3>(segments, Kind::Text, [](const Segment* three) {
        return three[0].IsText() && three[1].IsOneByte() && three[2].IsText() && three[0].length + three[2].length >= 3;
    });
    Merge<2>(segments, Kind::Text, eitherWay([](Segment a, Segment b) {
        return a.IsLongText() && (b.IsText() || b.IsOneByte());
    }));
    Merge<2>(segments, Kind::Bytes, eitherWay([](Segment a, Segment b) {
        return a.IsBytes() && (b.IsBytes() || (b.IsText() && !b.IsLongText()));
    }));
    if (text.size() >= 8 && AllDigits(text)) segments[0].kind = Kind::Number;
    return segments;
}

// ---- Compaction

/// Two values make a codeword.
class TextCompactor {
public:
    explicit TextCompactor(Codewords& words) : words(words) {}

    void Write(std::string_view text)
    {
        for (; !text.empty(); text.remove_prefix(1)) {
            const auto [subModes, value] = CharacterOf(text[0]);
            if (subModes == 0) {
                WriteByte(text[0]);
                continue;
            }
            const int ofNextTwo = text.size() < 3 ? 0 : CharacterOf(text[1]).subModes & CharacterOf(text[2]).subModes;
            if (mode == Punctuation && !(subModes & mode)) Latch(PAL, Upper);
            if (!(subModes & mode)) SwitchTo(subModes, ofNextTwo);
            Put(value);
        }
        if (isHalfFull) Put(PS);
    }

private:
    void Put(int value)
    {
        if (isHalfFull) words.back() += value;
        else words.push_back(std::uint16_t(30 * value));
        isHalfFull = !isHalfFull;
    }

    void Latch(Switch code, SubMode to)
    {
        Put(code);
        mode = to;
    }

    void WriteByte(std::uint8_t byte)
    {
        if (isHalfFull) Latch(PAL, mode == Punctuation ? Upper : mode);
        words.insert(words.end(), {OneByte, byte});
    }

    void SwitchTo(int subModes, int ofNextTwo)
    {
        if (subModes & Lower) return Latch(LL, Lower);
        if (subModes & Mixed) return Latch(ML, Mixed);
        const bool isUpper = subModes & Upper, lasts = subModes & ofNextTwo;
        if (!lasts && !isUpper) return Put(PS);
        if (!lasts && mode == Lower) return Put(AS);
        if (mode != Mixed) Put(ML);
        if (isUpper) Latch(AL, Upper);
        else Latch(PL, Punctuation);
    }

    Codewords& words;
    SubMode mode = Upper;
    bool isHalfFull = false;
};

/// Multiplies a number to the base 900, whose highest place comes first, and adds to it.
void MultiplyAndAdd(std::span<std::uint16_t> number, std::uint64_t factor, std::uint64_t carry)
{
    for (auto place = number.rbegin(); place != number.rend(); ++place) {
        carry += *place * factor;
        *place = std::uint16_t(carry % 900);
        carry /= 900;
    }
}

std::span<std::uint16_t> Append(Codewords& words, std::size_t count)
{
    words.resize(words.size() + count);
    return std::span(words).last(count);
}

void WriteNumber(std::string_view digits, Codewords& words)
{
    words.push_back(ToNumber);
    for (std::size_t at = 0; at < digits.size(); at += 44) {
        const std::string_view group = digits.substr(at, 44);
        const std::span<std::uint16_t> number = Append(words, group.size() / 3 + 1);
        number.back() = 1; // keeps the leading zeros
        for (std::size_t i = 0; i < group.size(); i += 9) {
            std::uint64_t factor = 1;
            for (std::size_t count = group.substr(i, 9).size(); count > 0; --count) factor *= 10;
            MultiplyAndAdd(number, factor, LeadingNumber(group.substr(i, 9)));
        }
    }
}

void WriteBytes(std::string_view bytes, Codewords& words)
{
    words.push_back(bytes.size() % 6 ? ToBytes : ToSixBytes);
    for (; bytes.size() >= 6; bytes.remove_prefix(6)) {
        std::uint64_t number = 0;
        for (const std::uint8_t byte : bytes.substr(0, 6)) number = number << 8 | byte;
        MultiplyAndAdd(Append(words, 5), 0, number);
    }
    for (const std::uint8_t byte : bytes) words.push_back(byte);
}

}

void CompactPdf417(std::string_view text, Codewords& words)
{
    std::size_t at = 0;
    for (const auto [kind, length] : SegmentsOf(text)) {
        if (kind == Kind::Text && at > 0) words.push_back(ToText);
        if (kind == Kind::Text) TextCompactor(words).Write(text.substr(at, length));
        else if (kind == Kind::Number) WriteNumber(text.substr(at, length), words);
        else WriteBytes(text.substr(at, length), words);
        at += length;
    }
}

}
