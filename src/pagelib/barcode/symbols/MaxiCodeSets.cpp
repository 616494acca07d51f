#include "pagelib/barcode/symbols/MaxiCodeSets.h"
#include "pagelib/barcode/Digits.h"
#include <array>

namespace tyx {

namespace {

enum Set { A, B, C, D, E, SetCount };
enum Codeword { NineDigits = 31, TwoInA = 56, ThreeInA = 57, LockedToA = 58, ShiftAOrB = 59, ShiftC = 60, Latch = 63 };

constexpr int no = -1;

// clang-format off
constexpr std::int16_t bytesOfSets[SetCount][60] = {
    { 13,  65,  66,  67,  68,  69,  70,  71,  72,  73,  74,  75,  76,  77,  78,  79,  80,  81,  82,  83,
      84,  85,  86,  87,  88,  89,  90,  no,  28,  29,  30,  no,  32,  no,  34,  35,  36,  37,  38,  39,
      40,  41,  42,  43,  44,  45,  46,  47,  48,  49,  50,  51,  52,  53,  54,  55,  56,  57,  58,  no},
    { 96,  97,  98,  99, 100, 101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 111, 112, 113, 114, 115,
     116, 117, 118, 119, 120, 121, 122,  no,  28,  29,  30,  no, 123,  no, 125, 126, 127,  59,  60,  61,
      62,  63,  91,  92,  93,  94,  95,  32,  44,  46,  47,  58,  64,  33, 124,  no,  no,  no,  no,  no},
    {192, 193, 194, 195, 196, 197, 198, 199, 200, 201, 202, 203, 204, 205, 206, 207, 208, 209, 210, 211,
     212, 213, 214, 215, 216, 217, 218,  no,  28,  29,  30,  no, 219, 220, 221, 222, 223, 170, 172, 177,
     178, 179, 181, 185, 186, 188, 189, 190, 128, 129, 130, 131, 132, 133, 134, 135, 136, 137,  no,  32},
    {224, 225, 226, 227, 228, 229, 230, 231, 232, 233, 234, 235, 236, 237, 238, 239, 240, 241, 242, 243,
     244, 245, 246, 247, 248, 249, 250,  no,  28,  29,  30,  no, 251, 252, 253, 254, 255, 161, 168, 171,
     175, 176, 180, 183, 184, 187, 191, 138, 139, 140, 141, 142, 143, 144, 145, 146, 147, 148,  no,  32},
    {  0,   1,   2,   3,   4,   5,   6,   7,   8,   9,  10,  11,  12,  13,  14,  15,  16,  17,  18,  19,
      20,  21,  22,  23,  24,  25,  26,  no,  no,  no,  27,  no,  28,  29,  30,  31, 159, 160, 162, 163,
     164, 165, 166, 167, 169, 173, 174, 182, 149, 150, 151, 152, 153, 154, 155, 156, 157, 158,  no,  32},
};
// clang-format on

constexpr auto values = [] {
    std::array<std::array<std::int8_t, 256>, SetCount> table{};
    for (int set = A; set < SetCount; ++set) {
        table[set].fill(no);
        for (std::int8_t value = 0; value < 60; ++value)
            if (bytesOfSets[set][value] != no) table[set][bytesOfSets[set][value]] = value;
    }
    return table;
}();

int ValueIn(int set, char byte) { return values[set][std::uint8_t(byte)]; }

Set FirstSetOf(char byte)
{
    int set = A;
    while (ValueIn(set, byte) == no) ++set;
    return Set(set);
}

class SetWriter {
public:
    SetWriter(std::string_view text, Codewords& words) : rest(text), words(words) {}

    void Write()
    {
        while (!rest.empty()) {
            if (rest.size() >= 9 && AllDigits(rest.substr(0, 9))) WriteNumber();
            else if (ValueIn(current, rest[0]) != no) Take(1, current);
            else Switch(FirstSetOf(rest[0]));
        }
    }

private:
    void Put(int word) { words.push_back(std::uint16_t(word)); }

    void Take(std::size_t count, Set set)
    {
        for (const char byte : rest.substr(0, count)) Put(ValueIn(set, byte));
        rest.remove_prefix(count);
    }

    void WriteNumber()
    {
        Put(NineDigits);
        for (int shift = 24; shift >= 0; shift -= 6) Put(LeadingNumber(rest) >> shift & 63);
        rest.remove_prefix(9);
    }

    /// How many of the next bytes, up to `most`, need that set.
    std::size_t RunIn(Set set, std::size_t most) const
    {
        const std::string_view next = rest.substr(0, most);
        const auto needsIt = [&](char byte) { return FirstSetOf(byte) == set && ValueIn(current, byte) == no; };
        return std::ranges::find_if_not(next, needsIt) - next.begin();
    }

    void Switch(Set set)
    {
        if (set < C && current >= C) {
            Put(set == A ? LockedToA : Latch);
            current = set;
            return;
        }
        const std::size_t latching = set == B ? 2 : 4, run = RunIn(set, latching);
        const int shift = set >= C ? ShiftC + (set - C) : ShiftAOrB;
        if (run == latching) {
            if (set >= C) Put(shift); // twice locks the set in
            Put(set >= C ? shift : Latch);
            current = set;
            return Take(run, set);
        }
        if (set == A && run > 1) {
            Put(run == 2 ? TwoInA : ThreeInA);
            return Take(run, set);
        }
        Put(shift);
        Take(1, set);
    }

    std::string_view rest;
    Codewords& words;
    Set current = A;
};

}

void WriteMaxiCodeText(std::string_view text, Codewords& words) { SetWriter(text, words).Write(); }

int MaxiCodeValueInSetA(char byte) { return ValueIn(A, byte); }

}
