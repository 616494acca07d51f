#include "report/entities/PageText.h"
#include "core/Number.h"
#include "report/style/Units.h"
#include <span>

namespace {

struct Escape {
    const char *sign, *word;
};
constexpr Escape escapes[] = {
    {":", "\\colon"}, {";", "\\semicolon"}, {",", "\\comma"}, {"\r\n", "\\newline"}, {"|", "\\bar"}, {"#", "\\hash"}};
constexpr std::span titleEscapes(escapes, 4);

QString Escaped(QString text, std::span<const Escape> which)
{
    for (const auto& [sign, word] : which) text.replace(QLatin1String(sign), QLatin1String(word));
    return text;
}

QString Unescaped(QString text, std::span<const Escape> which)
{
    for (const auto& [sign, word] : which) text.replace(QLatin1String(word), QLatin1String(sign));
    return text;
}

}

QString EscapePageText(QString text) { return Escaped(std::move(text), escapes); }
QString UnescapePageText(QString text) { return Unescaped(std::move(text), escapes); }
QString EscapeTitle(QString text) { return Escaped(std::move(text), titleEscapes); }
QString UnescapeTitle(QString text) { return Unescaped(std::move(text), titleEscapes); }

std::pair<QString, QString> SplitHeader(const QString& line)
{
    const QStringList parts = line.split(':');
    if (parts.size() != 2) return {};
    const QString fields = parts[1].trimmed();
    return {parts[0].trimmed(), fields.endsWith(';') ? fields.chopped(1) : fields};
}

QString PageField(int value) { return ',' + QString::number(value); }
QString PageField(double value) { return ',' + QString::number(value, 'f', 6); }
QString PageField(const QString& text) { return ',' + EscapePageText(text); }

QString PageField(const Stroke& stroke)
{
    return PageFields(stroke.on, PixelsToInches(stroke.width), stroke.style, stroke.color);
}

QString PageField(const ReportFont& font, int alignment)
{
    return PageFields(font.name, font.size, font.bold, font.italic, font.underline, font.strikeOut) +
           PageFields(font.color, alignment, font.characterSet);
}

int TokenReader::Int() { return LeadingInt(Raw()); }
double TokenReader::Double() { return LeadingDouble(Raw()); }
Stroke TokenReader::ReadStroke() { return {Flag(), InchesToPixels(Double()), Int(), Int()}; }

void TokenReader::ReadFont(ReportFont& font, int& alignment)
{
    font = {Text(), Int(), Flag(), Flag(), Flag(), Flag(), Int()};
    alignment = Int();
    font.characterSet = Int();
}
