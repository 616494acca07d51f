#include "data/values/Status.h"
#include "Notices.h"

TEST(Chrono, Prints)
{
    const struct {
        int chrono;
        const char* format;
        const char* text;
    } cases[] = {{3723456, "[P10]%xs,%2f", "3723,45"},
        {3723456, "[P1000]%-1h%-1m%2s", "1h02:03"},
        {5007, "[P10]%-1h%-1m%2s.%2f", "05.00"},
        {62450, "[P10]%-1h%-1m%2s.%2f", "1:02.45"},
        {3600000, "[P10]%-1h%-1m%2s.%2f", "1h00:00.00"},
        {62459, "%1h-%1m-%1s %3f %2f %1f %2x", "0-1-2 459 45 4 %2x"},
        {45296789, "[P10]%vide0%2hh%2m:%2s:%2f", "12h34:56:78"},
        {450000000, "%en%2h", "125"},
        {62450, "", "0001:02.450"},
        {62450, "[P10 %1m", "[P10 1"},
        // no time
        {0, "", "Nt"},
        {0, "[P9000]%ok0%2hh%2m:%2s", "00h00:00"},
        {0, "%-nt%vide0", "-"},
        {0, "%vide0", ""},
        {0, "%en", "-"},
        // statuses
        {-450, "", "Nq-50"},
        {-100, "", "???"},
        {-50, "", "Nt"},
        {-502, "", "Abd-2"},
        {-901, "", "Out-1"},
        {-300, "%2s", "Chute"},
        {-10000, "", ""},
        {-1000, "%en", "OUT1"},
        {-901, "%en", "DIC"},
        {-502, "%en", "DNF2"},
        {-505, "%en", "?"},
        {-300, "%en", "?"}};
    for (const auto& c : cases) EXPECT_EQ(FormatChrono(c.chrono, c.format), c.text) << c.chrono << ' ' << c.format;
}

TEST(Chrono, ReadsWhatIsTyped)
{
    const struct {
        const char* text;
        const char* format;
        int chrono;
    } cases[] = {{"10h05m30s25", "[P10]%2hh%2mm%2ss%2f", 36330250},
        {"1030", "[P59000]%ok0%2hh%2m", 37800000},
        {"10h", "[P59000]%ok0%2hh%2m", 36000000},
        {"130", "[P1000]%ok0%2mm%2s", 90000},
        {"1234", "", 1234},
        {"1234", "[P10]%2hh%2mm%2ss%2f", 12340},
        {"1234", "[P1000]%2m'%2ss", 754000},
        {"1:02.45", "", 62450},
        // the separators tell the units
        {"10h02:03", "%2hh%2m:%2s.%3f", 36123000},
        {"10:02:03", "%2hh%2m:%2s.%3f", 36123000},
        {"10h02", "[P10]%2hh%2mm%2ss%2f", 36120000},
        {"9h5:3.25", "%2hh%2m:%2s.%3f", 32703250},
        {"1:35", "[P10]%-1h%-1m%2s.%2f", 95000},
        {"1:35", "[P10]%xs,%2f", 95000},
        {"1:02:45", "[P10]%-1h%-1m%2s.%2f", 3765000},
        {"1:02.45", "[P10]%xs.%2f", 62450},
        {"1'02\"45", "[P10]%2m'%2s\"%2f", 62450},
        {"01:02:45", "[P10]%2m:%2s:%2f", 62450},
        {"12h34:56:78", "[P10]%vide0%2hh%2m:%2s:%2f", 45296780},
        {"0102:03.450", "", 3723450},
        {"10:30", "[P59000]%ok0%2hh%2m", 37800000},
        {"01m30", "[P1000]%ok0%2mm%2s", 90000},
        {"62.5", "", 62500},
        {"62,5", "[P10]%2hh%2mm%2ss%2f", 62500},
        {"62.4567", "", 62456},
        {" 62.5 ", "", 62500},
        {"00:00", "", 0},
        {"???", "", 0},
        {"99999999999999999999", "", 2147483647},
        // the format of results: bare digits are hundredths
        {"3723,45", "[P10]%xs,%2f", 3723450},
        {"1:02,45", "[P10]%xs,%2f", 62450},
        {"1:02:03,4", "[P10]%xs,%2f", 3723400},
        {"1h02:03.45", "[P10]%xs,%2f", 3723450},
        {"62,5", "[P10]%xs,%2f", 62500},
        {"6245", "[P10]%xs,%2f", 62450},
        {"-5", "[P10]%xs,%2f", 0},
        // words
        {"Dsq-3", "", -803},
        {"DNF12", "", -512},
        {"dnf2", "", -502},
        {"DNF-2", "", -502},
        {"Abd-2", "[P10]%xs,%2f", -502},
        {"ABD 150", "", -599},
        {"DIC-2", "", -903},
        {"DIC-99", "", -999},
        {"El2-1", "", -2000},
        {"OUT3", "", -900},
        {"Chute!", "", -300},
        {"nq", "", -400},
        {" Abs", "", -600},
        {"Nt", "", 0},
        {"", "", 0}};
    for (const auto& c : cases) EXPECT_EQ(ParseChrono(c.text, c.format), c.chrono) << c.text << ' ' << c.format;
}

TEST(Chrono, ReadsEveryStatusAsItIsWritten)
{
    for (const Status& status : statuses)
        if (*status.word) {
            EXPECT_EQ(ParseChrono(FormatChrono(status.value, {}), {}), status.value) << status.word;
        }
}

TEST(Chrono, ReadsPastedLists)
{
    const struct {
        const char* text;
        int chrono;
    } cases[] = {{"1:02.5", 62500},
        {" 1h02m03.45 ", 3723450},
        {"01h02m03s45", 3723450},
        {"1m02s", 62000},
        {"1:02", 1020},
        {"1:02.4567", 62456},
        {"0102", 62000},
        {"abs", -600},
        {"NQ", -400},
        {"chute", -300},
        {"DNF2", -502},
        {"Nt", 0},
        {"", 0}};
    for (const auto& c : cases) EXPECT_EQ(ParseLooseChrono(c.text), c.chrono) << c.text;
}

TEST(Chrono, OrdersTimesBeforeStatuses)
{
    const int order[] = {61000, 65000, -700, -5000, -1000, -400, -500, -501, -502, -800, -600, -900, -10000, 0};
    for (const int& a : order)
        for (const int& b : order) EXPECT_EQ(CompareChrono(a, b) < 0, &a < &b) << a << ' ' << b;
    EXPECT_EQ(CompareChrono(0, -300), 0);
    EXPECT_LT(CompareChrono(1, 2147483647), 0);

    const int orderOk0[] = {0, 61000, 65000, -700, -502, -501, -600, -300};
    for (const int& a : orderOk0)
        for (const int& b : orderOk0) EXPECT_EQ(CompareChronoOk0(a, b) < 0, &a < &b) << a << ' ' << b;
}

TEST(Chrono, RoundsToAStep)
{
    const int cases[][3] = {{13, 9, 18},
        {12, 9, 9},
        {1500, 1000, 2000},
        {62455, 10, 62460},
        {62454, 10, 62450},
        {62455, 1, 62455},
        {-500, 10, -500},
        {2147483647, 1000, 2147483647}};
    for (const auto& c : cases) EXPECT_EQ(RoundToStep(c[0], c[1]), c[2]) << c[0] << ' ' << c[1];
}
