#include "competition/CompetitionStore.h"
#include "competition/Stored.h"
#include "Notices.h"
#include <gtest/gtest.h>

TEST(CompetitionStore, WritesAllOrNothing)
{
    Database database;
    const auto count = [&](const char* table) {
        return database.driver.SelectInt("Select count(*) From " + QString(table));
    };
    StartCompetition(database.base, "SLA", "Slalom");
    SetNbRuns(database.base, 2);
    database.driver.Execute(
        "Create Trigger Refuse Before Insert On Epreuve_Manche Begin Select Raise(Abort, 'full'); End");
    EXPECT_FALSE(StoreCompetition(database.base));
    EXPECT_EQ(TakeNotices().size(), 1); // what the database says
    EXPECT_EQ(count("Evenement") + count("Epreuve"), 0);

    database.driver.Execute("Drop Trigger Refuse");
    EXPECT_TRUE(StoreCompetition(database.base)); // as a new one, again
    EXPECT_EQ(count("Evenement") + count("Epreuve") + count("Epreuve_Manche"), 4);
}

TEST(CompetitionStore, OptionsAreThoseInForce)
{
    Database database;
    database.AddCompetition("SLA"); // without Calcul_Total its runs are added up
    RaceOptions options = GetRaceOptions(database.base);
    EXPECT_EQ(options.total, 0);
    options.total = 1;
    SetRaceOptions(database.base, options);
    EXPECT_TRUE(StoreCompetition(database.base));
    EXPECT_EQ(Stored(database, "Select Calcul_Total, Format_precision From Epreuve"), "M|");
}

TEST(CompetitionStore, KeepsTheStartTimesThatAnotherStationSets)
{
    Database database;
    database.AddCompetition("SLA", 2);
    const CBase before = database.base;
    for (const char* statement : {"Insert Into Epreuve_Manche_Categorie Values (1, 1, 'K1H', 36000000, 30000)",
             "Update Epreuve_Manche Set Combler_dossard = 'N'",
             "Update Evenement Set Type_depart = 100"})
        database.driver.Execute(statement);
    EXPECT_TRUE(StoreChanges(database.base, before));
    EXPECT_EQ(Stored(database,
                  "Select a.Heure_depart + 0, b.Combler_dossard, c.Type_depart From Epreuve_Manche_Categorie a, "
                  "Epreuve_Manche b, Evenement c Where a.Code_manche = b.Code_manche"),
        "36000000|N|100");
}
