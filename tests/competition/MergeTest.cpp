#include "competition/Merge.h"
#include "Fixture.h"
#include "Notices.h"
#include <gtest/gtest.h>

static void MergeEveryWay(CSqlDriver::Code engine)
{
    Database database(engine);
    const auto time = [&](int competition, const char* boat, int run) {
        return database.driver.SelectInt(QString("Select Tps_chrono From Resultat_Manche Where Code_evenement = %1 And "
                                                 "Code_coureur = '%2' And Code_manche = %3")
                                             .arg(competition)
                                             .arg(boat)
                                             .arg(run));
    };
    const int source = database.AddCompetition();
    database.AddBoat("A", 12);
    database.AddBoat("B", 13);
    database.AddBoat("N", 0);
    for (const auto& [boat, ms] : {std::pair("A", 61000), {"B", 62000}, {"N", 63000}})
        database.AddRun(boat, 2, {{"Tps_chrono", ms}});
    database.AddBoat("E", 14);
    database.AddRun("E", 2, {{"Rang", 3}, {"Penalite", "0002"}}); // judged there, and timed in the other
    const int target = database.AddCompetition();
    database.AddBoat("E", 14);
    database.AddRun("E", 1, {{"Tps_chrono", 64000}});
    database.AddBoat("A", 1, "K1HS", {{"Club", "old"}});
    database.AddBoat("C", 12);
    database.AddBoat("D", 0);
    database.AddRun("A", 1, {{"Tps_chrono", 50000}, {"Penalite", "0200"}});
    database.AddRun("C", 1, {{"Tps_chrono", 51000}, {"Penalite", "0050"}});

    const auto timedAndJudged = [&] {
        return database.driver.SelectInt("Select Count(*) From Resultat_Manche Where Tps_chrono = 64000 And "
                                         "Penalite = '0002'");
    };
    EXPECT_EQ(CountReplacedBibs(database.base, source, target), 1);
    EXPECT_EQ(CountReplacedTimes(database.base, source, {2}, target, {1}), 1);
    EXPECT_EQ(CountReplacedTimes(database.base, source, {2}, target, {1}, true), 1);
    EXPECT_EQ(CountReplacedTimes(database.base, source, target), 0);
    EXPECT_TRUE(MergeRunByBib(database.base, source, 2, target, 1));
    EXPECT_EQ(timedAndJudged(), 1);
    database.driver.Execute("Update Resultat_Manche Set Penalite = null Where Tps_chrono = 64000");
    EXPECT_EQ(time(target, "C", 1), 61000);
    EXPECT_EQ(time(target, "A", 1), 50000);
    EXPECT_EQ(time(target, "D", 1), 0);

    for (int i = 0; i < 2; ++i) EXPECT_TRUE(MergeRegistrations(database.base, source, target));
    EXPECT_EQ(
        database.driver.SelectInt(QString("Select count(*) From Resultat Where Code_evenement = %1").arg(target)), 6);
    EXPECT_TRUE(MergeTimes(database.base, source, {2}, target, {1}));
    EXPECT_EQ(timedAndJudged(), 1);
    EXPECT_EQ(time(target, "A", 1), 61000);
    EXPECT_TRUE(MergeTimes(database.base, source, {2}, target, {2, 3}));
    EXPECT_TRUE(MergeTimes(database.base, target, {2, 3}, target, {2}));
    EXPECT_EQ(time(target, "B", 2), 62000);
    EXPECT_EQ(database.driver.SelectInt("Select Count(*) From Resultat_Manche Where Penalite In ('0200', '0050')"), 2);
}

TEST(Merge, ChangesNothingWhenItFails)
{
    Database database;
    const int source = database.AddCompetition();
    database.AddBoat("A", 12);
    const int target = database.AddCompetition();
    database.AddBoat("A", 1);
    database.driver.Execute("Create Trigger refuse Before Insert On Resultat Begin Select Raise(Abort, 'full'); End");
    EXPECT_FALSE(MergeRegistrations(database.base, source, target));
    EXPECT_EQ(TakeNotices().size(), 1); // what the database says
    EXPECT_TRUE(database.base.SelectResultat(target, "A"));
}

TEST(Merge, NamesTheBoatsWithoutALicenceThatOthersWouldReplace)
{
    Database database;
    const auto add = [&](const QStringList& names) {
        const int competition = database.AddCompetition();
        for (const QString& name : names) database.AddBoat(name.section(' ', 0, 0), 0, "K1H", {{"Bateau", name}});
        return competition;
    };
    const int source = add({"EXT1 Anne", "EXT2 Jean", "EXT4 Eva", "K1H1 Rémy"}),
              target = add({"EXT1 Anne", "EXT2 Zoé", "EXT3 Luc", "EXT4 Éva", "K1H1 Rémi"});
    EXPECT_EQ(ListBoatsAtRisk(database.base, source, target), QStringList({"EXT2 : EXT2 Zoé", "EXT4 : EXT4 Éva"}));
    for (const char* boat : {"EXT1", "EXT2", "EXT3", "EXT4", "K1H1"}) database.AddRun(boat, 1, {{"Tps_chrono", 60000}});
    database.driver.Execute(QString("Update Resultat Set Dossard = 7 Where Code_evenement = %1").arg(target));
    database.driver.Execute("Update Resultat Set Dossard = 9 Where Code_coureur = 'EXT4'"); // the same, spelt better
    EXPECT_TRUE(MergeRegistrations(database.base, source, target));
    EXPECT_EQ(
        database.driver.SelectString("Select Group_concat(Code_coureur) From Resultat_Manche"), "EXT1,EXT3,EXT4,K1H1");
    EXPECT_EQ(database.driver.SelectString("Select Group_concat(Code_coureur) From (Select Code_coureur From Resultat "
                                           "Where Dossard = 7 Order By Code_coureur)"),
        "EXT1,EXT3,K1H1"); // the others keep their bibs
}

TEST(Merge, ReplacesWhatTheSourceHas) { MergeEveryWay(CSqlDriver::Sqlite); }
TEST(MySqlMerge, ReplacesWhatTheSourceHas) { MergeEveryWay(CSqlDriver::MySql); }
