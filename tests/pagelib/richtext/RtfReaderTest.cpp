#include "pagelib/core/richtext/RtfReader.h"
#include "pagelib/core/richtext/RtfWriter.h"
#include <gtest/gtest.h>

using namespace tyx;
using namespace std::string_literals;

static std::string TokensOf(const std::string& rtf)
{
    const RtfReader reader(rtf + '\0', {}, RtfTables::OfNewDocument());
    EXPECT_EQ(reader.GetError(), TyxError::None) << rtf;
    return reader.GetTokens();
}

/// Texts in quotes; other tokens by their numbers, but for the usual size and what only selects a font.
static std::string Listed(std::string_view tokens)
{
    std::string list;
    RtfFormat format;
    for (RtfTokenWalker walker(tokens); const RtfToken token = walker.Next();) {
        ApplyFormatCode(token, format);
        if (token.code == RtfCode::SelectFont || (token.code == RtfCode::FontSize && token.value == 12)) continue;
        if (!list.empty()) list += ' ';
        if (token.code == RtfCode::Text) list += '"' + std::string(token.bytes) + '"';
        else if (token.code == RtfCode::FontName) list += token.bytes;
        else list += std::to_string(int(token.code)) + (token.value ? "=" + std::to_string(token.value) : "");
        if (token.code == RtfCode::TabStops)
            for (const int stop : format.paragraph.tabs) list += ',' + std::to_string(stop);
    }
    return list;
}

TEST(RtfReader, WritesTheBytesThatFilesHold)
{
    EXPECT_EQ(TokensOf(R"({\rtf1\b Hi})"), "\x43\0\x0C\0\x39\0\1\x31\x75\x32\x75Hi\0\x30\x75"s);
    EXPECT_EQ(TokensOf(R"({\li720\f1\tab})"),
        "\x6F\0\x18\xF0\1\0\x78\0\1\0\0\0\x18\xF0\1\0\0\x42\0\6\0Arial\0\x43\0\x0C\0\x31\x75\x25\0\0\0\0\0\x30\x75"s);
}

TEST(RtfReader, KnowsCharactersParagraphsTablesAndBullets)
{
    const std::pair<const char*, const char*> cases[] = {
        {"plain {text}", R"("plain text")"},
        {"{a\r\nb\\'e9\\'00\\{\\\\\\endash\\~}{second}", "\"ab\xE9{\\\x96\xA0\""},
        {R"({a{\v0 hidden\par}b{\*\any{x}}{\field{\fldinst y}}{\PICT 00}c})", R"("abc")"},
        {R"({{\field{\*\fldinst{ PAGE}}{\fldrslt a{\b b}{\field{\fldinst x}{\*\fldrslt c}}}} d})",
            R"("a" 57=1 "b" 57 "c d")"},
        {R"({\b a{\b0\i b}c\plain d})", R"(57=1 "a" 57 68=1 "b" 57=1 68 "c" 57 "d")"},
        {R"({\fs21 a\fs1 b\fs-8 c\super\ul d\ulnone\sub e})", R"(67=10 "a" 67=1 "bc" 76=1 82 "d" 76 61 "e")"},
        {R"({\sl-240\ri-100\qj\keepn a\line b\par\pard\sl1000 c\page})",
            R"(108 115=42333 100 "a" 32 "b" 28 106 115 101 "c" 30)"},
        {R"({\tx1440\tx720\li720\tx720 a\row\pard\cell})", R"(111=127000 120,127000,254000 "a" 28 111 120 37)"},
        {R"({\fi99999999999999999999 a})", R"(110=2147483647 "a")"},
        {R"({{\colortbl;\red255\green0\blue0;}\cf1 a\cf0 b\highlight7 c\cf99 d})",
            R"(84=255 "a" 84=-2147483648 "b" 85=192 "c" 84 "d")"},
        {R"({\deff4{\fonttbl{\f4\froman Serif{\*\falt X};} {\f5\fcharset161 Greek;}}a{\f5 b}c\f2 d\f9 e})",
            R"(Serif "a" Greek 440=161 "b" Serif 440=1 "c" Times New Roman "de")"},
        {R"({{\fonttbl\f3\fnil Serif;\f4{\*\panose 02}\fcharset161 Greek;}\f3 a\f4 b})",
            R"(Serif "a" Greek 440=161 "b")"},
        {R"({\u233?\u8239?{\uc2\u-24000 xy\u8364\'80z}\uc0\u8364 m\uc1\u233\b n})",
            "\"\xE9\xA0xy\x80\x80m\xE9\" 57=1 \"n\""},
        {R"({\deff4{\fonttbl{\f4\fcharset238 Serif;}}\u321?\u224?x\u-3913?{\upr{y}{\*\ud\u1055?}}})",
            "Serif 440=238 \"\xA3\" 440=1 \"\xE0\" 440=238 \"x\" Wingdings 440=2 \"\xB7\" Serif 440=204 \"\xCF\""},
        {R"({\uc0 e\u769 quipe})", R"("equipe")"},
        {R"({{\fonttbl\f3\fcharset0 Symbol;}\f3\u-3999?})", R"(Symbol 440=2 "a")"},
        {R"({{\fonttbl\f3\fcharset0 Symbol;\f4\fcharset2 Wingdings;}\f3\u945?\'61\f4\u8226?\u167?\'6c})",
            "Arial 440=161 \"\xE1\" Symbol 440 \"a\" Arial 440=1 \"\x95\" Wingdings \"\xA7\" 440=2 \"l\""},
        {R"({10\~h{\i0\*\cs7 b\_c}\*d})", "\"10\xA0hb-cd\""},
        {R"({\deff1{\listtext\pard\plain\b *{\listtext x}\tab}\li720\f2 a\par b})",
            R"(111=127000 120,127000 Arial 57=1 "*" 37 Times New Roman 57 "a" 28 "b")"},
    };
    for (const auto& [rtf, listed] : cases) EXPECT_EQ(Listed(TokensOf(rtf)), listed) << rtf;
}

TEST(RtfReader, TellsWhatIsWrong)
{
    const std::pair<std::string, int> cases[] = {
        {"{\\rtf1 {a\0"s, 1001},
        {"{\\rtf1 a\0"s, 0},
        {"{\\rtf1 a", 204},
        {"plain", 204},
        {"{\\*\\x{", 204},
        {R"({{\fonttbl Arial;}})", 1003},
        {R"({{\colortbl{}}})", 1004},
        {std::string(1000000, '{') + '\0', 1001},
        {"{\\" + std::string(100000, 'x') + "{\\fonttbl{" + std::string(100000, 'n') + ";}}\\f0 a}", 0},
    };
    for (const auto& [rtf, error] : cases) EXPECT_EQ(int(RtfReader(rtf).GetError()), error) << rtf.substr(0, 30);
}

TEST(RtfTokens, OldFilesAreConvertedAndDamagedOnesRefused)
{
    const auto converted = CheckStoredTokens("\x6E\0\xFE\xFF\x78\0\1\0\x64\0\0\x32\x75x\0\x30\x75"s, true);
    EXPECT_EQ(Listed(converted.value()), R"(110=-846 120,42300 "x")");

    const std::string whole = TokensOf(R"({\li720\f1\cf3 a\tab b})");
    EXPECT_EQ(CheckStoredTokens(whole, false), whole);
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(CheckStoredTokens(whole.substr(0, length), false));
    EXPECT_FALSE(CheckStoredTokens("\1\0\x30\x75"s, false));
    EXPECT_FALSE(CheckStoredTokens("\x78\0\xFF\xFF\xFF\xFF\x30\x75"s, false));
}

TEST(RtfWriter, WritesWhatReadsBackAlike)
{
    for (const char* rtf :
        {R"({\rtf1 a\{b\}\\c\'0d})",
            R"({\qc\sb720\sa100\fi-100\tx3001\tab\tab\par\pard\tab\ul x\line y\par\keep\widctlpar\par})",
            R"({\qj\li720 a\line\li1440 b\line\li0\ql\tx500\line\pard c\line d})",
            R"({\f1 Gda\u324?sk\f2\u61623?\tab\u1055?})",
            R"({{\fonttbl{\f7\fcharset161 A;}{\f8\fcharset161 B;}{\f9\fcharset0 B;}}\f7\fs30 a\f8 b\f9\cf8\cb14\super c})"}) {
        const std::string tokens = TokensOf(rtf);
        EXPECT_EQ(Listed(TokensOf(RtfWriter(tokens).GetText())), Listed(tokens));
    }
    const std::string text =
        RtfWriter(TokensOf(R"({{\colortbl\red250\green5\blue5;}\f1\cf0\b a\b0\par\f2 b\f1 c})")).GetText();
    EXPECT_TRUE(
        text.starts_with(R"({\rtf1{\fonttbl{\f2\fcharset1 Times New Roman;}{\f1\fcharset1 Arial;}}{\colortbl\red0)"))
        << text;
    EXPECT_TRUE(text.ends_with(R"(\blue255;}\f1\fs24\b\cf7 a\par\pard\f2\b0 b\f1 c})")) << text;
}
