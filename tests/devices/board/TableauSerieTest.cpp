#include "devices/board/TableauSerie.h"
#include "core/Profile.h"
#include "devices/board/BoardRace.h"
#include "devices/Station.h"
#include "Notices.h"

namespace {

struct LineBoard : testing::Test {
    struct Rows : BoardSimulator {
        explicit Rows(QStringList& shown) : shown(shown) {}
        void ShowRows(const QStringList& rows) override { shown = rows; }
        QStringList& shown;
    };
    Boards& Open(std::initializer_list<std::pair<const char*, QVariant>> keys)
    {
        profile().ReplaceSection(
            "Tableau", {{"Dll", "moklu.dll"}, {"Ini", "STANDARD.INI"}, {"Port", "COM6"}, {"Vitesse", 115200}});
        profile().Write("Tableau", keys);
        return board.emplace(BoardSettings(1), race, [this](const QString&) { return std::make_unique<Rows>(rows); });
    }
    const Station station;
    BoardRace race;
    QStringList rows;
    std::optional<CTableauSerie> board;
};

}

TEST_F(LineBoard, TheSimulatorStandsInForABoardWithoutPort)
{
    Open({{"Simulation", 1}, {"NbLignes", 4}}).ShowBibTime(12, true, false, 5000, "%xs");
    EXPECT_EQ(race.errors.value(0), "*** Erreur Initialisation Tableau *** ");
    EXPECT_EQ(rows.value(0), "  12 DUPONT JEAN           5");
    EXPECT_EQ(rows.value(2), "  12 DUPONT Jean       67,43   1");
    board->ShowPage(Boards::Race);
    EXPECT_EQ(rows.join("").trimmed(), "");

    WriteBoardFile("Long.ini", "[Course]\nLigne_1_1=A|ABCDEFG|1|7");
    Open({{"Ini", "Long.ini"}, {"Simulation", 1}, {"NbLignes", 2}, {"NbColonnes", 4}, {"Eridan", 1}})
        .ShowCompetitor({.bib = 12, .finished = true});
    EXPECT_EQ(rows, QStringList({"ABCD", "EFG"}));
}

TEST_F(LineBoard, TheSlalomPageShowsEveryTimeInSecondsAndABoatThatStartsAgain)
{
    Open({{"Ini", "Slalom.ini"}, {"Simulation", 1}, {"NbLignes", 4}}).ShowBibTime(12, true, false, 5000, "%2m:%2s");
    board->ShowBibTime(12, true, true, -1, {});
    board->ShowBibTime(12, true, false, 61000, "%2m:%2s");
    EXPECT_EQ(rows.value(0), "  12 DUPONT JEAN       61,00    ");
    EXPECT_EQ(rows.value(1), "  12 DUPONT Jean       67,43   1");
    EXPECT_EQ(rows.value(2), rows.value(1));
}

TEST_F(LineBoard, WhatCannotStartSaysWhy)
{
    WriteBoardFile("Vide.ini", "[Course]\nLigne_1_1=E|x|0|5");
    EXPECT_FALSE(Open({{"Ini", "Vide.ini"}}).HasDriver());
    EXPECT_FALSE(Open({{"Ini", "Perdu.ini"}}).HasDriver());
    EXPECT_EQ(race.errors,
        QStringList({"Tableau : champ incorrect [Course] Ligne_1_1 dans Vide.ini",
            "Tableau Fichier : Vide.ini sans aucun champ",
            "Tableau Fichier : Perdu.ini introuvable"}));
    EXPECT_EQ(race.log, QStringList());

    EXPECT_FALSE(Open({{"Dll", "perdu.dll"}}).HasDriver());
    board->ShowBibTime(12, true, true, -1, {});
    EXPECT_EQ(TakeNotices().size(), 2);
    EXPECT_FALSE(Open({{"Dll", FindFile("Chrono/Rendax.so")}}).HasDriver());
    EXPECT_EQ(TakeNotices().size(), 1);
}

TEST_F(LineBoard, ADriverWithoutPortGetsALinkThatDiscards)
{
    const TrialBoard trial;
    WriteBoardFile("Court.ini", "[Course]\nLigne_1_1=A|Zoé|1|3");
    for (const auto& key : {std::pair<const char*, QVariant>("UsePortCom", 0), {"AutoConfig", 1}}) {
        Open({{"Dll", "reseau.dll"}, {"Ini", "Court.ini"}, key}).ShowBibTime(12, true, true, -1, {});
        EXPECT_EQ(trial.Calls(), "SetPathApp;InitDll;Zoé;Affiche 1 1;");
    }
    EXPECT_EQ(race.errors, QStringList());
}

TEST_F(LineBoard, OneThatWasUnpluggedIsLoggedOnceAndOpenedAgain)
{
    BoardCable cable("COM6");
    Open({}).ShowBibTime(12, true, true, -1, {});
    EXPECT_TRUE(cable.Shows("2 12 DUPONT Jean 1:07.43 1"));
    cable.Unplug();
    ASSERT_TRUE(WaitUntil([&] { return board->ShowBibTime(7, true, true, -1, {}), !race.errors.isEmpty(); }));
    board->ShowBibTime(3, true, true, -1, {});
    cable.PlugIn();
    board->ShowPage(Boards::Race);
    board->ShowBibTime(3, true, false, 8000, "%xs");
    EXPECT_TRUE(cable.Shows("1 3 LÉVY/ROUX 8"));
    EXPECT_EQ(race.errors.size(), 1);
}

TEST_F(LineBoard, ASlowPortGetsTheLatestOfEachLine)
{
    BoardCable cable("COM6");
    QDateTime now = SteadyClock();
    LineDriver driver("Moklu", [&] { return now; });
    ASSERT_TRUE(driver.Bind() && driver.link.Open({"COM6", "1200"}));
    const QString page = "[Course]\nLigne_1_1=E|::TPS|1|9\nLigne_2_1=A|ChronoGeneral::Dossard|1|9";
    BoardPages pages(ReadTemplate(page), race, driver);
    const auto pass = [&](int tenths) {
        for (int i = 0; i < tenths * 10; ++i) now = now.addMSecs(10), driver.link.timer.Poll();
    };
    for (int time = 100; time <= 10000; time += 100, pass(1))
        pages.ShowCompetitor({.bib = 7, .time = time, .text = "%xs.%1f"});
    pages.ShowCompetitor({.bib = 12, .finished = true});
    pass(15);
    driver.link.Write(QByteArray("\x1B@").leftJustified(71, '!').toStdString()); // marks the moment
    pass(50);

    QStringList frames;
    ASSERT_TRUE(WaitUntil([&] { return !(frames += cable.Frames()).filter("!").isEmpty(); }));
    EXPECT_LE(frames.size(), 21); // 0.59 s each
    EXPECT_EQ(frames.mid(frames.size() - 3, 2), QStringList({"2 12", "1"}));
}
