// Style texts: read into a drawing style, or taken apart around their font.
#include "core/Number.h"
#include "report/style/ArvContext.h"
#include "report/style/FontSpec.h"

namespace {

/// The words of a style text, one by one. A font's name is one word, with its quotes.
class StyleWords {
public:
    explicit StyleWords(QStringView text) : rest(text) {}

    QStringView Next() // empty at the end
    {
        qsizetype start = 0;
        while (start < rest.size() && IsGap(rest[start])) ++start;
        rest = rest.sliced(start);
        const QStringView word = rest.first(WordLength());
        rest = rest.sliced(word.size());
        return word;
    }

    int Number() // 0, and the word stays, when it is none
    {
        const QStringView before = rest, word = Next();
        if (!word.isEmpty() && (word[0].isDigit() || word[0] == '-')) return LeadingInt(word);
        rest = before;
        return 0;
    }

private:
    static bool IsGap(QChar c) { return c.isSpace() || c == '[' || c == ']'; }

    qsizetype WordLength() const
    {
        if (rest.startsWith('\'')) {
            const qsizetype closing = rest.indexOf('\'', 1);
            return closing < 0 ? rest.size() : closing + 1;
        }
        qsizetype length = 0;
        while (length < rest.size() && !IsGap(rest[length]) && rest[length] != '\'') ++length;
        return length;
    }

    QStringView rest;
};

ColorRef ReadColor(StyleWords& words)
{
    const int red = words.Number(), green = words.Number();
    return MakeColorRef(red, green, words.Number());
}

// Takes the words of the font, and hands on the others.
void ReadFont(QStringView text, ReportFont& font, auto takeOther)
{
    if (text.indexOf('\'') != text.lastIndexOf('\'')) font = {font.name, font.size};
    StyleWords words(text);
    for (QStringView word; !(word = words.Next()).isEmpty();) {
        if (word.size() > 2 && word.front() == '\'' && word.back() == '\'') {
            const QStringView name = word.sliced(1).chopped(1);
            if (name != font.name) font.name = name.toString();
        } else if (word == u"S") {
            if (const int size = words.Number(); size > 0) font.size = size;
        } else if (word == u"B") font.bold = true;
        else if (word == u"I") font.italic = true;
        else if (word == u"U") font.underline = true;
        else if (word == u"RGB") font.color = ReadColor(words);
        else if (word.front() != '\'') takeOther(word);
    }
}

}

bool CArvContext::Apply(QStringView styleText)
{
    bool isForOneText = false;
    ReadFont(styleText, font, [&](QStringView word) {
        if (word == u"N") isForOneText = true;
        else if (word == u"L") align = 'L';
        else if (word == u"CE") align = 'C';
        else if (word == u"R") align = 'R';
        else if (word == u"TOP") verticalAlign = 'T';
        else if (word == u"VCE") verticalAlign = 'C';
        else if (word == u"BORDER") borders = AllBorders;
        else if (word == u"NOBORDER") borders = 0;
    });
    return isForOneText;
}

StyledText::StyledText(const QString& withBlock)
{
    const qsizetype length = withBlock.startsWith('[') ? withBlock.indexOf(']') + 1 : 0;
    style = withBlock.left(length);
    text = withBlock.mid(length);
}

StyleScope::StyleScope(CArvContext& style, QStringView styleText) : style(style)
{
    if (styleText.isEmpty()) return;
    before = style;
    if (!style.Apply(styleText)) before.reset();
}

StyleScope::~StyleScope()
{
    if (before) style = std::move(*before);
}

FontSpec::FontSpec(QStringView styleText)
{
    QStringList others;
    ReadFont(styleText, font, [&](QStringView word) { others << word.toString(); });
    otherTokens = others.join(' ');
}

QString FontSpec::ToString(bool bracket) const
{
    QString text = otherTokens + " '" + font.name + "' S " + QString::number(font.size);
    if (font.bold) text += " B";
    if (font.italic) text += " I";
    if (font.underline) text += " U";
    if (const QColor color = ToQColor(font.color); font.color)
        text += QString(" RGB %1 %2 %3").arg(color.red()).arg(color.green()).arg(color.blue());
    return bracket ? '[' + text.trimmed() + ']' : text.trimmed();
}
