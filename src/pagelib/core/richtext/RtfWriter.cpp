#include "pagelib/core/richtext/RtfWriter.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/core/NamedColors.h"
#include <utility>

namespace tyx {

namespace {

/// The reader cuts a fraction of a unit off, which must not cost a twip.
int ToTwips(int length) { return Truncated((length + (length < 0 ? -1.0 : 1.0)) * twipsPerUnit); }

int NearestNamedColor(Color color)
{
    std::array<std::pair<int, int>, 3> weights{{{RedOf(color), 100}, {GreenOf(color), 120}, {BlueOf(color), 130}}};
    std::ranges::sort(weights);
    const auto distance = [&](const NamedColor& named) {
        return weights[0].second * std::abs(RedOf(color) - RedOf(named.color)) +
               weights[1].second * std::abs(GreenOf(color) - GreenOf(named.color)) +
               weights[2].second * std::abs(BlueOf(color) - BlueOf(named.color));
    };
    return int(std::ranges::min_element(namedColors, {}, distance) - namedColors);
}

std::string Escaped(std::string_view text)
{
    std::string escaped;
    for (const unsigned char c : text) {
        if (c < ' ') escaped += {'\\', '\'', char('0' + c / 16), "0123456789abcdef"[c % 16]};
        else if (c == '{' || c == '}' || c == '\\') escaped += {'\\', char(c)};
        else escaped += char(c);
    }
    return escaped;
}

}

RtfWriter::RtfWriter(std::string_view tokens)
{
    for (RtfTokenWalker walker(tokens); const RtfToken token = walker.Next();) {
        const bool isOfFont = token.code == RtfCode::FontName || token.code == RtfCode::Charset;
        if (std::exchange(isFontPending, isOfFont) && !isOfFont) WriteFont();
        ApplyFormatCode(token, format);
        Write(token);
    }
}

std::string RtfWriter::GetText() const
{
    std::string text = "{\\rtf1{\\fonttbl";
    for (std::size_t number = fonts.size(); number > 0; --number) {
        const auto& [name, charset] = fonts[number - 1];
        text += "{\\f" + std::to_string(number) + "\\fcharset" + std::to_string(charset) + ' ' + Escaped(name) + ";}";
    }
    text += "}{\\colortbl";
    for (const auto& [name, color] : namedColors)
        text += "\\red" + std::to_string(RedOf(color)) + "\\green" + std::to_string(GreenOf(color)) + "\\blue" +
                std::to_string(BlueOf(color)) + ';';
    return text + '}' + body + '}';
}

void RtfWriter::Word(std::string_view word, std::optional<int> parameter)
{
    (body += '\\') += word;
    if (parameter) body += std::to_string(*parameter);
    endsWithWord = true;
}

void RtfWriter::Measure(std::string_view word, int length)
{
    const int twips = ToTwips(length);
    if (const int rest = Minus(length, FromTwips(twips))) Word(rtfRest, rest);
    Word(word, twips);
}

void RtfWriter::Write(const RtfToken& token)
{
    switch (token.code) {
    case RtfCode::Text:
        WriteParagraphFormat();
        if (std::exchange(endsWithWord, false) && !body.empty()) body += ' ';
        body += Escaped(token.bytes);
        return;
    case RtfCode::Tab:
    case RtfCode::LineBreak: WriteParagraphFormat(); return Word(token.code == RtfCode::Tab ? "tab" : "line");
    case RtfCode::Continued: WriteParagraphFormat(); return Word(rtfContinued);
    case RtfCode::ParagraphEnd:
        WriteParagraphFormat();
        written = {};
        return Word("par\\pard");
    case RtfCode::FontSize: return Word("fs", 2 * format.character.size);
    case RtfCode::TextColor: return Word("cf", NearestNamedColor(format.character.GetTextColor()));
    case RtfCode::Background: return Word("cb", NearestNamedColor(format.character.GetBackground()));
    case RtfCode::Subscript:
    case RtfCode::NormalPosition:
    case RtfCode::Superscript: return Word(std::ranges::find(rtfWords, token.code, &RtfWord::code)->word);
    default:
        for (const RtfAttribute& attribute : rtfAttributes)
            if (token.code == attribute.code) Word(attribute.word, token.value ? std::nullopt : std::optional(0));
    }
}

void RtfWriter::WriteFont()
{
    const RtfFont font{format.character.fontName, format.character.charset};
    const auto known = std::ranges::find_if(fonts, [&](const RtfFont& other) {
        return other.charset == font.charset && EqualIgnoringCase(other.name, font.name);
    });
    Word("f", int(known - fonts.begin()) + 1);
    if (known == fonts.end()) fonts.push_back(font);
}

// It may also change behind a line break. Tab stops can only be taken back together with the rest.
void RtfWriter::WriteParagraphFormat()
{
    const RtfParaFormat& paragraph = format.paragraph;
    if (paragraph == written) return;
    if (written != RtfParaFormat()) Word("pard");
    written = paragraph;
    if (paragraph.alignment != RtfCode::AlignLeft)
        Word(std::ranges::find(rtfWords, paragraph.alignment, &RtfWord::code)->word);
    for (const RtfMeasure& measure : rtfMeasures)
        if (paragraph.*measure.member != 0) Measure(measure.word, paragraph.*measure.member);
    for (const RtfSwitch& flag : rtfSwitches)
        if (paragraph.*flag.member) Word(flag.word);
    if (paragraph.defaultTab != RtfParaFormat().defaultTab) Measure("deftab", paragraph.defaultTab);
    for (const int stop : paragraph.tabs) Measure("tx", stop);
}

}
