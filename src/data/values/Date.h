#pragma once
#include <QString>

/// The Gregorian calendar and the program's date formats, on plain numbers. Day 0 is Monday 1 January 1900.

struct DateTime {
    int year = 1900, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    auto operator<=>(const DateTime&) const = default;
};

int GetDaysInYear(int year);
int GetDaysInMonth(int year, int month);
int DateToDayNumber(int year, int month, int day);
DateTime DayNumberToDate(int number);
int GetDayOfWeekFromName(const QString& name); // "ma" is 2; -1 for no day

/// Codes such as "%2D/%2M/%4Y %2h:%2m" and, for names, "%aD %2D %aM".
QString FormatDate(const DateTime& date, const QString& format);

/// Reads "2024/05/17 14:03" or "17/05/24 14:03", whichever the format names; without a format the text itself tells.
/// Answers false when the year is missing. Parts out of range are brought into it.
bool ParseDate(const QString& text, const QString& format, DateTime& date);
DateTime Limited(DateTime date);
