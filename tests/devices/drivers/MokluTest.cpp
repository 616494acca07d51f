#include "devices/board/BoardPort.h"
#include "devices/drivers/DriverLibrary.h"
#include "Notices.h"
#include "PseudoTerminal.h"

#define MOKLU(name) library.Find(DRIVER_FUNCTION(name))

namespace {

struct Board {
    explicit Board(const QString& name) : cable(name) { link.Open({name}); }

    // "A12" for each frame that has come: its line and its text.
    QStringList Shown()
    {
        link.Write("!");
        QByteArray bytes;
        WaitUntil([&] { return (bytes += cable.Receive(0)).size() % 71 == 1 && bytes.endsWith('!'); });
        QStringList lines;
        for (qsizetype at = 0; at + 71 < bytes.size(); at += 71) {
            const QByteArray frame = bytes.mid(at, 71);
            EXPECT_EQ(frame.left(1) + frame.mid(2, 3) + frame[69], "\x1BS00\x03");
            EXPECT_EQ(std::accumulate(frame.begin(), frame.end() - 1, 0) & 127, frame[70]);
            lines << QString::fromLatin1(frame[1] + frame.mid(5, 64)).trimmed();
        }
        return lines;
    }

    PseudoTerminal cable;
    BoardPort link{[](int) {}};
};

struct Moklu : testing::Test {
    const DriverLibrary library{"Tableau", "moklu.dll"};
    Board board{"COM5"};
    SerialLink* const link = &board.link;
};

}

TEST_F(Moklu, SendsLinesAsALineDriver)
{
    EXPECT_EQ(MOKLU(PreAffiche)(link, "12", 1, 1), 0);
    EXPECT_EQ(MOKLU(Affiche)(link, 1), 0);
    EXPECT_EQ(board.cable.Receive(71), "\x1B\x41S0012" + QByteArray(62, ' ') + "\x03\x35");
    EXPECT_EQ(MOKLU(Efface)(link, 1), 0);
    EXPECT_EQ(board.cable.Receive(71), "\x1B\x41S00" + QByteArray(64, ' ') + "\x03\x12");

    for (const int outside : {0, 21}) {
        EXPECT_EQ(MOKLU(PreAffiche)(link, "x", outside, 1), -1);
        MOKLU(Affiche)(link, outside);
        MOKLU(Efface)(link, outside);
    }
    EXPECT_EQ(MOKLU(PreAffiche)(nullptr, "x", 1, 1), -1);
    MOKLU(PreAffiche)(link, "L\xC9VY\x03.", 20, 3);
    MOKLU(PreAffiche)(link, "7", 20, 1);
    MOKLU(Affiche)(link, -1);
    EXPECT_EQ(board.Shown(), QStringList({"A", "T7 LÉVY ."}));
}

TEST_F(Moklu, KeepsTextsWithinItsMatrix)
{
    MOKLU(SetText)(link, 0, -3, "first");
    MOKLU(SetText)(link, 19, 63, "abcd");
    MOKLU(SetText)(link, 19, INT_MAX, "far");
    MOKLU(SetText)(link, 21, 1, "below");
    EXPECT_EQ(board.Shown(), QStringList());
    MOKLU(Refresh)(link, 0, -1);
    MOKLU(Refresh)(link, 19, INT_MAX);
    EXPECT_EQ(board.Shown(), QStringList({"Afirst", "S" + QString(62, ' ') + "ab", "T"}));
    MOKLU(Clear)(link, 2, 99);
    MOKLU(Refresh)(link, 1, 1);
    MOKLU(Refresh)(link, 19, 19);
    EXPECT_EQ(board.Shown(), QStringList({"Afirst", "S"}));
}

TEST_F(Moklu, KeepsTwoBoardsApart)
{
    Board other("COM6");
    MOKLU(SetText)(link, 1, 1, "finish");
    MOKLU(SetText)(&other.link, 1, 1, "start");
    MOKLU(Refresh)(link, 1, 1);
    MOKLU(Refresh)(&other.link, 1, 1);
    EXPECT_EQ(board.Shown() + other.Shown(), QStringList({"Afinish", "Astart"}));
}
