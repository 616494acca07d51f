#include "pagelib/barcode/symbols/DataMatrixText.h"
#include "pagelib/barcode/Digits.h"

namespace tyx {

namespace {

constexpr std::size_t mostTokens = 3116;

class TextReader {
public:
    explicit TextReader(std::string_view text) : rest(text) { tokens.reserve(text.size()); }

    Encoded<std::vector<DataMatrixToken>> Read()
    {
        while (!rest.empty()) {
            const std::uint8_t byte = Take(1)[0];
            if (byte != '~') tokens.push_back(byte);
            else if (rest.empty() || !ReadEscape(Take(1)[0])) return BarcodeError::BadCharacter;
            if (tokens.size() > mostTokens) return BarcodeError::TextTooLong;
        }
        return std::move(tokens);
    }

private:
    std::string_view Take(std::size_t count)
    {
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(taken.size());
        return taken;
    }

    bool Add(int token)
    {
        tokens.push_back(DataMatrixToken(token));
        return true;
    }

    void AddCodewords(std::initializer_list<int> words)
    {
        for (const int word : words) Add(codewordToken | word);
    }

    bool ReadEscape(char kind)
    {
        switch (kind) {
        case '1': return Add(fnc1Token);
        case '2': return tokens.empty() && Add(structuredAppendToken) && ReadField() && ReadField() && ReadField();
        case '3': return tokens.empty() && Add(codewordToken | 234); // reader programming
        case '5': return tokens.empty() && Add(codewordToken | 236); // the two macros
        case '6': return tokens.empty() && Add(codewordToken | 237);
        case '7': return rest.size() >= 6 && AddEci(LeadingNumber(Take(6)));
        case 'd': return ReadNumber(0, 255, 0);
        case '~': return Add('~');
        default: return kind >= '@' && kind <= '_' && Add(kind - '@');
        }
    }

    bool ReadField() { return ReadNumber(1, 254, codewordToken); }

    bool ReadNumber(int least, int most, DataMatrixToken kind)
    {
        const int number = LeadingNumber(Take(3));
        return number >= least && number <= most && Add(kind | number);
    }

    bool AddEci(int number)
    {
        if (number < 0) return false;
        constexpr int eci = 241;
        const int inTwo = number - 127, inThree = number - 16383;
        if (inTwo < 0) AddCodewords({eci, number + 1});
        else if (inThree < 0) AddCodewords({eci, inTwo / 254 + 128, inTwo % 254 + 1});
        else AddCodewords({eci, inThree / 64516 + 192, inThree / 254 % 254 + 1, inThree % 254 + 1});
        return true;
    }

    std::string_view rest;
    std::vector<DataMatrixToken> tokens;
};

}

Encoded<std::vector<DataMatrixToken>> ReadDataMatrixText(std::string_view text) { return TextReader(text).Read(); }

}
