#include "pagelib/barcode/symbols/DataMatrixModes.h"
#include <algorithm>
#include <array>
#include <climits>

namespace tyx {

namespace {

using Token = DataMatrixToken;
using Tokens = std::span<const Token>;

enum Mode { Ascii, C40, Text, X12, Edifact, Base256, ModeCount };
constexpr int latches[ModeCount] = {0, 230, 239, 238, 240, 231};
enum Codeword { DigitPair = 130, Fnc1 = 232, UpperShift = 235, Unlatch = 254, EdifactUnlatch = 31 };

constexpr bool IsIn(Token token, int first, int last) { return token >= first && token <= last; }
constexpr bool IsDigit(Token token) { return IsIn(token, '0', '9'); }
constexpr bool IsExtended(Token token) { return IsIn(token, 128, 255); }
constexpr bool IsEdifact(Token token) { return IsIn(token, 32, 94); }
constexpr bool IsX12Only(Token token) { return token == '\r' || token == '*' || token == '>'; }
constexpr bool StartsWithDigits(Tokens rest) { return rest.size() >= 2 && IsDigit(rest[0]) && IsDigit(rest[1]); }

/// C40 and X12 have the capitals in their basic set, Text the small letters. -1 for a token outside it.
constexpr int BasicValue(Token token, Mode mode)
{
    const int a = mode == Text ? 'a' : 'A';
    return token == ' ' ? 3 : IsDigit(token) ? token - '0' + 4 : IsIn(token, a, a + 25) ? token - a + 14 : -1;
}
constexpr bool IsBasic(Token token, Mode mode) { return BasicValue(token, mode) >= 0; }
constexpr bool IsX12(Token token) { return IsX12Only(token) || IsBasic(token, X12); }

constexpr bool CanHold(Mode mode, Token token)
{
    if (mode == X12) return IsX12(token);
    if (mode == Edifact) return IsEdifact(token);
    return mode == Base256 ? token < fnc1Token : token <= fnc1Token;
}

// ---- The choice of a mode

using Costs = std::array<int, ModeCount>; // twelfths of a codeword

constexpr int RoundedUp(int cost) { return (cost + 11) / 12 * 12; }

constexpr auto tokenCosts = [] {
    std::array<Costs, fnc1Token + 1> table{};
    for (Token token = 0; token <= fnc1Token; ++token) {
        const bool isFnc1 = token == fnc1Token, isExtended = IsExtended(token);
        table[token] = {IsDigit(token) ? 6 : 12 + 12 * isExtended,
            IsBasic(token, C40) || isFnc1 ? 8 : 16 + 16 * isExtended,
            IsBasic(token, Text) || isFnc1 ? 8 : 16 + 16 * isExtended,
            IsX12(token) ? 8 : 1000 + 12 * isExtended,
            IsEdifact(token) ? 9 : 1000 + 12 * isExtended,
            isFnc1 ? 48 : 12};
    }
    return table;
}();

/// By how much a mode is cheaper than all others, save one that is left aside.
int Lead(const Costs& costs, Mode mode, Mode aside = ModeCount)
{
    int least = INT_MAX;
    for (int other = 0; other < ModeCount; ++other)
        if (other != mode && other != aside) least = std::min(least, costs[other]);
    return least - costs[mode];
}

/// The mode that is clearly ahead, or ModeCount. `run` begins where the current mode did.
Mode Leader(const Costs& costs, Tokens run)
{
    if (Lead(costs, Ascii) >= 12) return Ascii;
    if (Lead(costs, Text) > 12) return Text;
    if (Lead(costs, X12) > 12) return X12;
    if (Lead(costs, Edifact) > 9) return Edifact;
    if (Lead(costs, Base256, Ascii) > 12 && costs[Base256] + 12 <= costs[Ascii]) return Base256;
    if (Lead(costs, C40, X12) <= 12) return ModeCount;
    if (costs[C40] != costs[X12]) return C40;
    return std::any_of(run.begin(), std::ranges::find_if_not(run, IsX12), IsX12Only) ? X12 : C40;
}

Mode LeaderAtTheEnd(Costs costs)
{
    for (const Mode mode : {Ascii, C40, Text, X12, Edifact}) costs[mode] = RoundedUp(costs[mode]);
    if (Lead(costs, Ascii) >= 0) return Ascii;
    for (const Mode mode : {Text, X12, Edifact, Base256})
        if (Lead(costs, mode) > 0) return mode;
    return C40;
}

Mode LookAhead(Tokens rest, Mode current, Tokens run)
{
    Costs costs = current == Ascii ? Costs{0, 12, 12, 12, 12, 13} : Costs{12, 24, 24, 24, 24, 24};
    costs[current] = 0;
    int count = 0;
    for (const Token token : rest) {
        if (token & codewordToken) return Ascii;
        if (!IsDigit(token)) costs[Ascii] = RoundedUp(costs[Ascii]);
        for (int mode = 0; mode < ModeCount; ++mode) costs[mode] += tokenCosts[token][mode];
        if (++count < 4) continue;
        if (const Mode leader = Leader(costs, run); leader != ModeCount) return leader;
    }
    return LeaderAtTheEnd(costs);
}

// ---- The modes

/// Each mode is entered from ASCII and returns to it.
class ModeEncoder {
public:
    ModeEncoder(Tokens tokens, std::span<const int> capacities)
        : rest(tokens),
          run(tokens),
          capacities(capacities),
          firstWord(!tokens.empty() && tokens[0] == structuredAppendToken ? 4 : 0)
    {
        words.reserve(2 * tokens.size() + 16);
    }

    Encoded<Codewords> Encode()
    {
        while (!rest.empty()) {
            const Mode mode = NextMode();
            if (mode != Ascii) WriteRun(mode);
            else if (rest[0] == fnc1Token && words.size() == firstWord + 1 && !IsApplicationIndicator(words.back()))
                return BarcodeError::BadCharacter;
            else WriteAscii();
        }
        return std::move(words);
    }

private:
    static bool IsApplicationIndicator(int word)
    {
        return IsIn(word, 'A' + 1, 'Z' + 1) || IsIn(word, 'a' + 1, 'z' + 1) || IsIn(word, 131, 229);
    }

    void Put(int word) { words.push_back(std::uint16_t(word)); }
    Token Take()
    {
        const Token token = rest[0];
        rest = rest.subspan(1);
        return token;
    }

    /// How many more codewords the symbol holds that has room for `needed` more.
    int Room(int needed) const
    {
        const auto capacity = std::ranges::lower_bound(capacities, std::ssize(words) + needed);
        return capacity == capacities.end() ? INT_MAX : *capacity - int(words.size());
    }
    bool IsFullWith(int more) const { return Room(more) == more; }

    Mode NextMode() const
    {
        if (StartsWithDigits(rest) || rest.size() > asciiUntil) return Ascii;
        // An FNC1 in the first two places tells the format, and only in ASCII.
        if (words.size() == firstWord && rest.size() > 1 && rest[1] == fnc1Token) return Ascii;
        if (words.size() <= firstWord + 1 && rest[0] == fnc1Token) return Ascii;
        const Mode mode = LookAhead(rest, Ascii, run);
        return CanHold(mode, rest[0]) ? mode : Ascii;
    }

    void KeepInAscii(std::size_t count) { asciiUntil = rest.size() - count; }

    void WriteRun(Mode mode)
    {
        run = rest;
        Put(latches[mode]);
        if (mode == Edifact) WriteEdifact();
        else if (mode == Base256) WriteBase256();
        else WriteTriples(mode);
        run = rest;
    }

    void WriteAscii()
    {
        const bool isPair = StartsWithDigits(rest);
        const Token token = Take();
        if (isPair) return Put(DigitPair + (token - '0') * 10 + Take() - '0');
        if (token & codewordToken) return Put(token & 0xFF);
        if (token == fnc1Token) return Put(Fnc1);
        if (IsExtended(token)) Put(UpperShift);
        Put(token % 128 + 1);
    }

    /// Whether the rest goes into a symbol's last codewords, which a reader takes for ASCII without being told.
    bool EndsInAscii(int lastWords)
    {
        int needed = 0;
        for (Tokens left = rest; !left.empty() && needed <= lastWords; left = left.subspan(1 + StartsWithDigits(left)))
            needed += 1 + IsExtended(left[0]);
        if (needed > lastWords || Room(needed) > lastWords) return false;
        KeepInAscii(rest.size());
        return true;
    }

    // ---- C40, Text and X12: three values in two codewords

    void PutValue(int value)
    {
        triple = triple * 40 + value;
        if (++pending < 3) return;
        Put((triple + 1) >> 8);
        Put((triple + 1) & 0xFF);
        triple = pending = 0;
    }

    void PutShifted(int shift, int value)
    {
        PutValue(shift - 1);
        PutValue(value);
    }

    void PutValues(Token token, Mode mode)
    {
        if (IsExtended(token)) {
            PutShifted(2, 30);
            token -= 128;
        }
        if (IsBasic(token, mode)) PutValue(BasicValue(token, mode));
        else if (mode == X12) PutValue(token == '\r' ? 0 : token == '*' ? 1 : 2);
        else if (token == fnc1Token) PutShifted(2, 27);
        else if (token < ' ') PutShifted(1, token);
        else if (token <= '/') PutShifted(2, token - '!');
        else if (token <= '@') PutShifted(2, token - ':' + 15);
        else if (IsIn(token, '[', '_')) PutShifted(2, token - '[' + 22);
        else PutShifted(3, token % 32);
    }

    /// Whether the last characters fill the symbol only if they stay in C40 or Text.
    bool EndsInMode(Mode mode) const
    {
        const auto takesThree = [&](Token token) { return IsExtended(token) && IsBasic(token - 128, mode); };
        if (rest.size() == 1) return takesThree(rest[0]) && IsFullWith(2);
        return rest.size() == 2 && takesThree(rest[0]) && IsBasic(rest[1], mode) && IsFullWith(3);
    }

    bool Stays(Mode mode) const
    {
        if (rest.empty()) return false;
        if (mode != X12 && EndsInMode(mode)) return true;
        if (mode != X12 && rest.size() == 1 && IsBasic(rest[0], mode) && IsFullWith(2)) return false;
        return LookAhead(rest, mode, run) == mode;
    }

    /// Up to the next place where a character and a triple end together: only there can the mode be left. Without
    /// such a place, nothing is written and the characters are left to ASCII.
    bool WriteWholeTriples(Mode mode)
    {
        const Tokens before = rest;
        const std::size_t written = words.size();
        while (!rest.empty() && CanHold(mode, rest[0])) {
            PutValues(Take(), mode);
            if (pending == 2 && rest.empty() && mode != X12 && IsFullWith(2)) PutValue(0);
            if (pending == 0) return true;
        }
        const std::size_t count = before.size() - rest.size();
        rest = before;
        words.resize(written);
        triple = pending = 0;
        KeepInAscii(count);
        return false;
    }

    void WriteTriples(Mode mode)
    {
        while (WriteWholeTriples(mode)) {
            if (EndsInAscii(1)) return;
            if (!Stays(mode)) break;
        }
        if (rest.size() == run.size()) words.pop_back(); // the latch
        else Put(Unlatch);
    }

    // ---- EDIFACT: four values in three codewords

    void WriteEdifact()
    {
        while (!EndsInAscii(2)) {
            const Tokens group = rest.first(std::min<std::size_t>(rest.size(), 4));
            const std::size_t count = std::ranges::find_if_not(group, IsEdifact) - group.begin();
            if (count < 3) {
                KeepInAscii(count);
                return Put(EdifactUnlatch << 2);
            }
            int bits = 0;
            for (int i = 0; i < 3; ++i) bits = bits << 6 | (Take() & 63);
            const bool endsFull = rest.size() <= 3 && IsFullWith(2 + int(rest.size()));
            const bool stays = count == 4 && (endsFull || LookAhead(rest, Edifact, run) == Edifact);
            bits = bits << 6 | (stays ? Take() & 63 : EdifactUnlatch);
            for (const int shift : {16, 8, 0}) Put(bits >> shift & 0xFF);
            if (!stays) return;
        }
    }

    // ---- Base 256: a length and bytes

    void PutScrambled(int byte) { Put((byte + 149 * (int(words.size()) + 1) % 255 + 1) % 256); }

    void WriteBase256()
    {
        do Take();
        while (!rest.empty() && CanHold(Base256, rest[0]) && LookAhead(rest, Base256, run) == Base256);

        const int length = int(run.size() - rest.size());
        const bool fillsSymbol = rest.empty() && IsFullWith(1 + length);
        if (length >= 250 && !fillsSymbol) PutScrambled(length / 250 + 249);
        PutScrambled(fillsSymbol ? 0 : length % 250);
        for (const Token byte : run.first(length)) PutScrambled(byte);
    }

    Tokens rest, run; // what is not encoded yet, and what was not when the current mode began
    const std::span<const int> capacities;
    const std::size_t firstWord;       // of the message
    std::size_t asciiUntil = SIZE_MAX; // no other mode is tried while more tokens than this are left
    int triple = 0, pending = 0;
    Codewords words;
};

}

Encoded<Codewords> EncodeDataMatrixTokens(Tokens tokens, std::span<const int> capacities)
{
    return ModeEncoder(tokens, capacities).Encode();
}

}
