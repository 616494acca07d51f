#include "timing/race/Terminals.h"
#include "core/Profile.h"
#include "PseudoTerminal.h"
#include "timing/Race.h"
#include <gtest/gtest.h>

namespace {

/// A slalom of five gates whose terminals are on COM4, and are polled only when asked.
struct Judges : RaceBase {
    explicit Judges(const char* mode = "I", int nbBoats = 1) : RaceBase({.nbBoats = nbBoats})
    {
        profile() = Profile(folder.filePath("ondalis.ini"));
        profile().Write(
            "DIRECTPENA", {{"Port", 4}, {"Mode", mode}, {"Secteur", 2}, {"TimerEmission", 10}, {"Emission", 0}});
        link.emplace(TerminalStore(station.desk));
        QObject::connect(&*link, &TerminalLink::LineHandled, [this](const QString&, bool isAccepted) {
            answers += isAccepted ? '+' : '-';
        });
        link->Open();
    }

    QString Send(const QByteArray& bytes, int nbAnswers = 1)
    {
        terminals.Send(bytes);
        WaitUntil([&] { return answers.size() >= nbAnswers; });
        return std::exchange(answers, {});
    }

    QByteArray PollAll()
    {
        int nbPolls = 0;
        const QObject receiver;
        QObject::connect(&*link, &TerminalLink::SectorChanged, &receiver, [&] {
            if (++nbPolls == 2) profile().Write("DIRECTPENA", {{"Emission", 0}});
        });
        profile().Write("DIRECTPENA", {{"Emission", 1}});
        WaitUntil([&] { return nbPolls >= 2; });
        QByteArray polls;
        while (polls.count('\r') < 2 && !testing::Test::HasFailure()) polls += terminals.Receive(1);
        return polls;
    }

    PseudoTerminal terminals{"COM4"};
    Station<SlalomRules> station{base};
    std::optional<TerminalLink> link;
};

}

TEST(Terminals, APenaltyIsStoredToldToThePeersAndAcknowledgedInTheNextPoll)
{
    Judges race;
    EXPECT_EQ(race.PollAll(), "p,A,-1\rp,B,-1\r");
    EXPECT_EQ(race.Send(QByteArray("\rB,B,57,2,1\rP,A,12,3=2/\0", 24)), "+");
    EXPECT_EQ(race.Send("5=5,1,4\r"), "+");
    EXPECT_EQ(race.Stored(12), "..2.5");
    EXPECT_EQ(race.station.TakeFrames(), "P 12 2 3, P 12 50 5");
    EXPECT_EQ(race.PollAll(), "p,A,12\rp,B,-1\r");

    EXPECT_EQ(race.Send("B,A,80,1,4\r"), "+");
    EXPECT_EQ(race.PollAll(), "p,A,-1\rp,B,-1\r");
}

TEST(Terminals, ALineOfWhichSomethingIsLostIsNotAccepted)
{
    const struct {
        const char* mode;
        int nbBoats;
        QByteArray line;
        const char *answer, *stored;
        int lastBib;
    } cases[] = {
        {"E", 3, "P,A,12,2=0:2:5,1,4", "+", "...025.........", 12},
        {"I", 1, "P,A,12,1=2/2=4/3=0,1,4", "-", "2....", -1},
        {"I", 1, "P,A,12,1=2/6=2/0=2,1,4", "-", "2....", 12},
        {"I", 1, "P,A,99,1=2,1,4", "-", "", 99},
        {"I", 1, "P,C,12,1=2,1,4", "-", "", -1},
        {"I", 3, "P,A,12,1=2,1,4", "-", "", 12},
        {"E", 1, "P,A,12,1=2:2:2,1,4", "-", "", 12},
        {"E", 1, "P,A,12,1=2,1,4", "-", "", 12},
        {"I", 1, "P,A,12,1=2,1," + QByteArray(5000, '0'), "-", "", -1},
    };
    for (const auto& [mode, nbBoats, line, answer, stored, lastBib] : cases) {
        SCOPED_TRACE(line.left(40).toStdString());
        Judges race(mode, nbBoats);
        EXPECT_EQ(race.Send(line + '\r'), answer);
        EXPECT_EQ(race.Stored(12), stored);
        EXPECT_EQ(race.link->GetSectors()[0].lastBib, lastBib);
    }
}

TEST(Terminals, ASectorThatIsSentAgainSaysWhichCorrectionItUndoes)
{
    Judges race;
    EXPECT_EQ(race.Send("P,A,12,1=2/2=5,1,4\r"), "+");
    race.station.rules.SetGate(12, {1, 0, 0});
    EXPECT_EQ(race.Send("P,A,12,1=2/2=5,1,5\r"), "+");
    EXPECT_EQ(race.Stored(12), "25...");
    EXPECT_EQ(race.station.errors, QStringList{"LOG > Dossard 12 : porte 1, 0 remplacé par 2, du terminal"});
}

TEST(Terminals, WhatTheDatabaseRefusesIsAcknowledgedOnlyOnceItIsStored)
{
    Judges race;
    EXPECT_EQ(race.Send("P,A,12,1=2,1,4\r"), "+");
    race.driver.Execute("Create Trigger Full Before Update On Resultat_Manche Begin Select Raise(Abort, 'full'); End");
    race.station.TakeFrames();
    for (int times = 0; times < 2; ++times) EXPECT_EQ(race.Send("P,A,12,2=5,1,5\r"), "-");
    EXPECT_EQ(race.PollAll(), "p,A,-1\rp,B,-1\r");

    race.driver.Execute("Drop Trigger Full");
    EXPECT_EQ(race.Send(""), "+");
    EXPECT_EQ(race.Stored(12), "25...");
    EXPECT_EQ(race.station.TakeFrames(), "P 12 50 2") << "once, however often it was repeated";
    EXPECT_EQ(race.PollAll(), "p,A,12\rp,B,-1\r");
}

TEST(Terminals, ThePortIsTakenUpAgainOnceItIsThere)
{
    Judges race;
    race.terminals.Unplug();
    ASSERT_TRUE(WaitUntil([&] { return !race.link->GetPort().IsOpen(); }));
    race.terminals.PlugIn();
    ASSERT_TRUE(WaitUntil([&] { return race.link->GetPort().IsOpen(); }));
    EXPECT_EQ(race.Send("P,A,12,1=2,1,4\r"), "+");
}

TEST(Terminals, PenaltiesArriveWhileAListIsSentAndNobodyIsPolled)
{
    Judges race;
    std::optional<bool> isSent;
    QObject::connect(&*race.link, &TerminalLink::ListEnded, [&](bool sent) {
        isSent = sent;
        profile().Write("DIRECTPENA", {{"Emission", 0}});
    });
    profile().Write("DIRECTPENA", {{"Emission", 1}});
    race.link->Send({{"i\r", 50}, {"x\r", 50}});
    EXPECT_EQ(race.Send("P,A,12,1=2,1,4\r"), "+");
    WaitUntil([&] { return isSent.has_value(); });
    EXPECT_EQ(isSent, true);
    EXPECT_EQ(race.terminals.Receive(4), "i\rx\r");
}
