#include "pagelib/barcode/linear/CheckCharacters.h"
#include "pagelib/barcode/linear/Encoders.h"

namespace tyx {

namespace {

// Code 93 has four shift characters more, which a host writes as $, %, / and + with the top bit set.
constexpr std::string_view code93Alphabet = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%\xA4\xA5\xAF\xAB";
constexpr std::string_view code39Alphabet = code93Alphabet.substr(0, 43);

// clang-format off
constexpr std::string_view code39Widths[] = {
    "nnnwwnwnn", "wnnwnnnnw", "nnwwnnnnw", "wnwwnnnnn", "nnnwwnnnw", "wnnwwnnnn", "nnwwwnnnn", "nnnwnnwnw",
    "wnnwnnwnn", "nnwwnnwnn", "wnnnnwnnw", "nnwnnwnnw", "wnwnnwnnn", "nnnnwwnnw", "wnnnwwnnn", "nnwnwwnnn",
    "nnnnnwwnw", "wnnnnwwnn", "nnwnnwwnn", "nnnnwwwnn", "wnnnnnnww", "nnwnnnnww", "wnwnnnnwn", "nnnnwnnww",
    "wnnnwnnwn", "nnwnwnnwn", "nnnnnnwww", "wnnnnnwwn", "nnwnnnwwn", "nnnnwnwwn", "wwnnnnnnw", "nwwnnnnnw",
    "wwwnnnnnn", "nwnnwnnnw", "wwnnwnnnn", "nwwnwnnnn", "nwnnnnwnw", "wwnnnnwnn", "nwwnnnwnn", "nwnwnwnnn",
    "nwnwnnnwn", "nwnnnwnwn", "nnnwnwnwn",
};
constexpr std::string_view code93Widths[] = {
    "131112", "111213", "111312", "111411", "121113", "121212", "121311", "111114", "131211", "141111",
    "211113", "211212", "211311", "221112", "221211", "231111", "112113", "112212", "112311", "122112",
    "132111", "111123", "111222", "111321", "121122", "131121", "212112", "212211", "211122", "211221",
    "221121", "222111", "112122", "112221", "122121", "123111", "121131", "311112", "311211", "321111",
    "112131", "113121", "211131", "121221", "312111", "311121", "122211",
};
constexpr std::string_view fullAscii[] = {
    "%U", "$A", "$B", "$C", "$D", "$E", "$F", "$G", "$H", "$I", "$J", "$K", "$L", "$M", "$N", "$O",
    "$P", "$Q", "$R", "$S", "$T", "$U", "$V", "$W", "$X", "$Y", "$Z", "%A", "%B", "%C", "%D", "%E",
    " ", "/A", "/B", "/C", "/D", "/E", "/F", "/G", "/H", "/I", "/J", "/K", "/L", "-", ".", "/O",
    "0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "/Z", "%F", "%G", "%H", "%I", "%J",
    "%V", "A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "O",
    "P", "Q", "R", "S", "T", "U", "V", "W", "X", "Y", "Z", "%K", "%L", "%M", "%N", "%O",
    "%W", "+A", "+B", "+C", "+D", "+E", "+F", "+G", "+H", "+I", "+J", "+K", "+L", "+M", "+N", "+O",
    "+P", "+Q", "+R", "+S", "+T", "+U", "+V", "+W", "+X", "+Y", "+Z", "%P", "%Q", "%R", "%S", "%T",
};
// clang-format on

bool IsShortAscii(std::string_view text) { return text.size() <= 127 && IsAscii(text); }

void WriteCode39(BarWriter& out, std::string text, bool addsCheck)
{
    constexpr std::string_view asterisk = "nwnnwnwnn";
    if (addsCheck) text += CheckCharacter(text, code39Alphabet);
    out.Elements(asterisk);
    for (const char character : text) {
        out.Space(out.narrow);
        out.Elements(code39Widths[code39Alphabet.find(character)]);
    }
    out.Space(out.narrow);
    out.Elements(asterisk);
}

void WriteCode93(BarWriter& out, std::string text)
{
    if (out.autoChecksum)
        for (const int heaviest : {20, 15}) text += CheckCharacter(text, code93Alphabet, heaviest);
    out.Elements("111141");
    for (const char character : text) out.Elements(code93Widths[code93Alphabet.find(character)]);
    out.Elements("1111411");
}

char PznCheckDigit(std::string_view digits)
{
    int sum = 0;
    for (int i = 0; i < 6; ++i) sum += DigitOf(digits[i]) * (i + 2);
    return char('0' + sum % 11 % 10);
}

}

bool EncodeCode39(BarWriter& out, std::string_view text)
{
    if (text.size() > longestBarText || !IsMadeOf(text, code39Alphabet)) return false;
    WriteCode39(out, std::string(text), out.autoChecksum);
    return true;
}

bool EncodeCode39Extended(BarWriter& out, std::string_view text)
{
    if (!IsShortAscii(text)) return false;
    std::string converted;
    for (const char character : text) converted += fullAscii[int(character)];
    WriteCode39(out, converted, out.autoChecksum);
    return true;
}

bool EncodePzn(BarWriter& out, std::string_view text)
{
    if (!text.starts_with("PZN-")) return false;
    const std::string number = Completed(text.substr(4), 7, out.autoChecksum, PznCheckDigit);
    if (number.empty()) return false;
    WriteCode39(out, '-' + number, false);
    return true;
}

bool EncodeCode93(BarWriter& out, std::string_view text)
{
    if (text.size() > longestBarText || !IsMadeOf(text, code93Alphabet)) return false;
    WriteCode93(out, std::string(text));
    return true;
}

bool EncodeCode93Extended(BarWriter& out, std::string_view text)
{
    if (!IsShortAscii(text)) return false;
    std::string converted;
    for (const char character : text) {
        const std::string_view pair = fullAscii[int(character)];
        if (code39Alphabet.find(character) != code39Alphabet.npos) converted += character;
        else converted += {char(pair[0] | 0x80), pair[1]};
    }
    WriteCode93(out, converted);
    return true;
}

}
