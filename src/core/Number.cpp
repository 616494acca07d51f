#include "core/Number.h"
#include <charconv>
#include <climits>
#include <cmath>
#include <functional>
#include <limits>

int LeadingInt(QStringView text)
{
    text = text.trimmed();
    const bool negative = text.startsWith(u'-');
    if (negative || text.startsWith(u'+')) text = text.mid(1);
    qint64 value = 0;
    for (QChar c : text) {
        if (c < u'0' || c > u'9') break;
        value = std::min<qint64>(value * 10 + (c.unicode() - u'0'), qint64(1) << 31);
    }
    return Saturated(negative ? -value : value);
}

double LeadingDouble(QStringView text)
{
    text = text.trimmed();
    if (text.startsWith(u'+') && !text.startsWith(u"+-")) text = text.mid(1);
    const QByteArray latin = text.toLatin1();
    if (latin.isEmpty() || !strchr("-.0123456789", latin[0])) return 0; // "inf" and "nan" are words here
    double value = 0;
    std::from_chars(latin.begin(), latin.end(), value);
    return std::isfinite(value) ? value : 0;
}

int Saturated(qint64 value) { return int(std::clamp<qint64>(value, INT_MIN, INT_MAX)); }

QString Digits(int value, int width) { return QString::number(value).rightJustified(width, '0'); }

namespace {

struct Conversion {
    bool left = false, plus = false, space = false, alternate = false, zero = false;
    int width = 0, precision = -1;
    char letter = 0;
};

constexpr int most = 4096; // of width or precision: a longer one is a mistake in the format

int ReadCount(const QString& format, qsizetype& at)
{
    int count = 0;
    while (at < format.size() && format[at] >= u'0' && format[at] <= u'9')
        count = std::min(count * 10 + (format[at++].unicode() - u'0'), most);
    return count;
}

// The conversion that begins after a '%'; `at` moves behind it. Without a letter there is none.
Conversion Read(const QString& format, qsizetype& at)
{
    Conversion c;
    for (;; ++at) {
        const QChar flag = at < format.size() ? format[at] : QChar();
        if (flag == u'-') c.left = true;
        else if (flag == u'+') c.plus = true;
        else if (flag == u' ') c.space = true;
        else if (flag == u'#') c.alternate = true;
        else if (flag == u'0') c.zero = true;
        else break;
    }
    c.width = ReadCount(format, at);
    if (at < format.size() && format[at] == u'.') c.precision = ReadCount(format, ++at);
    while (at < format.size() && QStringView(u"hlLqjzt").contains(format[at])) ++at;
    if (at < format.size() && format[at].unicode() < 128) c.letter = char(format[at++].unicode());
    return c;
}

QString Padded(const Conversion& c, const QString& text)
{
    return c.left ? text.leftJustified(c.width) : text.rightJustified(c.width);
}

QString PaddedNumber(const Conversion& c, bool negative, QString digits, bool zeros)
{
    const QString sign = negative ? "-" : c.plus ? "+" : c.space ? " " : "";
    if (zeros && !c.left) digits = digits.rightJustified(c.width - sign.size(), '0');
    return Padded(c, sign + digits);
}

QString Integer(const Conversion& c, qint64 value)
{
    const bool isSigned = c.letter == 'd' || c.letter == 'i';
    const quint64 size = isSigned && value < 0 ? 0 - quint64(value) : isSigned ? quint64(value) : quint32(value);
    const int base = c.letter == 'o' ? 8 : c.letter == 'x' || c.letter == 'X' ? 16 : 10;
    QString digits = QString::number(size, base).rightJustified(std::max(c.precision, 0), '0');
    if (c.alternate && base == 16 && size) digits.prepend("0x");
    if (c.letter == 'X') digits = digits.toUpper();
    return PaddedNumber(c, isSigned && value < 0, digits, c.zero && c.precision < 0);
}

QString Real(const Conversion& c, double value)
{
    const char kind = char(tolower(c.letter));
    const auto form = kind == 'e'   ? std::chars_format::scientific
                      : kind == 'g' ? std::chars_format::general
                                    : std::chars_format::fixed;
    char digits[most + 400];
    const char* end =
        std::to_chars(digits, std::end(digits), std::abs(value), form, c.precision < 0 ? 6 : c.precision).ptr;
    QString text = QString::fromLatin1(digits, end - digits);
    if (c.letter != kind) text = text.toUpper();
    return PaddedNumber(c, std::signbit(value), text, c.zero && std::isfinite(value));
}

// Copies the format and puts `print` in place of the first conversion whose letter is one of `letters`.
QString Apply(const QString& format, const char* letters, const std::function<QString(const Conversion&)>& print)
{
    QString out;
    bool done = false;
    for (qsizetype at = 0; at < format.size();) {
        if (format[at] != u'%') {
            out += format[at++];
            continue;
        }
        const qsizetype start = at++;
        if (at < format.size() && format[at] == u'%') {
            out += format[at++];
            continue;
        }
        const Conversion c = Read(format, at);
        if (!done && c.letter && strchr(letters, c.letter)) {
            out += print(c);
            done = true;
        } else {
            out += u'%';
            at = start + 1;
        }
    }
    return out;
}

constexpr const char* integers = "diuxXo";
constexpr const char* reals = "fFeEgG";
constexpr const char* numbers = "diuxXofFeEgG";

}

QString FormatNumber(const QString& format, qint64 value)
{
    return Apply(format, numbers, [&](const Conversion& c) {
        return strchr(reals, c.letter) ? Real(c, double(value)) : Integer(c, value);
    });
}

QString FormatNumber(const QString& format, double value)
{
    return Apply(format, numbers, [&](const Conversion& c) {
        if (!strchr(integers, c.letter)) return Real(c, value);
        return Integer(c, std::abs(value) < 9e18 ? qint64(value) : 0);
    });
}

QString FormatText(const QString& format, const QString& text)
{
    return Apply(
        format, "s", [&](const Conversion& c) { return Padded(c, c.precision < 0 ? text : text.left(c.precision)); });
}
