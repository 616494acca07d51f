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
    if (QUtf8StringView(bytes).isValidUtf8()) return QString::fromUtf8(bytes);
    QString text = QString::fromLatin1(bytes);
    for (QChar& c : text)
        if (c.unicode() >= 0x80 && c.unicode() < 0xA0) c = high[c.unicode() - 0x80];
    return text;
}

QByteArray To1252(const QString& text)
{
    QByteArray bytes;
    bytes.reserve(text.size());
    for (QChar c : text)
        if (!c.isLowSurrogate()) bytes += Byte(c.unicode()).value_or('?');
    return bytes;
}

bool Fits1252(const QString& text)
{
    return std::all_of(text.begin(), text.end(), [](QChar c) { return Byte(c.unicode()).has_value(); });
}
