#include "core/Number.h"
#include "Notices.h"

TEST(Number, ReadsTheLeadingInteger)
{
    const struct {
        const char* text;
        int value;
    } cases[] = {{"12abc", 12},
        {" -3", -3},
        {"+7", 7},
        {"abc", 0},
        {"", 0},
        {"-", 0},
        {"99999999999", 2147483647},
        {"-99999999999", -2147483647 - 1}};
    for (const auto& c : cases) EXPECT_EQ(LeadingInt(QString(c.text)), c.value) << c.text;
}

TEST(Number, ReadsTheLeadingDecimal)
{
    const struct {
        const char* text;
        double value;
    } cases[] = {{"12.5 m", 12.5}, {"1e3", 1000}, {"-.5", -0.5}, {"+2", 2}, {"inf", 0}, {"-inf", 0}, {"", 0}, {"x", 0}};
    for (const auto& c : cases) EXPECT_EQ(LeadingDouble(QString(c.text)), c.value) << c.text;
}

TEST(Number, AppliesFormatsOfReportsAndScripts)
{
    const struct {
        const char* format;
        qint64 value;
        const char* text;
    } integers[] = {{"%-ld", 12, "12"},
        {"%05d|%d", -42, "-0042|%d"},
        {"%-5ld|", 7, "7    |"},
        {"%+.3d", 7, "+007"},
        {"%X", 255, "FF"},
        {"%.1lf", 3, "3.0"},
        {"100%% %d", 5, "100% 5"},
        {"%s %n %*d %", 5, "%s %n %*d %"},
        {"%99999999d", 5, nullptr}};
    for (const auto& c : integers) {
        const QString text = FormatNumber(c.format, c.value);
        if (c.text) EXPECT_EQ(text, c.text) << c.format;
        else EXPECT_LT(text.size(), 10000);
    }
    EXPECT_EQ(FormatNumber("%-.2lf", 12.5), "12.50");
    EXPECT_EQ(FormatNumber("%08.2f", -3.14159), "-0003.14");
    EXPECT_EQ(FormatNumber("%d pts", 12.9), "12 pts");
    EXPECT_EQ(FormatNumber("%.0f", 1e300).size(), 301);
    EXPECT_EQ(FormatText("[%-6s]", "Pau"), "[Pau   ]");
    EXPECT_EQ(FormatText("%.2s%d", "Pau"), "Pa%d");
}
