#include "grid/DateText.h"
#include <gtest/gtest.h>

TEST(DateText, ReadsWhatPeopleType)
{
    const DateTime tuesday{2024, 3, 12}, today{2024, 2, 28};
    const char* const none = "";
    const struct {
        const char* text;
        DateOrder order;
        const char* expected;
    } cases[] = {
        {"ma", DateOrder::DMY4, "19/03/2024"},
        {"me", DateOrder::DMY4, "13/03/2024"},
        {"LU", DateOrder::DMY4, "18/03/2024"},
        {"+10", DateOrder::DMY4, "22/03/2024"},
        {"-12", DateOrder::DMY4, "29/02/2024"},
        {"+", DateOrder::DMY4, "12/03/2024"},
        {"-99999999999", DateOrder::DMY4, none},
        {"+2147483647", DateOrder::DMY4, none},
        {"", DateOrder::DMY4, "28/02/2024"},
        {" a ", DateOrder::DMY4, "28/02/2024"},
        {"d", DateOrder::DMY4, "29/02/2024"},
        {"h", DateOrder::DMY4, "27/02/2024"},
        {"1/2/24", DateOrder::DMY4, "01/02/2024"},
        {"01022024", DateOrder::DMY4, "01/02/2024"},
        {"3 4 99", DateOrder::DMY4, "03/04/1999"},
        {"3-4-024", DateOrder::DMY4, "03/04/2024"},
        {"31/12/49", DateOrder::DMY2, "31/12/49"},
        {"31/12/50", DateOrder::DMY2, "31/12/50"},
        {"31/12/2024", DateOrder::DMY2, "31/12/24"},
        {"20240315", DateOrder::Y4MD, "2024/03/15"},
        {"240315", DateOrder::Y2MD, "24/03/15"},
        {"31/02/24", DateOrder::DMY4, none},
        {"29/02/23", DateOrder::DMY4, none},
        {"12/13/24", DateOrder::DMY4, none},
        {"1/1/0001", DateOrder::DMY4, none},
        {"12/05", DateOrder::DMY4, none},
        {"mardi", DateOrder::DMY4, none},
    };
    for (const auto& c : cases) {
        const auto date = ParseDateText(c.text, c.order, tuesday, today);
        EXPECT_EQ(date ? FormatDate(*date, GetDateFormat(c.order)).toStdString() : none, c.expected) << c.text;
    }
    EXPECT_EQ(ParseDateText("31/12/50", DateOrder::DMY2, today, today)->year, 1950);
}
