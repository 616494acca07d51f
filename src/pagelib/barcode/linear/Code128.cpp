#include "pagelib/barcode/Digits.h"
#include "pagelib/barcode/linear/Encoders.h"
#include <array>

namespace tyx {

namespace {

// clang-format off
constexpr std::string_view symbolWidths[] = {
    "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212", "221213",
    "221312", "231212", "112232", "122132", "122231", "113222", "123122", "123221", "223211", "221132",
    "221231", "213212", "223112", "312131", "311222", "321122", "321221", "312212", "322112", "322211",
    "212123", "212321", "232121", "111323", "131123", "131321", "112313", "132113", "132311", "211313",
    "231113", "231311", "112133", "112331", "132131", "113123", "113321", "133121", "313121", "211331",
    "231131", "213113", "213311", "213131", "311123", "311321", "331121", "312113", "312311", "332111",
    "314111", "221411", "431111", "111224", "111422", "121124", "121421", "141122", "141221", "112214",
    "112412", "122114", "122411", "142112", "142211", "241211", "221114", "413111", "241112", "134111",
    "111242", "121142", "121241", "114212", "124112", "124211", "411212", "421112", "421211", "212141",
    "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311", "113141",
    "114131", "311141", "411131", "211412", "211214", "211232",
};
// clang-format on

enum Set : std::uint8_t { A, B, C };
enum Character { Fnc3 = 128, Fnc2 = 129, Fnc4 = 132, Fnc1 = 134, ForceA = 192, ForceC = 194 };
enum Symbol { NoSymbol = -1, Shift = 98, CodeA = 101, Fnc1Symbol = 102, StartA = 103 }; // B and C: CodeA - set

constexpr int impossible = 0x3FFF;

/// The places under an FNC4: the one behind it, and all from two in a row to the next two.
std::vector<bool> UnderFnc4(std::string_view text)
{
    std::vector<bool> places(text.size());
    bool isShifted = false, isLatched = false;
    for (std::size_t at = 0; at < text.size(); ++at) {
        places[at] = isShifted || isLatched;
        const bool isFnc4 = std::uint8_t(text[at]) == Fnc4;
        if (isFnc4 && isShifted) isLatched = !isLatched;
        isShifted = isFnc4 && !isShifted;
    }
    return places;
}

/// For each place in a text and each set in which a reader may arrive there: what to do, and how many symbols the
/// rest then takes. It is filled from the end.
class Choices {
public:
    struct Choice {
        int cost = 0;
        Set set = A;          // of the character here
        bool isShift = false; // for that character only
    };

    explicit Choices(std::string_view text) : text(text), underFnc4(UnderFnc4(text)), table(text.size() + 1)
    {
        int digits = 0; // in a row, from here on
        for (std::size_t at = text.size(); at-- > 0;) {
            digits = IsDigit(text[at]) ? digits + 1 : 0;
            const std::array<int, 3> costs{Cost(at, A, A), Cost(at, B, B), Cost(at, C, C)};
            for (const Set set : {A, B, C})
                table[at][set] = IsSelector(at) ? Forced(at, set) : Choose(at, set, costs, digits);
        }
    }

    const Choice& At(std::size_t at, Set set) const { return table[at][set]; }
    bool IsSelector(std::size_t at) const { return CharacterAt(at) >= ForceA && CharacterAt(at) <= ForceC; }
    std::size_t After(std::size_t at, Set set) const { return at + (set == C && IsDigit(text[at]) ? 2 : 1); }

    int SymbolAt(std::size_t at, Set set) const
    {
        const int character = CharacterAt(at);
        if (character == Fnc1) return Fnc1Symbol;
        if (set == C) return IsPair(at) ? DigitOf(text[at]) * 10 + DigitOf(text[at + 1]) : NoSymbol;
        if (character < 32) return set == A ? character + 64 : NoSymbol;
        if (character < (set == A ? 96 : 128)) return character - 32;
        if (character == Fnc3 || character == Fnc2) return character - 32;
        return character == Fnc4 ? CodeA - int(set) : NoSymbol;
    }

private:
    int CharacterAt(std::size_t at) const { return std::uint8_t(text[at]); }
    bool IsPair(std::size_t at) const { return at + 1 < text.size() && IsDigit(text[at]) && IsDigit(text[at + 1]); }

    /// Of the character here in one set, and of the rest from another.
    int Cost(std::size_t at, Set set, Set then) const
    {
        return SymbolAt(at, set) == NoSymbol ? impossible : 1 + At(After(at, set), then).cost;
    }

    /// A selector holds for the character behind it.
    Choice Forced(std::size_t at, Set current)
    {
        const Set set = Set(CharacterAt(at) - ForceA);
        if (at + 1 < text.size() && !IsSelector(at + 1)) table[at + 1][set] = {Cost(at + 1, set, set), set};
        return {(set != current) + At(at + 1, set).cost, set};
    }

    /// `costs` are those of going on in each set, without the change to it.
    Choice Choose(std::size_t at, Set current, const std::array<int, 3>& costs, int digits) const
    {
        const bool mayGoToC = !underFnc4[at]; // a reader raises no pair of digits by 128
        const Choice toC{mayGoToC ? 1 + costs[C] : impossible, C};
        if (mayGoToC && current != C && digits >= 4) return toC;
        if (costs[current] < std::min(toC.cost, impossible)) return {costs[current], current};

        const Set other = current == A ? B : A;
        const Choice shift{current == C ? impossible : 1 + Cost(at, other, current), other, true};
        const Choice toA{(current != A) + costs[A], A}, toB{(current != B) + costs[B], B};
        const auto cheaper = [](Choice a, Choice b) { return b.cost < a.cost ? b : a; };
        return cheaper(cheaper(cheaper(toA, toB), toC), shift);
    }

    std::string_view text;
    std::vector<bool> underFnc4;
    std::vector<std::array<Choice, 3>> table;
};

bool Encode(BarWriter& out, std::string_view text, bool isGs1)
{
    if (text.size() > longestBarText) return false;
    const Choices choices(text);
    Set current = std::ranges::min({A, B, C}, {}, [&](Set set) { return choices.At(0, set).cost; });
    if (choices.At(0, current).cost >= impossible) return false;

    constexpr std::size_t elements = 6;
    std::string widths(elements * (2 * text.size() + 3), 0); // a character takes two symbols at most
    int sum = 0, position = 0;
    const auto write = [&](int symbol) {
        std::copy_n(symbolWidths[symbol].data(), elements, &widths[elements * position]);
        sum += symbol * std::max(position++, 1);
    };
    write(StartA + int(current));
    if (isGs1) write(Fnc1Symbol);
    for (std::size_t at = 0; at < text.size();) {
        const auto [cost, set, isShift] = choices.At(at, current);
        if (set != current) write(isShift ? Shift : CodeA - int(set));
        if (!isShift) current = set;
        if (!choices.IsSelector(at)) write(choices.SymbolAt(at, set));
        at = choices.After(at, set);
    }
    if (out.autoChecksum) write(sum % 103);
    out.Pairs(std::string_view(widths).substr(0, elements * position));
    out.Elements("2331112");
    return true;
}

}

bool EncodeCode128(BarWriter& out, std::string_view text) { return Encode(out, text, false); }
bool EncodeEan128(BarWriter& out, std::string_view text) { return Encode(out, text, true); }

}
