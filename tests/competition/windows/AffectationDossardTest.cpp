#include "competition/windows/AffectationDossard.h"
#include "Fixture.h"
#include "Grids.h"
#include "Picture.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

TEST(AffectationDossard, BibsAreTypedShiftedDrawnAndFiltered)
{
    Database database;
    database.AddCompetition("SLA");
    for (int i = 0; i < 6; ++i)
        database.AddBoat(
            "K1H" + QString::number(i), i < 4 ? i + 3 : 0, i % 2 ? "K1H" : "C1H", {{"Sexe", i % 3 ? "M" : "F"}});
    CAffectationDossard window(database.base, nullptr);
    ExpectTidy(window);
    QTest::qWait(0);
    CGridCtrlTable& grid = Grid(window, "Concurrents");
    const auto stored = [&] {
        return database.driver.SelectString(
            "Select Group_concat(b, ' ') From (Select Ifnull(Dossard, '-') b From Resultat "
            "Order By Code_coureur)");
    };
    const auto type = [&](const QString& code, const QString& bib) {
        const int row = grid.GetTable()->FindRowText(grid.GetTable()->GetColumnIndex("Code_coureur"), code);
        Click(grid, row, "Club");
        Click(grid, row, "Dossard");
        for (QChar digit : bib) QTest::keyClick(window.focusWidget(), digit.toLatin1()); // the first opens the editor
        PressKey(window, "Return");
    };
    type("K1H4", "5");
    WillAnswer("Attention les Dossards suivants ne sont pas uniques ! \n5\n", "OK");
    Press(window, "Sortie");
    EXPECT_TRUE(window.isVisible());
    type("K1H4", "11");
    WillAnswer("Confirmation Enregistrement ?", "Oui");
    PressKey(window, "F2");
    EXPECT_EQ(stored(), "3 4 5 6 11 -");
    type("K1H4", "12");
    WillAnswer("Confirmation Enregistrement ?", "Oui"); // the start times follow them
    WillUse([&](QDialog& starts) {
        EXPECT_EQ(stored(), "3 4 5 6 12 -");
        Press(starts, "Sortie");
    });
    PressKey(window, "F5");

    PressKey(window, "F9");
    EXPECT_EQ(stored(), "3 4 5 6 13 -");
    WillUse([&](QDialog& criteria) {
        Press(criteria, "Par Sexe");
        Press(criteria, "Dames");
        ExpectTidy(criteria);
        Picture(criteria, "filter");
        PressKey(criteria, "F2");
    });
    PressKey(window, "F6");
    EXPECT_EQ(grid.GetTable()->GetNbRows(), 2);
    Picture(window, "bibs");
    Click(grid, 1, "Club");
    PressKey(window, "F10"); // the bib before is worn by a boat that is not shown
    EXPECT_EQ(stored(), "3 4 5 6 13 -");
    WillUse([](QDialog& range) {
        TypeInto(range, "Dossard Début", "4");
        TypeInto(range, "Dossard Fin", "5");
        PressKey(range, "F2");
    });
    PressKey(window, "F12");
    EXPECT_EQ(stored(), "3 - - 6 13 -");

    WillUse([](QDialog& criteria) { PressKey(criteria, "F2"); }); // none: all boats again
    PressKey(window, "F6");
    WillUse([](QDialog& draw) {
        TypeInto(draw, "Numéro Premier Dossard", "20");
        Press(draw, "En respectant l'ordre actuel de la Liste");
        PressKey(draw, "F2");
    });
    PressKey(window, "F7");
    EXPECT_EQ(stored(), "3 21 22 6 13 20");

    database.driver.Execute(
        "Create Trigger refuse Before Update On Resultat Begin Select Raise(Abort, 'refused'); End");
    WillUse([](QDialog& draw) {
        WillAnswer("Confirmer le tirage au sort ?", "Oui");
        WillUse([](QDialog& error) { Press(error, "OK"); });
        PressKey(draw, "F2");
    });
    PressKey(window, "F4");
    const CSqlTable& shown = *grid.GetTable();
    EXPECT_EQ(shown.GetCell(shown.FindRowText(shown.GetColumnIndex("Code_coureur"), "K1H1"), "Dossard"), "21");
}

static void DrawAndStart(CSqlDriver::Code engine)
{
    Database database(engine);
    database.AddCompetition("SLA");
    for (int i = 0; i < 9; ++i) database.AddBoat("K1H" + QString::number(i), i < 2 ? i + 1 : 0, i < 7 ? "K1H" : "C1H");
    CAffectationDossard window(database.base, nullptr);
    window.show();
    QTest::qWait(0);

    WillUse([&](QDialog& draw) {
        ExpectTidy(draw);
        TypeInto(draw, "Premier dossard", "10");
        CGridCtrlTable& missing = Grid(draw, "Dossards Manquants");
        PressKey(draw, "F5");
        QTest::keyClick(missing.viewport(), '1');
        QTest::keyClick(draw.focusWidget(), '2');
        Picture(draw, "draw");
        WillAnswer("Confirmer le tirage au sort ?", "Oui");
        PressKey(draw, "F2");
    });
    PressKey(window, "F4");
    const auto count = [&](const QString& rows) { return database.driver.SelectInt("Select Count(*) From " + rows); };
    EXPECT_EQ(
        count("(Select Distinct Dossard From Resultat Where Dossard In (10, 11, 13, 14, 15, 16, 17, 18, 19)) b"), 9);

    WillUse([&](QDialog& starts) {
        ExpectTidy(starts);
        CGridCtrlTable& categories = Grid(starts, "Catégories");
        Click(categories, 0, "Heure_depart");
        for (char digit : {'1', '0', '0', '0', '0', '0'}) QTest::keyClick(starts.focusWidget(), digit);
        Picture(starts, "starts");
        WillAnswer("Enregistrement Effectué !", "OK");
        PressKey(starts, "F2");
        Press(starts, "Sortie");
    });
    PressKey(window, "F5");
    EXPECT_EQ(count("Epreuve_Manche_Categorie Where Heure_depart >= 36000000"), 2);
    EXPECT_EQ(count("Resultat_Manche Where Code_manche = 1 And Heure_depart >= 36000000"), 9);
}

TEST(AffectationDossard, DrawsAllBibsAndSetsTheStartTimes) { DrawAndStart(CSqlDriver::Sqlite); }
TEST(MySqlAffectationDossard, DrawsAllBibsAndSetsTheStartTimes) { DrawAndStart(CSqlDriver::MySql); }
