#include "data/values/StatusText.h"
#include "data/values/Status.h"
#include <QRegularExpression>

QString CompleteStatusText(const QString& text, const QString& format)
{
    constexpr std::pair<const char*, const char*> beginnings[] = {
        {"n", "Nt"}, {"nt", "Nt"}, {"a", "Abs"}, {"ab", "Abs"}, {"d", "Dsq"}, {"ds", "Dsq"}};
    const QString typed = text.trimmed();
    const auto is = [&](const char* word) { return typed.compare(QLatin1String(word), Qt::CaseInsensitive) == 0; };
    for (const Status& status : statuses)
        if (*status.name && is(status.word)) return status.word;
    for (const auto& [beginning, code] : beginnings)
        if (is(beginning)) return code;
    return FormatChrono(ParseChrono(typed, format), format);
}

static std::optional<int> ReadStatus(const QString& word)
{
    const int status = ParseChrono(CompleteStatusText(word, {}), {});
    const QString shown = FormatChrono(status, {});
    const bool fits = status < 0 ? word.size() <= shown.size() : shown.startsWith(word, Qt::CaseInsensitive);
    return fits && status <= 0 ? std::optional(status) : std::nullopt;
}

// As a stopwatch or a sheet has it: 5'35"31, 5mn35s31 and "5 35 31" are 5:35.31. Where whole seconds are timed, the last
// one is 5:35:31.
static QString WithColons(QString typed, int precision)
{
    static const QRegularExpression spaced(R"(^(\d+) +(\d+) +(\d+)$)"), last(R"( ?("|''|s)$)"),
        seconds(R"( ?("|''|s) ?)"), minutes(" ?(mi?n|m|') ?"), hours(" ?[hH] ?");
    return typed.replace(spaced, precision < 1000 ? R"(\1:\2.\3)" : R"(\1:\2:\3)")
        .remove(last)
        .replace(seconds, ".")
        .replace(minutes, ":")
        .replace(hours, "h");
}

bool HasStrayMark(const QString& typed)
{
    static const QRegularExpression mark(R"(['"])"), seconds(R"(^\d{1,3} ?("|'') ?\d\d$)"),
        minutes(R"(^(\d+ ?[hH] ?[0-5]\d|\d+) ?(mi?n|m|') ?[0-5]\d( ?("|''|s|[.,]) ?\d*)?$)");
    return typed.contains(mark) && !typed.contains(seconds) && !typed.contains(minutes);
}

static int ReadSeconds(QString number, int precision)
{
    const int time = qRound(number.replace(',', '.').toDouble() * 1000);
    return time - time % precision;
}

// Such as 14:75 and 1h118. 60 may be: spreadsheets round up to it.
static bool IsOnNoClock(const QString& typed, const QString& format)
{
    static const QRegularExpression overSixty(R"(([h:]|[.,](?=\d+[h:.,]))(\d{3}|6[1-9]|[7-9]\d))");
    const qint64 digits = typed.toLongLong() * GetFormatPrecision(format) / 1000; // without their fraction
    const bool areOverSixty = (digits > 99 && digits % 100 > 60) || (digits > 9999 && digits / 100 % 100 > 60);
    return typed.contains(overSixty) || (areOverSixty && !format.contains("%xs"));
}

std::optional<int> ReadTypedTime(const QString& text, const QString& format)
{
    static const QRegularExpression seconds(R"(^(\d{1,6}([.,]\d+)?) ?("|''|s)$)");
    static const QRegularExpression plain(R"(^\d{1,8}([.,]\d{0,3})?$)"), inParts(R"(^\d{1,3}([h:.,]\d{1,3}){1,3}$)"),
        fraction(R"([.,]\d*$)"), overAMinute(R"(^(\d+[6-9]\d|1[0-5]\d)[.,]\d)"), wholeMinutes(R"(^\d+h\d+$)");
    const int precision = std::max(GetFormatPrecision(format), 1);
    const QString trimmed = text.trimmed(), typed = WithColons(trimmed, precision);
    if (trimmed.isEmpty() || trimmed[0].isLetter()) return ReadStatus(trimmed);
    if (const auto unit = seconds.match(trimmed); unit.hasMatch()) return ReadSeconds(unit.captured(1), precision);

    if (IsOnNoClock(typed, format)) return {};
    int time;
    if (typed.contains(plain) || typed.contains(wholeMinutes)) {
        time = ParseChrono(typed, format);
        if (typed.contains(overAMinute) && time != ReadSeconds(typed, 1)) return {}; // "682,4" is no 6 min 82
    } else if (typed.contains(inParts)) {
        time = ParseLooseChrono(typed.contains(fraction) ? typed : typed + ".0");
    } else {
        return {};
    }
    return time - time % precision;
}

QString DescribeDropped(const QString& text, const QString& format)
{
    static const QRegularExpression twoMinutes(R"(^1[0-5]\d[.,]\d{1,3}$)");
    const QString typed = text.trimmed(), quoted = QString("« %1 »").arg(text);
    const bool isTwoTimes = typed.contains(twoMinutes) && !ReadTypedTime(typed, format);
    static const QRegularExpression beforeOneDigit(R"((?<=['hH])(?=\d(\D|$)))");
    const QString whole = QString(typed).replace(beforeOneDigit, "0");
    const bool lacks0 = HasStrayMark(typed) && !HasStrayMark(whole) && ReadTypedTime(whole, format);
    if (!isTwoTimes)
        return quoted + " n'a pas été validé, rien n'est enregistré" + (lacks0 ? " : écrivez " + whole : QString());
    const auto shown = [](int time) { return FormatChrono(time, "%1m:%2s,%2f"); };
    return quoted + QString(" : %1 ou %2 ? Rien n'est enregistré")
                        .arg(shown(ParseChrono(typed, format)), shown(ReadSeconds(typed, 1)));
}

std::optional<int> ReadPastedTime(const QString& text, const QString& format)
{
    static const QRegularExpression seconds(R"(^(\d{1,3}|\d{1,6}[.,]\d+)$)"); // more digits alone are typed: "9531"
    const QString pasted = text.trimmed();
    if (pasted == "-") return ChronoNone;                          // as lists of results show it
    if (pasted.compare("AB", Qt::CaseInsensitive) == 0) return {}; // "Abd" in the federation's files, "Abs" when typed
    if (!pasted.contains(seconds)) return ReadTypedTime(pasted, format);
    return ReadSeconds(pasted, std::max(GetFormatPrecision(format), 1));
}

std::optional<int> ReadEditedTime(const QString& text, const QString& typed, const QString& format)
{
    const bool isChosen = text != CompleteStatusText(typed, format);
    const QString& meant = isChosen ? text : typed;
    return HasStrayMark(meant) ? std::nullopt : ReadTypedTime(meant, format);
}

bool IsLikelyTime(int time, const QString& typed, const QString& activity, int bestOfOthers, int slowestOfOthers)
{
    constexpr int second = 1000, minute = 60 * second, hour = 60 * minute;
    const bool isMarathon = activity == "MAR" || activity == "MER";
    const int quickest = bestOfOthers > 0 ? std::max(10 * second, bestOfOthers / 3 * 2)
                         : isMarathon     ? 6 * minute
                                          : 30 * second;
    if (slowestOfOthers > 0 && time >= 3 * std::max(slowestOfOthers, 45 * second)) return false;
    const bool hasHours = typed.contains('h', Qt::CaseInsensitive);
    const int slowest = activity == "SLA" ? 10 * minute : activity != "DES" ? 10 * hour : hasHours ? 5 * hour : hour;
    static const QRegularExpression points(R"(^\d[.,]\d+[.,]\d+$)");
    if (slowest > hour && typed.contains(points)) return false;
    return time <= 0 || (time >= quickest && time < slowest);
}

QString InUnits(int time)
{
    constexpr int minute = 60000, hour = 60 * minute;
    return FormatChrono(time,
        time < minute ? "%1s,%2f s"
        : time < hour ? "%1m min %2s,%2f s"
                      : "%1h h %2m min %2s,%2f s");
}
