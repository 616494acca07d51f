#include "competition/StartSettings.h"
#include "competition/Registration.h"
#include "data/values/Chrono.h"
#include "Fixture.h"
#include "Notices.h"
#include "results/SqlTableChrono.h"
#include <gtest/gtest.h>

TEST(StartSettings, CategoriesFollowTheOneThatWasChanged)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (int bib = 1; bib < 7; ++bib) database.AddBoat(QString::number(bib), bib, QString("K1%1").arg((bib + 1) / 2));
    RunStarts run = LoadStarts(database.base)[0];
    const auto starts = [&] {
        QStringList times;
        for (int row = 0; row < run.categories.GetNbRows(); ++row) times << run.categories.GetCell(row, "Heure_depart");
        return times.join(' ');
    };
    run.categories.SetCellString(0, "Heure_depart", "10h00:00");
    run.categories.SetCellString(2, "Heure_depart", "11h00:00");
    Recalculate(run, 0);
    EXPECT_EQ(starts(), "10h00:00 10h01:00 11h00:00");
    run.categories.SetCellString(1, "Duree_inter_depart", "02:00");
    CopyInterval(run, 1);
    CloseUpStarts(run, 1);
    EXPECT_EQ(starts(), "10h00:00 10h01:00 10h05:00");
    EXPECT_EQ(run.categories.GetCell(2, "Heure_fin"), "10h09:00");
    run.categories.SetCellString(1, "Heure_depart", "09h00:00");
    CloseUpStarts(run, 0);
    EXPECT_EQ(starts(), "10h00:00 09h00:00 10h01:00") << "who starts before it stays there";
}

TEST(StartSettings, BeginAtTheHourOfTheRunWhereAFileGivesNoOther)
{
    Database database;
    database.AddCompetition("SLA", 1);
    database.driver.Execute("Update Epreuve_Manche Set Heure_depart = 36000000, Duree_inter_depart = 60000");
    for (const int bib : {1, 2}) database.AddBoat(QString::number(bib), bib, QString("K%1").arg(bib));
    database.Insert("Epreuve_Manche_Categorie", {{"Id", 1}, {"Code_manche", 1}, {"Code_critere", "K2"}});
    database.base.InitCurrentEvent();
    const CSqlTable shown = LoadStarts(database.base)[0].categories;
    EXPECT_EQ(shown.GetCell(0, "Heure_depart") + " " + shown.GetCell(1, "Heure_depart"), "10h00:00 10h01:00");
}

TEST(StartSettings, ACategoryKeepsItsHourWhenBoatsComeThatWriteItOtherwise)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (const char* boat : {"2", "3"}) database.AddBoat(boat, QString(boat).toInt(), "Loisir");
    auto runs = LoadStarts(database.base);
    runs[0].categories.SetCellString(0, "Heure_depart", "10h00:00");
    Recalculate(runs[0], 0);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    database.AddBoat("1", 4, "LOISIR"); // from another computer
    database.AddBoat("0", 0, "loi sir");
    const CSqlTable shown = LoadStarts(database.base)[0].categories;
    ASSERT_EQ(shown.GetNbRows(), 1);
    EXPECT_EQ(shown.GetCell(0, "Code_critere") + shown.GetCell(0, "Heure_depart"), "Loisir10h00:00");
    for (const auto& [column, number] : {std::pair("Inscrit", 4), {"MinDossard", 2}, {"MaxDossard", 4}})
        EXPECT_EQ(shown.GetCellInt(0, column), number);
    CSqlTableChrono results;
    results.LoadEveryBoat(database.base);
    EXPECT_EQ(results.GetCell(2, "Heure_depart1"), "10h01:00");
}

TEST(StartSettings, ALateCategoryIsProposedBehindTheOthers)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (const int bib : {1, 2}) database.AddBoat(QString::number(bib), bib, QString("K%1").arg(bib));
    auto runs = LoadStarts(database.base);
    runs[0].categories.SetCellString(0, "Heure_depart", "10h00:00");
    Recalculate(runs[0], 0);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    database.AddBoat("late", 0, "A");
    const CSqlTable shown = LoadStarts(database.base)[0].categories;
    for (const auto& [category, start] : {std::pair("K1", "10h00:00"), {"K2", "10h00:30"}, {"A", "10h01:00"}})
        EXPECT_EQ(
            shown.GetCell(shown.FindRowText(shown.GetColumnIndex("Code_critere"), category), "Heure_depart"), start);
}

TEST(StartSettings, LateBoatsGetRoomUntilTheRunBegins)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (const int bib : {1, 2}) database.AddBoat(QString::number(bib), bib, QString("K%1").arg(bib));
    auto runs = LoadStarts(database.base);
    runs[0].categories.SetCellString(0, "Heure_depart", "10h00:00");
    Recalculate(runs[0], 0);
    EXPECT_TRUE(MakeRoomForLate(database.base, runs).isEmpty()) << "all of them come now";
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    EXPECT_TRUE(ListWithoutStart(database.base).isEmpty());
    database.AddBoat("called up", 3, "K1");
    database.AddBoat("new", 4, "K3");
    EXPECT_EQ(ListWithoutStart(database.base).join(' '), "K3");

    runs = LoadStarts(database.base);
    EXPECT_EQ(MakeRoomForLate(database.base, runs).join(' '), "K1");
    EXPECT_EQ(runs[0].categories.GetCell(1, "Heure_depart"), "10h01:00");
    database.driver.Execute("Update Resultat_Manche Set Tps_chrono = 60000 Where Code_coureur = '1'");
    runs = LoadStarts(database.base);
    EXPECT_TRUE(MakeRoomForLate(database.base, runs).isEmpty()) << "the others go by the printed list";
}

TEST(StartSettings, AFinalNeedsRoomForItsFinalistsAlone)
{
    Database database;
    database.AddCompetition("SLA", 2);
    database.driver.Execute("Update Evenement Set Type_course = 'Finale'");
    for (const int bib : {1, 2, 3, 4}) database.AddBoat(QString::number(bib), bib, bib < 3 ? "K1" : "K2");
    for (const char* category : {"K1", "K2"})
        database.Insert("Epreuve_Manche_Categorie_Qualifie",
            {{"Code_epreuve", 1}, {"Code_manche", 2}, {"Code_categorie", category}, {"Nombre_qualifie", 1}});
    database.base.SelectEvenement(1);
    auto runs = LoadStarts(database.base);
    for (const int row : {0, 1}) runs[1].categories.SetCellInt(row, "Heure_depart", 36000000 + row * 30000);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    runs = LoadStarts(database.base);
    EXPECT_TRUE(MakeRoomForLate(database.base, runs).isEmpty());
}

TEST(StartSettings, ABoatThatChangesItsCategoryComesLateThere)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (const auto& [bib, category] : {std::pair(1, "K1H"), {2, "K1H"}, {3, "C1H"}, {4, "K1D"}, {5, "K1D"}})
        database.AddBoat(QString::number(bib), bib, category);
    auto runs = LoadStarts(database.base);
    runs[0].categories.SetCellString(0, "Heure_depart", "10h00:00");
    Recalculate(runs[0], 0);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    for (const char* boat : {"2", "4"}) { // from the one before, and from the one behind
        EXPECT_TRUE(SetColumn(database.base, {boat}, "Code_categorie", "C1H"));
        runs = LoadStarts(database.base);
        EXPECT_EQ(MakeRoomForLate(database.base, runs).join(' '), "C1H") << boat;
        EXPECT_TRUE(SaveStarts(database.base, runs, false));
        EXPECT_TRUE(MakeRoomForLate(database.base, runs).isEmpty());
    }
    EXPECT_EQ(runs[0].categories.GetCell(2, "Heure_depart"), "10h02:30");
}

TEST(StartSettings, CopiedHoursGetRoomForTheBoatsThatAreThereNow)
{
    Database database;
    const int source = database.AddCompetition("SLA", 1);
    for (const int bib : {1, 3}) database.AddBoat(QString::number(bib), bib, QString("K%1").arg(bib));
    auto runs = LoadStarts(database.base);
    runs[0].categories.SetCellString(0, "Heure_depart", "10h00:00");
    Recalculate(runs[0], 0);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));

    EXPECT_GT(database.base.DuplicateEvenement(source, false), source);
    for (const auto& [bib, category] : {std::pair(1, "K1"), {2, "K1"}, {3, "K3"}})
        database.AddBoat(QString::number(bib), bib, category);
    runs = LoadStarts(database.base);
    EXPECT_EQ(MakeRoomForLate(database.base, runs).join(' '), "K1");
    EXPECT_EQ(runs[0].categories.GetCell(1, "Heure_depart"), "10h01:00");
}

TEST(StartSettings, NewCategoriesTakeOverTheHoursOfTheirBoats)
{
    const struct {
        std::array<const char*, 4> before, after; // the categories of boats 1 to 4, one every half minute
        const char *hours, *expected;
    } cases[] = {{{"K1H", "K1H", "K1H", "C1H"},
                     {"K1HC", "K1HS", "K1HC", "C1HS"},
                     "K1H 10h00, C1H 10h01:30",
                     "K1HC 10h00:00, K1HS 10h01:00, C1HS 10h01:30"},
        {{"K1H", "K1H", "K1H", "C1H"}, // one lacks its age
            {"K1H", "K1HS", "K1HC", "C1HS"},
            "K1H 10h00, C1H 08h00",
            "K1H 10h00:00, K1HS 10h00:30, K1HC 10h01:00, C1HS 08h00:00"},
        {{"K1HC", "C1HC", "K1HS", "K1HS"}, // together they need more time than the first of them
            {"K1H", "C1H", "K1H", "K1H"},
            "K1HC 10h00, C1HC 10h00:30, K1HS 10h01",
            "K1H 10h00:00, C1H 10h01:30"},
        {{"K1H", "K1H", "C1H", "C1H"}, // side by side
            {"K1HC", "K1HS", "C1HC", "C1HS"},
            "K1H 10h00, C1H 10h00",
            "K1HC 10h00:00, K1HS 10h00:30, C1HC 10h00:00, C1HS 10h00:30"},
        {{"K1H", "K1H", "C1H", "C1H"}, {"K1HC", "K1HS", "C1HC", "C1HC"}, "C1H 10h00", "C1HC 10h00:00"}};
    for (const auto& [before, after, hours, expected] : cases) {
        Database database;
        database.AddCompetition("SLA", 1);
        for (int bib = 1; bib <= 4; ++bib) database.AddBoat(QString::number(bib), bib, before[size_t(bib - 1)]);
        for (const QString& start : QString(hours).split(", "))
            database.Insert("Epreuve_Manche_Categorie",
                {{"Id", database.base.GetIdEpreuve()},
                    {"Code_manche", 1},
                    {"Code_critere", start.section(' ', 0, 0)},
                    {"Heure_depart", ParseChrono(start.section(' ', 1), "%2hh%2m:%2s.%3f")},
                    {"Duree_inter_depart", 30000}});
        EXPECT_TRUE(ChangeBoats(database.base, {"1", "2", "3", "4"}, [&](CSqlRecord& boat) {
            boat.SetString("Code_categorie", after[boat.GetString("Code_coureur").toUInt() - 1]);
            return true;
        }));
        const auto stored =
            database.driver.SelectTable("Select Code_critere, Heure_depart From Epreuve_Manche_Categorie");
        const CSqlTable shown = LoadStarts(database.base)[0].categories;
        QStringList starts;
        for (int row = 0; row < shown.GetNbRows(); ++row)
            if (stored->FindRowText(0, shown.GetCell(row, "Code_critere")) >= 0)
                starts << shown.GetCell(row, "Code_critere") + " " + shown.GetCell(row, "Heure_depart");
        EXPECT_EQ(starts.join(", "), expected);
        EXPECT_EQ(stored->GetNbRows(), starts.size()) << "a category that no boat has any more";
    }
}

TEST(StartSettings, StayWhenTheyCannotBeStored)
{
    Database database;
    database.AddCompetition("SLA", 3);
    database.AddBoat("a", 1);
    database.AddBoat("b", 2, "");
    const auto stored = [&] {
        return database.driver.SelectString(
                   "Select Count(*) || Group_concat(Heure_depart) From Epreuve_Manche_Categorie") +
               database.driver.SelectString("Select Count(*) From Epreuve_Manche");
    };
    auto runs = LoadStarts(database.base);
    ASSERT_EQ(runs.size(), 3u);
    runs[2].categories.SetCellInt(0, "Heure_depart", 36000000);
    EXPECT_TRUE(SaveStarts(database.base, runs, true));
    const QString before = stored();
    EXPECT_EQ(LoadStarts(database.base)[2].categories.GetCell(0, "Heure_fin"), "10h00:30");

    database.driver.Execute("Create Trigger refuse Before Insert On Epreuve_Manche_Categorie When New.Code_manche = 2 "
                            "Begin Select Raise(Abort, 'refused'); End");
    runs[0].categories.SetCellInt(0, "Heure_depart", 1000);
    EXPECT_FALSE(SaveStarts(database.base, runs, false));
    EXPECT_EQ(TakeNotices().size(), 1); // what the database says
    EXPECT_EQ(stored(), before);
    EXPECT_EQ(database.base.GetTableRecord("Evenement")->GetLong("Type_depart"), 100);
}

TEST(StartSettings, AReversedSecondRunGetsItsHours)
{
    constexpr int two = 14 * 3600000, halfAMinute = 30000;
    Database database;
    database.AddCompetition("SLA", 2, 0);
    for (const auto& [boat, bib] : {std::pair("a", 1), {"b", 2}, {"c", 3}}) {
        database.AddBoat(boat, bib);
        database.AddRun(boat, 1, {{"Tps_chrono", 60000 + bib}});
    }
    auto runs = LoadStarts(database.base);
    runs[1].listType = 1;
    runs[1].categories.SetCellInt(0, "Heure_depart", two);
    EXPECT_TRUE(SaveStarts(database.base, runs, false));
    const auto stored = database.driver.SelectTable(
        "Select Code_coureur, Heure_depart From Resultat_Manche Where Code_manche = 2 Order By Rang");
    for (const int row : {0, 1, 2}) {
        EXPECT_EQ(stored->GetCell(row, 0), QString("cba").mid(row, 1));
        EXPECT_EQ(stored->GetCellInt(row, 1), two + row * halfAMinute);
    }
}

TEST(StartSettings, TheReverseOrderIsProposedUntilTheUserDecides)
{
    Database database;
    const int competition = database.AddCompetition();
    database.Insert("Resultat_Qualif", {{"Code_evenement", competition}, {"Code_coureur", "a"}, {"Code_qualif", 1}});
    EXPECT_TRUE(ReversesPreviousRound(database.base));
    EXPECT_TRUE(SaveStarts(database.base, LoadStarts(database.base), false));
    EXPECT_FALSE(ReversesPreviousRound(database.base));
}
