#include "core/Text1252.h"
#include <algorithm>
#include <optional>
#include <QStringConverter>

// What stands at 0x80 to 0x9F; everywhere else it is Latin-1.
static constexpr char16_t high[32] = {
    0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x8D,   0x017D, 0x8F, //
    0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};

static std::optional<char> Byte(char16_t c)
{
    if (c < 0x80 || (c >= 0xA0 && c <= 0xFF)) return char(c);
    const auto* at = std::find(std::begin(high), std::end(high), c);
    if (at == std::end(high)) return {};
    return char(0x80 + (at - high));
}

QString From1252(const QByteArray& bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8);
    QString text = utf8(bytes);
    if (!utf8.hasError()) return text;
    text = QString::fromLatin1(bytes);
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
