#include "data/Date.h"
#include "core/Number.h"
#include <algorithm>
#include <cstring>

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

static QString Digits(int value, int width) { return QString::number(value).rightJustified(width, '0'); }

QString FormatDate(const DateTime& date, const QString& format)
{
    const bool month = date.month >= 1 && date.month <= 12;
    const int day = DateToDayNumber(date.year, date.month, date.day) % 7;
    const struct {
        const char* name;
        QString text;
    } codes[] = {
        {"%4Y", Digits(date.year, 4)},
        {"%2Y", Digits(date.year, 4).mid(2)},
        {"%2M", Digits(date.month, 2)},
        {"%aM", month ? Word(months, date.month - 1) : "???"},
        {"%a3M", month ? Word(shortMonths, date.month - 1) : "???"},
        {"%2D", Digits(date.day, 2)},
        {"%aD", day >= 0 ? Word(days, day) : "???"},
        {"%a3D", day >= 0 ? Word(days, day).left(3) : "???"},
        {"%2h", Digits(date.hour, 2)},
        {"%2m", Digits(date.minute, 2)},
        {"%2s", Digits(date.second, 2)},
        {"%3f", Digits(date.millisecond, 3).left(3)},
        {"%-f", QString::number(date.millisecond)},
    };
    QString out;
    for (qsizetype at = 0; at < format.size();) {
        const auto rest = QStringView(format).mid(at);
        const auto* code = std::find_if(
            std::begin(codes), std::end(codes), [&](const auto& c) { return rest.startsWith(QLatin1String(c.name)); });
        if (code == std::end(codes)) out += format[at++];
        else {
            out += code->text;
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
    const bool yearFirst = format.isEmpty() ? text.size() > 4 && !text[4].isDigit() : !format.startsWith("%2D/%2M/");
    if (text.size() <= (yearFirst ? 3 : 7)) return false;
    const auto part = [&](qsizetype at, qsizetype count, int missing) {
        return text.size() >= at + count ? LeadingInt(QStringView(text).mid(at, count)) : missing;
    };
    date = {};
    if (yearFirst) {
        date.year = part(0, 4, 0);
        date.month = part(5, 2, 1);
        date.day = part(8, 2, 1);
        if (date.year < 1) date.year = 1900;
    } else {
        date.day = part(0, 2, 1);
        date.month = part(3, 2, 1);
        date.year = LeadingInt(QStringView(text).mid(6, 4));
        if (date.year <= 99) date.year += date.year > 49 ? 1900 : 2000;
    }
    date.hour = part(11, 2, 0);
    date.minute = part(14, 2, 0);
    date.second = part(17, 2, 0);
    date.millisecond = LeadingInt(QStringView(text).mid(std::min<qsizetype>(20, text.size())));
    date = Limited(date);
    return true;
}
