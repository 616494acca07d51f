#include "data/values/Date.h"
#include "Notices.h"

TEST(Date, Prints)
{
    const DateTime date{2024, 3, 5, 14, 3, 9, 5};
    EXPECT_EQ(FormatDate(date, "%aD %2D %aM %4Y"), "Mardi 05 Mars 2024");
    EXPECT_EQ(FormatDate(date, "%a3D %2D %a3M %2Y"), "Mar 05 Mar 24");
    EXPECT_EQ(FormatDate(date, "%2h:%2m:%2s.%3f.%-f %2x%"), "14:03:09.005.5 %2x%");
    EXPECT_EQ(FormatDate({2024, 8, 1}, "%aM %a3M"), "Août Aoû");
}

TEST(Date, Reads)
{
    const struct {
        const char* text;
        const char* format;
        const char* date;
    } cases[] = {{"29/02/24", "", "2024/02/29 00:00:00.0"},
        {"17/05/2024", "", "2024/05/17 00:00:00.0"},
        {"2024/05/17", "", "2024/05/17 00:00:00.0"},
        {"17/05/75", "%2D/%2M/%4Y", "1975/05/17 00:00:00.0"},
        {"5/3/2024", "", "2024/03/05 00:00:00.0"},
        {"17/5/2024", "", "2024/05/17 00:00:00.0"},
        {"5/3/98", "%2D/%2M/%4Y", "1998/03/05 00:00:00.0"},
        {"17/05", "", nullptr},
        {"17/05/24 14:03", "%2D/%2M/%4Y %2h:%2m", "2024/05/17 14:03:00.0"},
        {"2024-13-40 25:61:61.5", "", "2024/12/31 23:59:59.5"},
        {"2024", "%4Y", "2024/01/01 00:00:00.0"},
        {"0000/05/17", "", "1900/05/17 00:00:00.0"},
        {"17/05/2", "%2D/%2M/%4Y", nullptr},
        {"", "", nullptr}};
    for (const auto& c : cases) {
        DateTime date;
        const bool read = ParseDate(c.text, c.format, date);
        EXPECT_EQ(read ? FormatDate(date, "%4Y/%2M/%2D %2h:%2m:%2s.%-f") : QString(), c.date) << c.text;
    }
}

TEST(Date, CountsDays)
{
    EXPECT_EQ(DateToDayNumber(1900, 1, 1), 0);
    EXPECT_EQ(DateToDayNumber(2024, 2, 29), 45349);
    for (int number : {0, 58, 59, 365, 45349, 45350, 73049}) {
        const DateTime date = DayNumberToDate(number);
        EXPECT_EQ(DateToDayNumber(date.year, date.month, date.day), number);
    }
    EXPECT_EQ(DayNumberToDate(-5), DateTime());
    EXPECT_EQ(GetDaysInMonth(2000, 2), 29);
    EXPECT_EQ(GetDaysInMonth(1900, 2), 28);
    EXPECT_EQ(GetDaysInMonth(2024, 13), 0);
    EXPECT_EQ(GetDayOfWeekFromName("mardi"), 2);
    EXPECT_EQ(GetDayOfWeekFromName("Mardi"), -1);
}
