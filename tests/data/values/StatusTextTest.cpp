#include "data/values/StatusText.h"
#include <gtest/gtest.h>

TEST(StatusText, CompletesStatusesAndTimes)
{
    const std::pair<const char*, const char*> cases[] = {
        {"n", "Nt"},
        {"NT", "Nt"},
        {"nq", "Nq"},
        {"Nq", "Nq"},
        {"A", "Abs"},
        {"ab", "Abs"},
        {"abd", "Abd"},
        {"d", "Dsq"},
        {"ds", "Dsq"},
        {" des ", "Des"},
        {"10245", "1:02.45"},
        {"1:02.4", "1:02.40"},
        {"", "Nt"},
        {"abd-2", "Abd-2"},
    };
    for (const auto& [typed, expected] : cases)
        EXPECT_EQ(CompleteStatusText(typed, "[P10]%-1m%2s.%2f").toStdString(), expected) << typed;
}

TEST(StatusText, WhatIsNeitherATimeNorAStatusHasNoValue)
{
    constexpr const char *seconds = "[P10]%xs,%2f", *minutes = "[P10]%-1h%-1m%2s.%2f";
    const std::tuple<const char*, const char*, std::optional<int>> cases[] = {
        {"95,31", seconds, 95310},
        {"9531", seconds, 95310},
        {"95.317", seconds, 95310},
        {"1:35,31", seconds, 95310},
        {"1:35", seconds, 95000},
        {"14h05", seconds, 50700000},
        {"140231", minutes, 842310},
        {"14.02.31", minutes, 842310},
        {"1h04:2.3", minutes, 3842300},
        {"5'35\"31", seconds, 335310},
        {"5'35\"", minutes, 335000},
        {"5 35 31", seconds, 335310},
        {"5'35''31", seconds, 335310},
        {"5mn35s", minutes, 335000},
        {"5 min 35 s 31", seconds, 335310},
        {"5m35.31s", minutes, 335310},
        {"125,31 s", minutes, 125310},
        {"682,4", minutes, {}}, // of seconds, where minutes come first
        {"99,90", minutes, 99900},
        {"100,20", minutes, {}}, // 1:00,20 or 1:40,20
        {"159,99", minutes, {}},
        {"100,20", seconds, 100200},
        {"754,56", minutes, 474560},
        {"10020", minutes, 60200},
        {"1615,7", minutes, 975700},
        {"168,42", seconds, 168420},
        {"1 35 31", "[P1000]%-1h%-1m%2s", 5731000},
        {"95 31", seconds, {}},     // or 95:31
        {"14.553,65", minutes, {}}, // of no clock
        {"1:75,31", seconds, {}},
        {"1h118", minutes, {}},
        {"1:02:75", minutes, {}},
        {"147565", minutes, {}},
        {"1h14'75\"", minutes, {}},
        {"1753065", minutes, {}},
        {"175", "[P1000]%-1h%-1m%2s", {}},
        {"14:60,00", minutes, 900000}, // to which a spreadsheet has rounded up
        {"146000", minutes, 900000},
        {"9531", minutes, 95310},
        {"75", "[P1000]%-1h%-1m%2s", 75000},
        {"17565", seconds, 175650},
        {"175.31.20", minutes, 10531200},
        {"ab", seconds, -600},
        {"Abd-2", seconds, -502},
        {"n", seconds, 0},
        {"", seconds, 0},
        {"9x5", seconds, {}},
        {"95,,31", seconds, {}},
        {"-600", seconds, {}},
        {"abc", seconds, {}},
        {"dessous", seconds, {}},
        {"x12", minutes, {}},
    };
    for (const auto& [typed, format, expected] : cases) EXPECT_EQ(ReadTypedTime(typed, format), expected) << typed;
}

// On a French keyboard ' is the 4 and " the 3 without Shift.
TEST(StatusText, AMarkWhereAStopwatchHasNoneIsADigitThatWasMeant)
{
    constexpr const char* format = "[P10]%xs,%2f";
    const std::pair<const char*, std::optional<int>> cases[] = {
        {"1'35\"31", 95310},
        {"1'35''31", 95310},
        {"1'35\"", 95000},
        {"1'35,31", 95310},
        {"1'37.10", 97100},
        {"1' 35\" 31", 95310},
        {"1mn35\"31", 95310},
        {"14'02", 842000},
        {"1h04'20", 3860000},
        {"1h04'20\"31", 3860310},
        {"1H04'20", 3860000},
        {"1 h 04 mn 20", 3860000},
        {"95\"31", 95310},
        {"95''31", 95310},
        {"95,13", 95130},
        {"14'", {}},
        {"95\"", {}},
        {"95\"3", {}}, // 9533
        {"95,1\"", {}},
        {"1'35,3\"", {}},
        {"1'5\"20", {}},
        {"1'4,35", {}},
        {"1'\"5", {}},
        {"1'60", {}},
        {"1'3531", {}},
        {"1h4'20", {}}, // 1h4420
        {"10:02'35\"", {}},
        {"'35,31", {}},
    };
    for (const auto& [typed, expected] : cases)
        EXPECT_EQ(ReadEditedTime(CompleteStatusText(typed, format), typed, format), expected) << typed;
    EXPECT_EQ(ReadPastedTime("95\"", format), 95000);
    for (const auto& [typed, advice] : {std::pair("1'5\"31", "écrivez 1'05\"31"), {"1h4'20", "écrivez 1h04'20"}})
        EXPECT_TRUE(DescribeDropped(typed, format).endsWith(advice)) << typed;
    EXPECT_TRUE(DescribeDropped("95\"3", format).endsWith("rien n'est enregistré"));
}

TEST(StatusText, DigitsAreNoTimeThatABoatCannotHave)
{
    constexpr const char *tenths = "[P100]%-1h%-1m%2s.%1f", *seconds = "[P1000]%-1h%-1m%2s", *slalom = "[P10]%xs,%2f",
                         *hundredths = "[P10]%-1h%-1m%2s.%2f";
    const struct {
        const char *typed, *format, *activity;
        bool expected;
        int bestOfOthers = 0, slowestOfOthers = 0;
    } cases[] = {
        {"140231", tenths, "DES", false},
        {"14023", tenths, "DES", true},
        {"1h40:23.1", tenths, "DES", true},
        {"15h16:40", tenths, "DES", false}, // an hour of the day
        {"1:02:31", tenths, "DES", false},  // a stopwatch shows 1:02.31 so
        {"1402", hundredths, "DES", false},
        {"140231", seconds, "MAR", false},
        {"24031", seconds, "MAR", true},
        {"1.08.45", seconds, "MAR", false},
        {"14.02.31", seconds, "MAR", true},
        {"1.08.45", slalom, "SLA", true},
        {"13531", slalom, "SLA", true},
        {"95312", slalom, "SLA", false},
        {"1:35:31", slalom, "SLA", false},
        {"2095,31", slalom, "SLA", false},
        {"95", slalom, "SLA", false},
        {"abs", slalom, "SLA", true},
        {"1353", slalom, "SLA", false}, // 1:35.3, of the first boat
        {"6000", slalom, "SLA", true, 89990},
        {"5999", slalom, "SLA", false, 90000},
        {"2400", slalom, "SLA", true, 25000}, // on a short course, once its first time was accepted
        {"953", slalom, "SLA", false, 13530},
        {"abs", slalom, "SLA", true, 90000},
        {"11204", hundredths, "MAR", false}, // 1 h 12 min 04
        {"1 12 04", hundredths, "MER", false},
        {"60000", hundredths, "MAR", true},
        {"11204", hundredths, "MAR", true, 70000},
        {"11204", hundredths, "DES", true},
        {"1500,00", tenths, "DES", false, 90000, 300000},
        {"1500,00", tenths, "DES", true, 90000, 300100},
        {"134,99", slalom, "SLA", true, 25000, 30000},
        {"135,00", slalom, "SLA", false, 25000, 30000},
    };
    for (const auto& [typed, format, activity, expected, best, slowest] : cases)
        EXPECT_EQ(IsLikelyTime(*ReadTypedTime(typed, format), typed, activity, best, slowest), expected) << typed;
}

TEST(StatusText, ANumberOfASpreadsheetIsOneOfSeconds)
{
    constexpr const char *slalom = "[P10]%xs,%2f", *descent = "[P1000]%-1h%-1m%2s";
    const std::tuple<const char*, const char*, std::optional<int>> cases[] = {
        {"14:05", slalom, 845000},
        {"1:02:45", slalom, 3765000},
        {" 1:35,31 ", slalom, 95310},
        {"9531", slalom, 95310},
        {"abs", slalom, -600},
        {"AB", slalom, {}}, // an abandonment in the federation's files
        {"", slalom, 0},
        {"95", slalom, 95000},
        {"95,3125", slalom, 95310},
        {"125.4", descent, 125000},
        {"14:02.31", descent, 842000},
        {"n.c.", slalom, {}},
    };
    for (const auto& [pasted, format, expected] : cases) EXPECT_EQ(ReadPastedTime(pasted, format), expected) << pasted;
}
