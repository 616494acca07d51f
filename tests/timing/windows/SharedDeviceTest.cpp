#include "core/Profile.h"
#include "timing/windows/race/ChronoChild.h"
#include "timing/windows/RaceWindow.h"

namespace {

/// A slalom whose window has the device, and a sprint with the same bibs.
struct TwoRaces : RaceWindow {
    explicit TwoRaces(int nbTimed = 0)
    {
        for (int bib = 1; bib <= nbTimed; ++bib) AddRun("B" + QString::number(bib), 1, {{"Tps_chrono", 95310}});
        Open();
        slalom = GetFrame();
        AddCompetition("DES", 1, 0);
        for (const int bib : {1, 2}) AddBoat("S" + QString::number(bib), bib);
    }

    void WillAnswerWhose(const char* answer) const
    {
        WillAnswer("Le chronomètre est à une autre compétition :\nManche 1 : Coupe\n\nLe prendre pour celle-ci ?\n"
                   "Manche 1 : Coupe",
            answer);
    }

    QString AllTimes() { return Query("Select Code_coureur, Tps_chrono From Resultat_Manche Order By 1"); }

    RaceFrame* slalom = nullptr;
};

}

TEST(SharedDevice, GoesToAnotherCompetitionByAQuestionAndComesBackByAKey)
{
    TwoRaces race;
    QStringList red;
    QObject::connect(&race.slalom->desk, &RaceDesk::LineLogged, [&](const QString& line, LogKind kind) {
        if (kind == LogKind::Error) red << line;
    });
    race.WillAnswerWhose("Oui");
    race.Open();
    race.Finish(1, "00:01:00.000");
    EXPECT_EQ(race.AllTimes(), "S1 60000");
    EXPECT_EQ(red.filter("a pris le chronomètre").size(), 1);

    race.main.Activate(*race.slalom);
    race.Choose("Chronomètre/Connecter");
    race.Finish(1, "00:01:35.310");
    EXPECT_EQ(race.AllTimes(), "B1 95310, S1 60000");
    EXPECT_EQ(race.main.portStatus, "Port série connecté ");
}

TEST(SharedDevice, StaysWhereItIsWhenTheNewWindowHasNothingToTimeOrTheUserSaysSo)
{
    for (const bool isTimed : {true, false}) {
        TwoRaces race;
        if (isTimed) race.AddRun("S1", 1, {{"Tps_chrono", 60000}});
        if (isTimed) race.AddRun("S2", 1, {{"Tps_chrono", -600}});
        else race.WillAnswerWhose("Non");
        race.Open();
        EXPECT_FALSE(race.Lines("Journal").filter("Le chronomètre reste à « Manche 1 : Coupe »").isEmpty());
        race.main.Activate(*race.slalom);
        race.Finish(1, "00:01:35.310");
        EXPECT_EQ(race.Stored(1, "Tps_chrono"), "95310");
        delete race.slalom;
        EXPECT_EQ(race.main.portStatus, "Port série déconnecté !");
    }
}

TEST(SharedDevice, GoesUnaskedFromAnotherCompetitionThatAwaitsNoBoat)
{
    TwoRaces race(12);
    race.Open();
    race.Finish(1, "00:01:00.000");
    EXPECT_TRUE(race.AllTimes().startsWith("B1 95310, ") && race.AllTimes().endsWith(", S1 60000"));
}

TEST(SharedDevice, GoesUnaskedToTheRunThatIsOpenedOnLineAndStaysThere)
{
    RaceWindow race;
    profile().Write("CHRONO_ONLINE", {{"FEU", 2}});
    race.Open(1);
    race.base.currentRun = 2;
    CChronoOnLineChild::Open(race.main, std::make_shared<COrpaDoc>(race.base));
    EXPECT_TRUE(race.main.findChildren<QMessageBox*>().isEmpty());
    const auto times = [&](const char* frame) {
        const int before = race.Query("Select Count(*) From Resultat_Chrono").toInt();
        race.device.Send(frame);
        return WaitUntil([&] { return race.Query("Select Count(*) From Resultat_Chrono").toInt() > before; });
    };
    EXPECT_TRUE(times("TN 0000 00 10:00:00.000*75\r"));

    for (QMdiSubWindow* window : race.main.area.subWindowList())
        if (dynamic_cast<CChronoChild*>(window)) delete window;
    race.Open(1); // to correct it
    EXPECT_TRUE(times("TN 0000 00 10:00:30.000*78\r"));

    race.device.Unplug();
    EXPECT_TRUE(WaitUntil([&] { return !race.main.findChildren<QMessageBox*>().isEmpty(); }));
    EXPECT_TRUE(race.main.findChild<QMessageBox*>()->text().endsWith("« Connecter »\ndans « Manche 2 : Coupe »."))
        << "not here";
}

TEST(SharedDevice, AWindowWithoutOneSaysWhy)
{
    RaceWindow race;
    race.OpenWithoutDevice();
    race.Choose("Chronomètre/Connecter");
    const auto* box = race.main.findChild<QMessageBox*>();
    ASSERT_TRUE(box);
    EXPECT_TRUE(box->text().startsWith("Cette fenêtre a été ouverte sans chronomètre."));
}

TEST(SharedDevice, JudgesTerminalsAreHeardByARunThatIsOverOnlyIfTheUserSaysSo)
{
    const struct {
        int run, nbBoats;
        const char *gates, *answer;
    } cases[] = {
        {2, 1, "", "Non"}, // a later run has begun
        {2, 1, "", "Oui"},
        {1, 12, "00000", "Non"}, // perhaps the final is under way, in a competition of its own
        {1, 11, "00000", nullptr},
        {1, 12, "0000", nullptr}, // their penalties are still to come
    };
    for (const auto& [run, nbBoats, gates, answer] : cases) {
        const PseudoTerminal terminals("COM4");
        RaceWindow race;
        profile().Write("DIRECTPENA", {{"Gestion", 1}, {"Port", 4}, {"Emission", 0}});
        for (int bib = 1; bib <= nbBoats; ++bib)
            race.AddRun("B" + QString::number(bib), run, {{"Tps_chrono", 95310}, {"Penalite", gates}});
        if (answer)
            WillAnswer(
                "Les pénalités que les juges envoient maintenant sont-elles pour cette manche ?\nManche 1 : Coupe",
                answer);
        race.Open(1);
        const auto isBar = [](const QDialog* dialog) { return dialog->windowTitle().startsWith("Gestion des Pén"); };
        EXPECT_EQ(std::ranges::any_of(race.main.findChildren<QDialog*>(), isBar), answer != QString("Non"))
            << run << " " << nbBoats << " " << gates;
    }
}
