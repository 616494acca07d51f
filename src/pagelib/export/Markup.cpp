#include "pagelib/export/Markup.h"
#include "pagelib/devices/fonts/Charsets.h"
#include <QString>

namespace tyx {

static std::string WithoutControls(std::string utf8)
{
    std::erase_if(utf8, [](unsigned char byte) { return byte < ' ' && byte != '\t' && byte != '\n' && byte != '\r'; });
    return utf8;
}

std::string MarkupText(std::string_view text, int charset) { return WithoutControls(CharsetToUtf8(text, charset)); }

std::string MarkupText(std::string_view text, const TextFont& font)
{
    if (ResolveCharset(font.name, font.charset) != wingdingsCharset) return MarkupText(text, font.charset);
    QString signs;
    for (const char code : text) signs += QChar(GlyphCharacter(code, wingdingsCharset));
    return WithoutControls(signs.toStdString());
}

std::string HexColor(Color color)
{
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text = "#";
    for (const int part : {RedOf(color), GreenOf(color), BlueOf(color)})
        (text += digits[part / 16]) += digits[part % 16];
    return text;
}

std::tm LocalTime()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

}
