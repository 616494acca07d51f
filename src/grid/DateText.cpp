#include "grid/DateText.h"
#include "core/Number.h"

QString GetDateFormat(DateOrder order)
{
    constexpr const char* formats[] = {"%2D/%2M/%4Y", "%2D/%2M/%2Y", "%4Y/%2M/%2D", "%2Y/%2M/%2D"};
    return formats[int(order)];
}

constexpr int firstYear = 1900, lastYear = 9999; // of the calendar

static std::optional<DateTime> DaysFrom(const DateTime& date, qint64 days)
{
    const qint64 number = DateToDayNumber(date.year, date.month, date.day) + days;
    if (number < 0 || number >= DateToDayNumber(lastYear + 1, 1, 1)) return {};
    return DayNumberToDate(int(number));
}

// Three groups of digits. A group ends where its digits do, or when it is full: "01022024".
static std::optional<DateTime> ParseDigits(const QString& text, DateOrder order)
{
    DateTime date;
    auto at = text.begin();
    for (const QChar field : QString(order >= DateOrder::Y4MD ? "YMD" : "DMY")) {
        const bool isYear = field == 'Y';
        const int most = isYear && order != DateOrder::Y2MD ? 4 : 2; // at the end a short year may be whole as well
        QString digits;
        while (at != text.end() && (*at < u'0' || *at > u'9')) ++at;
        while (at != text.end() && *at >= u'0' && *at <= u'9' && digits.size() < most) digits += *at++;
        if (digits.isEmpty()) return {};
        if (isYear && digits.size() == 3) digits.remove(0, 1);
        int number = digits.toInt();
        if (isYear && digits.size() < 4) number += number < 50 ? 2000 : 1900;
        (isYear ? date.year : field == 'M' ? date.month : date.day) = number;
    }
    const bool exists = date.year >= firstYear && date.day >= 1 && date.day <= GetDaysInMonth(date.year, date.month);
    return exists ? std::optional(date) : std::nullopt;
}

std::optional<DateTime> ParseDateText(
    const QString& text, DateOrder order, const DateTime& present, const DateTime& today)
{
    const QString typed = text.trimmed().toLower();
    if (typed.isEmpty() || typed == "a") return DaysFrom(today, 0);
    if (typed == "d") return DaysFrom(today, 1);
    if (typed == "h") return DaysFrom(today, -1);
    if (typed[0] == '+') return DaysFrom(present, LeadingInt(QStringView(typed).mid(1)));
    if (typed[0] == '-') return DaysFrom(present, -qint64(LeadingInt(QStringView(typed).mid(1))));
    if (const int day = GetDayOfWeekFromName(typed); day > 0 && typed.size() == 2) {
        const int now = DateToDayNumber(present.year, present.month, present.day) % 7 + 1;
        return DaysFrom(present, day > now ? day - now : day - now + 7);
    }
    return ParseDigits(typed, order);
}
