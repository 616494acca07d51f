#include "data/values/Chrono.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/Status.h"
#include <algorithm>
#include <cstring>
#include <limits>
#include <optional>
#include <QRegularExpression>

namespace {

int Sign(std::strong_ordering order) { return order < 0 ? -1 : order > 0; }

// ---- Printing

QString FormatTime(int time, QString format)
{
    if (format.isEmpty()) format = "[P1]%2h%2m:%2s.%3f";
    const int h = time / 3600000, m = time / 60000 % 60, s = time / 1000 % 60, f = time % 1000;

    const auto code = [&](QStringView rest, QString& out) -> int {
        const auto is = [&](const char* name) { return rest.startsWith(QLatin1String(name)); };
        if (is("%2h")) return out += Digits(h, 2), 3;
        if (is("%1h")) return out += Digits(h, 1), 3;
        if (is("%-1h")) return out += h ? QString::number(h) + "h" : "", 4;
        if (is("%2m")) return out += Digits(m, 2), 3;
        if (is("%1m")) return out += Digits(m, 1), 3;
        if (is("%-1m")) return out += h ? Digits(m, 2) + ":" : m ? QString::number(m) + ":" : "", 4;
        if (is("%0m")) return out += (h ? Digits(m, 2) : QString::number(m)) + ":", 3;
        if (is("%xs")) return out += QString::number(time / 1000), 3;
        if (is("%2s")) return out += Digits(s, 2), 3;
        if (is("%1s")) return out += Digits(s, 1), 3;
        if (is("%3f")) return out += Digits(f, 3), 3;
        if (is("%2f")) return out += Digits(f / 10, 2), 3;
        if (is("%1f")) return out += Digits(f / 100, 1), 3;
        for (const char* silent : {"%ok0", "%inv", "%-nt", "%vide0", "%en"})
            if (is(silent)) return int(strlen(silent));
        return 0;
    };

    QString out;
    for (qsizetype at = format.startsWith('[') ? format.indexOf(']') + 1 : 0; at < format.size();) {
        const int read = format[at] == '%' ? code(QStringView(format).mid(at), out) : 0;
        if (!read) out += format[at];
        at += std::max(read, 1);
    }
    return out;
}

QString FormatEnglish(int chrono)
{
    if (chrono == 0) return "-";
    if (chrono == -901) return "DIC";
    if (chrono < -500 && chrono >= -504) return "DNF" + QString::number(-500 - chrono);
    if (chrono == ChronoEmpty) return {};
    const Status* status = FindStatus(chrono);
    return status && *status->english ? status->english : "?";
}

// ---- Reading

// Where the decimals begin, after a comma as after a point; -1 without them.
qsizetype DecimalsOf(const QString& text) { return std::max(text.lastIndexOf('.'), text.lastIndexOf(',')) + 1; }

// "1:35", "10h02" and "10h05m30s25": what stands between the digits tells their units, whatever the format.
std::optional<qint64> ParseUnits(const QString& text, const QString& format, int precision)
{
    static const QRegularExpression units(R"(^(\d+)([h:m'])(?:(\d+)(?:[:m'](\d+))?)?[ms"']?(?:[.,:s"](\d*))?$)",
        QRegularExpression::CaseInsensitiveOption);
    const auto found = units.match(text);
    if (!found.hasMatch()) return {};
    QStringList parts{found.captured(1), found.captured(3)};
    QString third = found.captured(4), fraction = found.captured(5);
    const bool beginsWithHours = found.captured(2).compare("h", Qt::CaseInsensitive) == 0 || precision >= 10000;
    if (!beginsWithHours && fraction.isEmpty() && format.contains(":%2f")) third.swap(fraction);
    if (beginsWithHours || !third.isEmpty()) parts << third;
    // "0102:03" has its hours and minutes in one.
    if (parts.size() == 2 && parts[0].size() > 3) parts = {parts[0].chopped(2), parts[0].right(2), parts[1]};

    qint64 seconds = 0;
    for (const QString& part : parts) seconds = std::min<qint64>(seconds, 100000) * 60 + LeadingInt(part);
    return seconds * 1000 + LeadingInt((fraction + "000").left(3));
}

// "62,45" and the count of hundredths "6245".
qint64 ParseSeconds(const QString& text)
{
    const qsizetype decimals = DecimalsOf(text);
    if (!decimals) return qint64(LeadingInt(text)) * 10;
    return qint64(LeadingInt(text)) * 1000 + LeadingInt((text.mid(decimals) + "000").left(3));
}

// The digits, read from their end: fraction, seconds, minutes, hours, as far as the precision goes.
qint64 ParseDigits(QString text, const QString& format, int precision)
{
    if (const qsizetype decimals = DecimalsOf(text); decimals && decimals < text.size()) {
        text.truncate(decimals + 3);
        const qsizetype count = text.size() - decimals;
        precision = count == 1 ? 100 : count == 2 ? 10 : 1;
    }
    QString digits;
    for (QChar c : text)
        if (c >= u'0' && c <= u'9') digits += c;

    qint64 time = 0;
    const auto take = [&](qsizetype count, qint64 unit) {
        time += LeadingInt(digits.right(count)) * unit;
        digits.chop(std::min(count, digits.size()));
    };
    if (precision <= 9) take(3, 1);
    else if (precision <= 99) take(2, 10);
    else if (precision <= 999) take(1, 100);
    if (precision < 10000) take(digits.size() > 2 && format.contains("%xs") ? digits.size() : 2, 1000);
    if (precision < 60000) take(2, 60000);
    take(digits.size(), 3600000);
    return time;
}

int Held(qint64 time) { return int(std::clamp<qint64>(time, 0, std::numeric_limits<int>::max())); }

// "Abd-2", "DNS-1" and "DNF2"
std::optional<int> ParseStatus(const QString& text)
{
    const auto begins = [&](const char* word) {
        return *word && text.startsWith(QLatin1String(word), Qt::CaseInsensitive);
    };
    const auto withKind = [&](int status, int at) {
        const int most = 99 - GetChronoSubNumber(status); // a larger one would be another status
        return status - int(std::min<qint64>(std::abs(qint64(LeadingInt(text.mid(at)))), most));
    };
    for (const Status& status : statuses)
        if (begins(status.word))
            return status.hasKinds ? withKind(status.value, int(strlen(status.word)) + 1) : status.value;
    for (const Status& status : statuses)
        if (begins(status.english)) return withKind(status.value, status.value == ChronoAbandon ? 3 : 4);
    if (begins("DIC")) return withKind(-901, 4);
    return {};
}

int ParseWith(const QString& text, const QString& format, int precision)
{
    if (const auto status = ParseStatus(text)) return *status;
    if (text.compare("NT", Qt::CaseInsensitive) == 0) return 0;
    if (const auto time = ParseUnits(text, format, precision)) return Held(*time);
    return Held(format == "[P10]%xs,%2f" ? ParseSeconds(text) : ParseDigits(text, format, precision));
}

}

int GetChronoClass(int chrono) { return chrono > 0 ? 1 : chrono / 100 * 100; }

int GetChronoSubNumber(int chrono) { return chrono > 0 ? chrono : -(chrono % 100); }

int GetChronoOrder(int chrono)
{
    if (chrono > 0) return 1;
    const Status* status = FindStatus(GetChronoClass(chrono));
    return status ? status->order : lastInRanking;
}

int CompareChrono(int a, int b)
{
    if (GetChronoClass(a) != GetChronoClass(b)) return GetChronoOrder(a) - GetChronoOrder(b);
    return Sign(GetChronoSubNumber(a) <=> GetChronoSubNumber(b));
}

int CompareChronoOk0(int a, int b)
{
    if (GetChronoClass(a) == GetChronoClass(b)) return Sign(a <=> b);
    return a == 0 ? -1 : b == 0 ? 1 : GetChronoOrder(a) - GetChronoOrder(b);
}

QString FormatChrono(int chrono, const QString& format)
{
    if (chrono > 0) return FormatTime(chrono, format);
    if (format.contains("%en")) return FormatEnglish(chrono);
    if (GetChronoClass(chrono) == 0) {
        if (format.contains("%ok0")) return FormatTime(0, format);
        return format.contains("%-nt") ? "-" : format.contains("%vide0") ? "" : "Nt";
    }
    const Status* status = FindStatus(GetChronoClass(chrono));
    const QString text = status ? status->word : "???";
    const int subNumber = GetChronoSubNumber(chrono);
    return subNumber ? text + "-" + QString::number(subNumber) : text;
}

int ParseChrono(const QString& text, const QString& format)
{
    return ParseWith(text.trimmed(), format, GetFormatPrecision(format));
}

int ParseLooseChrono(const QString& text)
{
    const QString trimmed = text.trimmed();
    if (!trimmed.isEmpty() && trimmed[0].isLetter()) return ParseWith(trimmed, {}, 1000);

    QString points = trimmed.endsWith('s') ? trimmed + "0" : trimmed; // "1m02s" has no fraction
    for (QChar separator : {u',', u':', u'h', u'm', u's'}) points.replace(separator, u'.');
    const QStringList parts = SplitToArray(points, '.');
    if (parts.size() < 2) return ParseWith(trimmed, {}, 1000);

    qint64 time = LeadingInt((parts.last() + "000").left(3)), unit = 1000;
    for (qsizetype i = parts.size() - 2; i >= 0 && unit <= 3600000; --i, unit *= 60)
        time += LeadingInt(parts[i]) * unit;
    return Held(time);
}

int GetFormatPrecision(const QString& format)
{
    const qsizetype end = format.indexOf(']');
    return format.startsWith("[P") && end > 0 ? LeadingInt(QStringView(format).mid(2, end - 2)) : 1;
}

int RoundToStep(int time, int step)
{
    if (time <= 0 || step <= 1) return time;
    const int rest = time % step;
    return Held(qint64(time) - rest + (rest >= step / 2 ? step : 0));
}
