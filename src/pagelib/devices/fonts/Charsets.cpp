#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/fonts/StandardFonts.h"
#include <algorithm>
#include <cstdio>
#include <map>
#include <mutex>
#include <QChar>

namespace tyx {
namespace {

constexpr int macCharset = 77;

constexpr std::pair<int, const char*> encodings[] = {{ansiCharset, "CP1252"},
    {238, "CP1250"},
    {204, "CP1251"},
    {161, "CP1253"},
    {162, "CP1254"},
    {177, "CP1255"},
    {178, "CP1256"},
    {186, "CP1257"},
    {163, "CP1258"},
    {222, "CP874"},
    {macCharset, "MACINTOSH"},
    {50, "ISO-8859-1"},
    {51, "ISO-8859-2"},
    {52, "ISO-8859-3"},
    {53, "ISO-8859-4"},
    {54, "ISO-8859-5"},
    {55, "ISO-8859-6"},
    {56, "ISO-8859-7"},
    {57, "ISO-8859-8"},
    {58, "ISO-8859-9"},
    {59, "ISO-8859-10"},
    {60, "ISO-8859-11"},
    {62, "ISO-8859-13"},
    {63, "ISO-8859-14"},
    {64, "ISO-8859-15"}};

/// From the blank on, the signs of Wingdings in other fonts, with a bullet for one that has no like.
constexpr std::u16string_view wingdings = u" ✏✂✁••••☎✆✉✉•••••••••••⌨••••••✇✍"
                                          u"✍✌•••☜☞☝☟•☺•☹•☠⚐⚑✈☼•❄✟✞✝✠✡☪☯•☸♈♉"
                                          u"♊♋♌♍♎♏♐♑♒♓&&●❍■□□❑❒◆⧫◆❖◆⌧•⌘✿❁❝❞•"
                                          u"•①②③④⑤⑥⑦⑧⑨⑩•❶❷❸❹❺❻❼❽❾❿••••••••·•"
                                          u"▪○○○◉◎❍▪☐•✦★✶✴✹✵⊞⊕◇⌑?✪✰•••••••••"
                                          u"•••↲↳↰↱↖↗↙↘••••••••••⌫⌦◁➢△▽←→↑↓←"
                                          u"→↑↓↖↗↙↘⬅➡⬆⬇⬉⬈⬋⬊⇦⇨⇧⇩⬄⇳⬁⬀⬃⬂▭▫✗✓☒☑•";

UnicodeTable MakeTable(uint8_t charset)
{
    const auto known = std::ranges::find(encodings, charset, &std::pair<int, const char*>::first);
    UnicodeTable table = UnicodeTableOf((known == std::end(encodings) ? encodings : known)->second);
    if (charset == macCharset) {
        std::fill_n(table.begin(), 0x20, 0);
        table[0x7F] = 0;
        table[0xC6] = u'\u2206'; // the increment sign, where iconv has the Greek letter
    }
    if (charset == wingdingsCharset) std::ranges::copy(wingdings, table.begin() + ' ');
    return table;
}

std::mutex mutex;
std::map<uint8_t, UnicodeTable> tables; // by character set

const UnicodeTable& TableOf(uint8_t charset)
{
    const std::lock_guard lock(mutex);
    if (!tables.contains(charset)) tables[charset] = MakeTable(charset);
    return tables[charset];
}

}

char16_t GlyphCharacter(uint8_t code, uint8_t charset)
{
    if (charset == symbolCharset) return 0xF000 + code;
    const char16_t character = TableOf(charset)[code];
    return character == u'\u00A0' ? u' ' : character == u'\u00AD' ? u'-' : character;
}

char16_t ForeignLetterOf(uint8_t charset)
{
    constexpr uint8_t aLetterInEverySet = 0xE1;
    const QChar letter = GlyphCharacter(aLetterInEverySet, charset);
    return letter.script() <= QChar::Script_Latin ? 0 : letter.unicode();
}

uint8_t CodeOf(char16_t character, uint8_t charset)
{
    if (charset == symbolCharset) return character >> 8 == 0xF0 ? character & 0xFF : 0;
    const UnicodeTable& table = TableOf(charset);
    const auto found = std::ranges::find(table, character);
    return found == table.end() ? 0 : found - table.begin();
}

std::string GlyphNameForUnicode(char16_t character)
{
    const auto found = std::ranges::lower_bound(glyphNames, character, {}, &GlyphName::character);
    if (found != glyphNames.end() && found->character == character) return found->name;
    if (character < u'\u00A0') return ".notdef";
    char name[8];
    std::snprintf(name, sizeof name, "uni%04X", character);
    return name;
}

}
