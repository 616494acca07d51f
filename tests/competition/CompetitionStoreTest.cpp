#include "competition/CompetitionStore.h"
#include "Fixture.h"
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

TEST(CompetitionStore, AsksForEnoughOfAChiefJudge)
{
    Database database;
    for (const char* activity : {"SLA", "DES"})
        for (const auto& [licence, national] : {std::pair(1, "O"), {2, "N"}})
            database.Insert("Liste_Juge", {{"Matric", licence}, {"Origine", activity}, {"Flag_national", national}});
    for (const auto& [licence, activity, level, expected] : {std::tuple(1, "SLA", "NAT", JudgeCheck::Sufficient),
             {2, "SLA", "REG", JudgeCheck::TooLow},
             {2, "DES", "REG", JudgeCheck::Sufficient},
             {2, "DES", "INT", JudgeCheck::Sufficient},
             {2, "DES", "NAT", JudgeCheck::TooLow},
             {3, "DES", "REG", JudgeCheck::NotListed},
             {1, "MAR", "REG", JudgeCheck::NotListed}})
        EXPECT_EQ(CheckChiefJudge(database.base, licence, activity, level), expected) << licence << activity << level;
}
