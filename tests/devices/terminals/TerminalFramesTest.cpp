#include "devices/terminals/TerminalFrames.h"
#include "Fixture.h"

static QString Described(const std::optional<TerminalReport>& report)
{
    if (!report) return "refused";
    QString text = QString("%1 M%2 (%3)").arg(report->sector).arg(report->counters[0]).arg(report->counters[1]);
    if (report->battery) return text + QString(" %1%").arg(*report->battery);
    text += QString(" bib %1").arg(report->bib);
    for (const auto& [gate, boat, seconds] : report->penalties)
        text += QString(" %1.%2=%3").arg(gate).arg(boat).arg(seconds);
    return text + std::array{"", " skipped", " broken"}[report->list];
}

TEST(TerminalFrames, LinesAreReadAsFarAsTheyMakeSense)
{
    const struct {
        const char* line;
        bool isTeamMode;
        const char* read;
    } cases[] = {
        {"P,A,12,3=2/7=5,1,4", false, "0 M1 (4) bib 12 3.0=2 7.0=50"},
        {"<<Pena,C,12,3=0,1,4", false, "2 M1 (4) bib 12 3.0=0"},
        {"P,A,12,3=2/7=4/8=0,1,4", false, "0 M1 (4) bib 12 3.0=2 broken"},
        {"P,A,12,3=2/7,1,4", false, "0 M1 (4) bib 12 3.0=2 broken"},
        {"P,B,5,4=0:2:5,2,1", true, "1 M2 (1) bib 5 4.1=0 4.2=2 4.3=50"},
        {"P,B,5,4=0:2/5=2:2:2,2,1", true, "1 M2 (1) bib 5 5.1=2 5.2=2 5.3=2 skipped"},
        {"P,B,5,4=0:2:5,2,1", false, "1 M2 (1) bib 5 broken"}, // else the whole team would get its first boat's 0
        {"B,C,57,2,1", false, "2 M2 (1) 57%"},
        {"B,C,120,2,1", false, "2 M2 (1) 100%"},
        {"B,C,-1,2,1", false, "2 M2 (1) -1%"},
        {"P,A,0,3=2,1,4", false, "refused"},
        {"P,A,12,,1,4", false, "refused"},
        {"P,A,12,3=2,1", false, "refused"},
        {"P,AB,12,3=2,1,4", false, "refused"},
        {"B,1,57,2,1", false, "refused"},
        {"p,A,12", false, "refused"},
        {"<<", false, "refused"},
    };
    for (const auto& [line, isTeamMode, read] : cases)
        EXPECT_EQ(Described(ReadTerminalLine(line, isTeamMode)), read) << line;
}

static QString Described(const std::vector<ListFrame>& frames)
{
    QString text;
    for (const ListFrame& frame : frames) text += QString::fromLatin1(frame.bytes) + QString("[%1]").arg(frame.pause);
    return text;
}

TEST(TerminalFrames, TheStartListGoesInStartOrderAndNoNameShiftsAField)
{
    const std::vector<TerminalBoat> boats{
        {"3", "SANS RANG", "C1"}, {"20", "DE LA FONTAIN Jean", "K1HS  X", 2}, {"100", "LÉVY,A\rB", "K1D", 1}};
    EXPECT_EQ(Described(StartListFrames(2, boats, 40)),
        "[40]i,2,3\r[1000]d,100,LÉVY A B,K1D,1\r[40]d,20,DE LA FONTAIN,K1HS,2\r[40]d,3,SANS "
        "RANG,C1,3\r[80]x,2,3\r[1000]");
    EXPECT_EQ(Described(StartListFrames(1, {}, 40)), "[40]i,1,0\r[1040]x,1,0\r[1000]");
}

TEST(TerminalFrames, RankedBibsArePackedIntoFrames)
{
    std::vector<TerminalBoat> boats{{"1", "", ""}, {"2", "", "", 0}};
    for (int bib = 120; bib > 100; --bib) boats.push_back({QString::number(bib), "", "", bib - 100});
    EXPECT_EQ(Described(StartRankFrames(1, boats, 40)),
        "[40]i,1,20\r[1000]r,1,101,102,103,104,105,106,107,108,109,110,111,112,113,114\r[40]"
        "r,15,115,116,117,118,119,120\r[80]x,1,20\r[1000]");
}
