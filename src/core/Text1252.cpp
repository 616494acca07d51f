#include "core/Text1252.h"
#include <algorithm>
#include <optional>
#include <QUtf8StringView>

// What stands at 0x80 to 0x9F; everywhere else it is Latin-1.
static constexpr char16_t high[] =
    u"\u20AC\u0081\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152\u008D\u017D\u008F"
    u"\u0090\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122\u0161\u203A\u0153\u009D\u017E\u0178";

static std::optional<char> Byte(char16_t c)
{
    if (c < 0x80 || (c >= 0xA0 && c <= 0xFF)) return char(c);
    const auto* at = std::find(high, high + 32, c);
    if (at == high + 32) return {};
    return char(0x80 + (at - high));
}

QString From1252(const QByteArray& bytes)
{
    return QUtf8StringView(bytes).isValidUtf8() ? QString::fromUtf8(bytes) : FromPlain1252(bytes);
}

QString FromPlain1252(const QByteArray& bytes)
{
    QString text = QString::fromLatin1(bytes);
    for (QChar& c : text)
        if (c.unicode() >= 0x80 && c.unicode() < 0xA0) c = high[c.unicode() - 0x80];
    return text;
}

// The letter without its accent.
static char Plain(QChar c)
{
    static const QString strokes = "ŁłĐđ", letters = "LlDd";
    if (const qsizetype at = strokes.indexOf(c); at >= 0) return letters[at].toLatin1();
    const QString parts = c.decomposition();
    return parts.isEmpty() ? '?' : Byte(parts[0].unicode()).value_or('?');
}

QByteArray To1252(const QString& text)
{
    QByteArray bytes;
    bytes.reserve(text.size());
    for (QChar c : text)
        if (const auto byte = Byte(c.unicode())) bytes += *byte;
        else if (!c.isLowSurrogate()) bytes += Plain(c);
    return bytes;
}

QByteArray To1252OrUtf8(const QString& text)
{
    const QByteArray bytes = To1252(text);
    return From1252(bytes) == text ? bytes : text.toUtf8();
}
