#include "competition/BibList.h"
#include "competition/BibDraw.h"
#include "competition/Deletion.h"
#include "competition/Merge.h"
#include "competition/PasteImport.h"
#include "competition/Stored.h"
#include <gtest/gtest.h>

TEST(BibList, ShowsWhatTheDatabaseHolds)
{
    Database database;
    database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("a", 5), {"b", 6}, {"c", 9}, {"d", 0}}) database.AddBoat(boat, bib);
    BibList list(database.base);
    list.boats.OrderBy("Code_coureur");
    const auto expect = [&](const QString& bibs) {
        QStringList shown;
        for (int row = 0; row < list.boats.GetNbRows(); ++row) shown << list.boats.GetCell(row, "Dossard");
        EXPECT_EQ(shown.join("; "), bibs);
        EXPECT_EQ(Stored(database, "Select Nullif(Dossard, 0) From Resultat Order By Code_coureur"), bibs);
    };
    list.Shift(6, 1);
    expect("5; 7; 10; ");
    list.Clear(6, 8);
    expect("5; ; 10; ");
    DrawRemaining(list.Shown(), list.GetHighest() + 1, RemainingOrder::Random, Random(1));
    list.SaveDrawn({});
    expect("5; 12; 10; 11");

    list.boats.SetCellNull(2, "Dossard");                                         // by hand
    database.driver.Execute("Update Resultat Set Dossard = 4 Where Dossard = 5"); // by another station
    EXPECT_TRUE(list.Save());
    expect("4; 12; ; 11");

    list.Filter("Dossard < 5", false);
    list.Shown().SetCellInt(0, "Dossard", 12);
    list.KeepTyped();
    EXPECT_EQ(list.DescribeDuplicates(), "12 : a, b");
    EXPECT_EQ(list.GetHidden(), (QSet{11, 12}));
    list.boats.SetCellInt(3, "Dossard", 2147483647); // from a bar code reader, before it was refused
    EXPECT_EQ(list.GetHighest(), 12);
}

TEST(BibList, BoatsWithoutABibStandAsTheyWerePasted)
{
    Database database;
    database.AddCompetition();
    for (const char* boat : {"EXT1", "EXT2", "EXT10"}) database.AddBoat(boat, 0);
    const BibList list(database.base);
    QStringList boats;
    for (int row = 0; row < list.boats.GetNbRows(); ++row) boats << list.boats.GetCell(row, "Code_coureur");
    EXPECT_EQ(boats.join(' '), "EXT1 EXT2 EXT10");
}

TEST(BibList, NoDrawChangesOrGivesABibThatWasTimedForNobody)
{
    Database database;
    const int race = database.AddCompetition();
    for (const char* boat : {"a", "b"}) database.AddBoat(boat, 0, "K1H");
    database.AddBoat("EXT-2", 2, "", {{"Bateau", "???"}});
    database.Insert("Resultat_Chrono", {{"Code_evenement", race}, {"Code_manche", 1}, {"Seq", 1}, {"Dossard", 3}});
    BibList list(database.base);
    const auto expect = [&](const char* bibs) {
        EXPECT_TRUE(list.SaveDrawn({}));
        EXPECT_EQ(Stored(database, "Select Coalesce(Dossard, '') From Resultat Order By Code_coureur"), bibs);
    };
    const auto categories = ProposeCategories(list.boats, "SLA", false);
    EXPECT_EQ(categories.size(), 1u);
    DrawBibs(database.base, list.boats, categories, {1, 0, list.GetReserved()}, Random(3));
    expect("2; 4; 1");
    EXPECT_TRUE(list.Clear(1, 9));
    DrawRemaining(list.boats, 2, RemainingOrder::List, Random(1), list.GetReserved());
    expect("; 2; 4");
}

static void DrawAfterARehearsal(CSqlDriver::Code engine)
{
    Database database(engine);
    const int race = database.AddCompetition();
    for (const char* boat : {"a", "b"}) database.AddBoat(boat, 0, "K1H");
    const auto time = [&](int seq, int bib) {
        database.Insert(
            "Resultat_Chrono", {{"Code_evenement", race}, {"Code_manche", 1}, {"Seq", seq}, {"Dossard", bib}});
    };
    const auto drawOthers = [&] { // the bibs, and those of the impulses
        BibList list(database.base);
        DrawRemaining(list.boats, 1, RemainingOrder::List, Random(1), list.GetReserved());
        EXPECT_TRUE(list.SaveDrawn({}));
        return Stored(database, "Select Coalesce(Dossard, 0) From Resultat Order By Code_coureur") + ", " +
               Stored(database, "Select Coalesce(Dossard, 0) From Resultat_Chrono Order By Seq");
    };
    for (int bib : {1, 3}) time(bib, bib); // of boats that are gone
    EXPECT_EQ(drawOthers(), "1; 2, 0; 3");
    time(4, 2);
    for (const char* boat : {"c", "d"}) database.AddBoat(boat, 0, "K1H");
    EXPECT_EQ(drawOthers(), "1; 2; 4; 5, 0; 3; 2") << "the race is on";
}

TEST(BibList, ADrawAfterARehearsalBeginsAnew) { DrawAfterARehearsal(CSqlDriver::Sqlite); }
TEST(MySqlBibList, ADrawAfterARehearsalBeginsAnew) { DrawAfterARehearsal(CSqlDriver::MySql); }

TEST(BibList, WhatIsTimedGoesWithTheBoatsWhoeverChangesTheirBibs)
{
    Database database;
    CBase& base = database.base;
    const int other = database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("A", 30), {"B", 31}}) database.AddBoat(boat, bib);
    const int race = database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("A", 5), {"B", 6}, {"C", 9}}) {
        database.AddBoat(boat, bib);
        database.Insert(
            "Resultat_Chrono", {{"Code_evenement", race}, {"Code_manche", 1}, {"Seq", bib}, {"Dossard", bib}});
    }
    const auto save = [&](const std::map<QString, int>& bibs) {
        BibList list(base);
        for (const auto& [boat, bib] : bibs)
            list.boats.SetCellInt(
                list.boats.FindRowText(list.boats.GetColumnIndex("Code_coureur"), boat), "Dossard", bib);
        return list.Save();
    };
    const auto paste = [&] {
        CSqlTable sheet;
        for (const char* title : {"Code_coureur", "Dossard"}) sheet.AddColumn({CSqlString(), title});
        for (const auto& [boat, bib] : {std::pair("A", "2"), {"B", "1"}, {"D", "9"}}) {
            sheet.SetCellString(sheet.AddRow(), 0, boat);
            sheet.SetCellString(sheet.GetNbRows() - 1, 1, bib);
        }
        return ImportPasted(base, sheet, *base.GetTable("Resultat"));
    };
    const struct {
        const char* what;
        std::function<bool()> change;
        const char* bibs;
    } changes[] = {{"typed", [&] { return save({{"A", 6}, {"B", 5}}); }, "6; 5; 9"},
        {"shifted", [&] { return BibList(base).Shift(6, 1); }, "7; 5; 10"},
        {"cleared, and typed",
            [&] { return BibList(base).Clear(1, 99) && save({{"A", 5}, {"C", 7}}); },
            "5; 100005; 7"},
        {"pasted", paste, "2; 1; 7"},
        {"from another competition", [&] { return MergeRegistrations(base, other, race); }, "30; 31; 7"},
        {"shared", [&] { return save({{"A", 31}}); }, "30; 31; 7"},
        {"no more, since the other boat is gone", [&] { return DeleteBoats(base, race, {"B"}); }, "31; 31; 7"}};
    for (const auto& [what, change, bibs] : changes) {
        EXPECT_TRUE(change()) << what;
        EXPECT_EQ(Stored(database, "Select Dossard From Resultat_Chrono Order By Seq"), bibs) << what;
    }
}

TEST(BibList, ABibThatAnUnnamedBoatHasTooIsGivenUpByIt)
{
    Database database;
    database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("a", 7), {"b", 8}}) database.AddBoat(boat, bib);
    EXPECT_FALSE(BibList(database.base).HasUnsaved());
    database.AddBoat("EXT-7", 7, "", {{"Bateau", "???"}}); // by a merge
    BibList list(database.base);
    EXPECT_EQ(list.DescribeDuplicates(), "");
    BibList open(database.base);
    EXPECT_TRUE(list.HasUnsaved() && list.Save());
    open.Follow();
    EXPECT_FALSE(open.HasUnsaved());
    EXPECT_FALSE(list.HasUnsaved());
    EXPECT_EQ(Stored(database, "Select Code_coureur, Dossard From Resultat Order By 1"), "a|7; b|8");
}

TEST(BibList, FollowsBoatsThatAnotherDeskChanges)
{
    Database database;
    const int race = database.AddCompetition();
    const auto add = [&](const char* boat, const char* name, const char* category) {
        database.AddBoat(boat, 0, category, {{"Bateau", name}, {"Code_embarcation", QString(category).left(3)}});
    };
    add("EXT1", "MARTIN Paul", "K1HS");
    add("EXT2", "MARTIN Paul", "C1HS");
    add("EXT3", "ROUX Lea", "K1HS");
    add("EXT4", "PETIT Luc", "K1HS");
    BibList list(database.base);
    list.Filter("Code_categorie <> 'x'", false);
    for (int row = 0; row < 4; ++row) list.Shown().SetCellInt(row, "Dossard", 11 + row);
    list.KeepTyped();
    RenameBoat(database.base, race, "EXT1", "K1H100001"); // their licences
    RenameBoat(database.base, race, "EXT2", "C1H100001");
    DeleteBoats(database.base, race, {"EXT4"});
    add("EXT2", "BLANC Eva", "K1DS"); // with a code that is free again
    database.driver.Execute(
        "Update Resultat Set Code_categorie = 'K1DS', Bateau = 'LEROUX Lea' Where Code_coureur = 'EXT3'");
    EXPECT_TRUE(list.Save());
    EXPECT_EQ(Stored(database, "Select Code_coureur, Dossard From Resultat Order By Dossard, 1"),
        "EXT2|0; K1H100001|11; C1H100001|12; EXT3|13");
    EXPECT_EQ(list.Shown().GetCell(2, "Code_categorie"), "K1DS");
}
