#include "competition/Officials.h"
#include "competition/CompetitionStore.h"
#include "competition/Stored.h"
#include <gtest/gtest.h>

TEST(Officials, ACodeFollowsItsLabelOnlyWhenThatIsChanged)
{
    Database database;
    database.AddCompetition();
    database.driver.Execute(
        "Insert Into Evenement_Intervenant (Code_evenement, Numero, Code_fonction, Fonction, Identite) "
        "Values (1, 2, 'JUGEA', 'Chief judge', 'A'), (1, 7, 'XX', 'Speaker', 'B')");
    database.base.InitCurrentEvent();
    Officials officials(database.base);
    officials.SetCellString(1, "Fonction", "Juge Arbitre");
    officials.Keep();
    EXPECT_TRUE(StoreCompetition(database.base));
    EXPECT_EQ(Stored(database, "Select Numero, Code_fonction From Evenement_Intervenant Order By Numero"),
        "2|JUGEA; 7|JUGEA"); // those that are only proposed are not stored
}

TEST(Officials, AreNamedByTheirLicence)
{
    Database database;
    database.AddCompetition();
    database.Insert("Liste_Coureur", {{"Matric", 12}, {"Origine", "2024"}, {"Nom", "ROUX"}, {"Prenom", "Zoé"}});
    database.base.InitCurrentEvent();
    Officials officials(database.base);
    for (const auto& [licence, name] : {std::pair(13, ""), {12, "ROUX Zoé"}, {13, "ROUX Zoé"}}) {
        officials.SetCellInt(2, "Matric", licence);
        officials.NameByLicence(2);
        EXPECT_EQ(officials.GetCell(2, "Identite"), name);
    }
    officials.SetCellString(3, "Identite", "12"); // where the name belongs
    EXPECT_TRUE(officials.NameByLicence(3));
    EXPECT_EQ(officials.GetCell(3, "Matric") + officials.GetCell(3, "Identite"), "12ROUX Zoé");
}

TEST(Officials, ARemovedChiefJudgeStaysAway)
{
    Database database;
    StartCompetition(database.base, "SLA", "Slalom");
    for (int edit = 1; edit <= 2; ++edit) {
        Officials officials(database.base);
        const int judge = officials.FindRowText(officials.GetColumnIndex("Code_fonction"), "JUGEA");
        EXPECT_EQ(judge, edit == 1 ? 2 : -1);
        officials.RemoveRowAt(judge);
        officials.Keep();
    }
}

TEST(Officials, AskForEnoughOfAChiefJudge)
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
