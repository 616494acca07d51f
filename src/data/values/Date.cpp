#include "data/values/Date.h"
#include "core/Number.h"
#include <algorithm>
#include <cstring>
#include <utility>

static QString Word(const char* words, int index) { return QString(words).section(' ', index, index); }

static constexpr const char* months =
    "Janvier Février Mars Avril Mai Juin Juillet Août Septembre Octobre Novembre Décembre";
static constexpr const char* shortMonths = "Jan Fév Mar Avr Mai Jui Jul Aoû Sep Oct Nov Déc";
static constexpr const char* days = "Lundi Mardi Mercredi Jeudi Vendredi Samedi Dimanche";

int GetDaysInYear(int year) { return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0 ? 366 : 365; }

int GetDaysInMonth(int year, int month)
{
    if (month < 1 || month > 12) return 0;
    if (month == 2) return GetDaysInYear(year) - 337;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

int DateToDayNumber(int year, int month, int day)
{
    int number = day - 1;
    for (int y = 1900; y < year; ++y) number += GetDaysInYear(y);
    for (int m = 1; m < month; ++m) number += GetDaysInMonth(year, m);
    return number;
}

DateTime DayNumberToDate(int number)
{
    DateTime date;
    number = std::max(number, 0);
    for (; number >= GetDaysInYear(date.year); ++date.year) number -= GetDaysInYear(date.year);
    for (; number >= GetDaysInMonth(date.year, date.month); ++date.month)
        number -= GetDaysInMonth(date.year, date.month);
    date.day = number + 1;
    return date;
}

int GetDayOfWeekFromName(const QString& name)
{
    constexpr const char* names[7] = {"lu", "ma", "me", "je", "ve", "sa", "di"};
    for (int i = 0; i < 7; ++i)
        if (name.startsWith(QLatin1String(names[i]))) return i + 1;
    return -1;
}

static QString MonthOf(const DateTime& date, const char* names)
{
    return date.month >= 1 && date.month <= 12 ? Word(names, date.month - 1) : "???";
}

static QString DayOf(const DateTime& date)
{
    const int day = DateToDayNumber(date.year, date.month, date.day) % 7;
    return day >= 0 ? Word(days, day) : "???";
}

static constexpr struct {
    const char* name;
    QString (*print)(const DateTime& date);
} codes[] = {
    {"%4Y", [](const DateTime& d) { return Digits(d.year, 4); }},
    {"%2Y", [](const DateTime& d) { return Digits(d.year, 4).mid(2); }},
    {"%2M", [](const DateTime& d) { return Digits(d.month, 2); }},
    {"%aM", [](const DateTime& d) { return MonthOf(d, months); }},
    {"%a3M", [](const DateTime& d) { return MonthOf(d, shortMonths); }},
    {"%2D", [](const DateTime& d) { return Digits(d.day, 2); }},
    {"%aD", [](const DateTime& d) { return DayOf(d); }},
    {"%a3D", [](const DateTime& d) { return DayOf(d).left(3); }},
    {"%2h", [](const DateTime& d) { return Digits(d.hour, 2); }},
    {"%2m", [](const DateTime& d) { return Digits(d.minute, 2); }},
    {"%2s", [](const DateTime& d) { return Digits(d.second, 2); }},
    {"%3f", [](const DateTime& d) { return Digits(d.millisecond, 3).left(3); }},
    {"%-f", [](const DateTime& d) { return QString::number(d.millisecond); }},
};

QString FormatDate(const DateTime& date, const QString& format)
{
    QString out;
    for (qsizetype at = 0; at < format.size();) {
        const auto rest = QStringView(format).mid(at);
        const auto* code =
            rest[0] != '%' ? std::end(codes) : std::find_if(std::begin(codes), std::end(codes), [&](const auto& c) {
                return rest.startsWith(QLatin1String(c.name));
            });
        if (code == std::end(codes)) out += format[at++];
        else {
            out += code->print(date);
            at += qsizetype(strlen(code->name));
        }
    }
    return out;
}

DateTime Limited(DateTime date)
{
    date.month = std::clamp(date.month, 1, 12);
    date.day = std::clamp(date.day, 1, 31);
    date.hour = std::clamp(date.hour, 0, 23);
    date.minute = std::clamp(date.minute, 0, 59);
    date.second = std::clamp(date.second, 0, 59);
    date.millisecond = std::max(date.millisecond, 0);
    return date;
}

bool ParseDate(const QString& text, const QString& format, DateTime& date)
{
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    const bool hasYearFirst =
        text.size() > 4 && std::find_if_not(text.begin(), text.end(), isDigit) == text.begin() + 4;
    const bool yearFirst = format.isEmpty() ? hasYearFirst : !format.startsWith("%2D/%2M/");
    if (yearFirst && text.size() <= 3) return false;

    // The next number of at most so many digits; what stands between the numbers does not matter.
    const QChar* at = text.begin();
    const auto nextDigits = [&](qsizetype most) {
        at = std::find_if(at, text.end(), isDigit);
        const QChar* end = std::find_if_not(at, at + std::min<qsizetype>(most, text.end() - at), isDigit);
        return QStringView(std::exchange(at, end), end);
    };
    const auto next = [&](qsizetype most, int missing) {
        const QStringView number = nextDigits(most);
        return number.isEmpty() ? missing : LeadingInt(number);
    };
    date = {};
    if (yearFirst) {
        date.year = next(4, 0);
        date.month = next(2, 1);
        date.day = next(2, 1);
        if (date.year < 1) date.year = 1900;
    } else {
        date.day = next(2, 1);
        date.month = next(2, 1);
        const QStringView year = nextDigits(4);
        if (year.size() < 2) return false;
        date.year = LeadingInt(year);
        if (date.year <= 99) date.year += date.year > 49 ? 1900 : 2000;
    }
    date.hour = next(2, 0);
    date.minute = next(2, 0);
    date.second = next(2, 0);
    date.millisecond = next(9, 0);
    date = Limited(date);
    return true;
}
