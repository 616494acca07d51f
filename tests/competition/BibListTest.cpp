#include "competition/BibList.h"
#include "competition/BibDraw.h"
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
