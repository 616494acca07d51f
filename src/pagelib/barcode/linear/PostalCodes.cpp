#include "pagelib/barcode/linear/CheckCharacters.h"
#include "pagelib/barcode/linear/Encoders.h"

namespace tyx {

namespace {

constexpr std::string_view postnetTallBars[] = {
    "11000", "00011", "00101", "00110", "01001", "01010", "01100", "10001", "10010", "10100"};

// The characters stand in six rows of six: the row gives the ascenders, the column the descenders.
constexpr std::string_view rm4sccAlphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr std::string_view rm4sccExtenders[] = {"0011", "0101", "0110", "1001", "1010", "1100"};

char Rm4sccCheckCharacter(std::string_view text)
{
    std::size_t rows = 0, columns = 0;
    for (const char character : text) {
        rows += rm4sccAlphabet.find(character) / 6 + 1;
        columns += rm4sccAlphabet.find(character) % 6 + 1;
    }
    return rm4sccAlphabet[(rows - 1) % 6 * 6 + (columns - 1) % 6];
}

}

bool EncodePostnet(BarWriter& out, std::string_view text)
{
    if (!AllDigits(text) || (text.size() != 5 && text.size() != 9 && text.size() != 11)) return false;
    const auto write = [&](std::string_view tallBars) {
        for (const char isTall : tallBars) {
            out.Space(out.wide - out.narrow);
            out.band.from = isTall == '1' ? 0 : 5;
            out.Element(out.narrow);
        }
    };
    out.Element(out.narrow);
    for (const char digit : text) write(postnetTallBars[DigitOf(digit)]);
    if (out.autoChecksum) write(postnetTallBars[DigitOf(CheckDigit(text, 1, 1))]);
    write("1");
    return true;
}

bool EncodeRm4scc(BarWriter& out, std::string_view text)
{
    if (text.size() > longestBarText || !IsMadeOf(text, rm4sccAlphabet)) return false;
    const auto writeBar = [&](bool ascends, bool descends, std::string_view widths) {
        out.band.from = ascends ? 0 : 4;
        out.band.to = descends ? 10 : 6;
        out.Elements(widths);
    };
    const auto write = [&](char character) {
        const std::size_t value = rm4sccAlphabet.find(character);
        for (int i = 0; i < 4; ++i)
            writeBar(rm4sccExtenders[value / 6][i] == '1', rm4sccExtenders[value % 6][i] == '1', "11");
    };
    writeBar(true, false, "11");
    for (const char character : text) write(character);
    if (out.autoChecksum) write(Rm4sccCheckCharacter(text));
    writeBar(true, true, "1");
    return true;
}

}
