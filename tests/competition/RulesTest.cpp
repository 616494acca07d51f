// The rules that stand behind the windows of a competition.
#include "competition/BoatCode.h"
#include "competition/CompetitorFilter.h"
#include "competition/Deletion.h"
#include "competition/ListRefresh.h"
#include "competition/Merge.h"
#include "competition/StartPlan.h"
#include "Fixture.h"
#include "Notices.h"
#include <gtest/gtest.h>

TEST(StartPlan, CategoriesNeverOverlap)
{
    for (const auto& [closeGaps, end, next] : {std::tuple(true, 36210000, 36210000), {false, 36300000, 36300000}}) {
        std::vector<CategoryStart> plan{
            {7, 1, 10, 36000000, 30000}, {2, 11, 12, 36100000, 30000}, {1, 13, 13, 50000000, 0}};
        PlanStarts(plan, 0, closeGaps);
        EXPECT_EQ(plan[0].end, end);
        EXPECT_EQ(plan[1].start, next);
        EXPECT_EQ(plan[2].start, 50000000);
        EXPECT_EQ(plan[0].EmptyBibs(), 3);
    }
}

TEST(BoatCode, NamesTheCrew)
{
    EXPECT_EQ(MakeBoatCode("K1", std::vector{12345}, 4), "K1012345");
    EXPECT_EQ(MakeBoatCode("C2H", std::vector{12345, 0}, 4), "EXT000004");
    EXPECT_EQ(PaddedClubNumber("123"), "0123");
    int next = 13;
    EXPECT_EQ(PastedBoatCode(" 123456 ", next), "TMP123456");
    EXPECT_EQ(PastedBoatCode("", next), "EXT13");
    EXPECT_EQ(next, 14);
}

TEST(CompetitorFilter, CombinesCriteria)
{
    EXPECT_EQ(MakeFilter({{Criterion::Range, "Point", "10", "20"}, {Criterion::Equal, "Sexe", "F", {}}}),
        " Point >= 10 AND Point <= 20 And  Sexe = 'F' ");
    CSqlTable boats;
    boats.AddColumn({CSqlString(), "Sexe"});
    boats.AddColumn({CSqlString(), "Club"});
    for (const char* row : {"F|A", "F|L'ISLE", "M|A", "M|B"}) {
        const int at = boats.AddRow();
        boats.SetCellString(at, 0, QString(row).section('|', 0, 0));
        boats.SetCellString(at, 1, QString(row).section('|', 1));
    }
    const auto count = [&](const std::vector<Criterion>& criteria) {
        return boats.SelectRows(MakeFilter(criteria)).value_or(std::vector<int>(99)).size();
    };
    EXPECT_EQ(count({{Criterion::Equal, "Sexe", "F", {}}, {Criterion::List, "Club", "A, L'ISLE", {}}}), 2u);
    EXPECT_EQ(count({{Criterion::List, "Club", "A,B", {}}}), 3u);
}

TEST(Deletion, LeavesNothingOfACompetition)
{
    Database database;
    int ids[2];
    for (int& id : ids) {
        id = database.AddCompetition("FRE", 2);
        database.AddBoat("K1H1", 1);
        database.AddRun("K1H1", 1, {{"Tps_chrono", 60000}});
        for (const char* table : {"Resultat_Inter (Code_evenement, Code_manche, Code_inter, Code_coureur",
                 "Resultat_Manche_Run (Code_evenement, Code_manche, Code_run, Code_coureur"})
            database.driver.Execute(QString("Insert Into %1) Values (%2, 1, 1, 'K1H1')").arg(table).arg(id));
    }
    const auto rows = [&](int id) {
        int count = 0;
        for (const auto& table : database.base.GetTables())
            for (const char* key : {"Code_evenement", "Id_evenement"})
                if (table->GetColumn(key))
                    count += database.driver.SelectInt(
                        QString("Select count(*) From %1 Where %2 = %3").arg(table->GetName(), key).arg(id));
        return count + database.driver.SelectInt(QString("Select count(*) From Evenement Where Id = %1").arg(id));
    };
    const int before = rows(ids[0]), other = database.driver.SelectInt("Select count(*) From Epreuve_Manche");
    EXPECT_GT(before, 5);
    EXPECT_TRUE(DeleteCompetition(database.base, ids[1]));
    EXPECT_EQ(rows(ids[1]), 0);
    EXPECT_EQ(rows(ids[0]), before);
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Epreuve_Manche") * 2, other);

    EXPECT_TRUE(RenameBoat(database.base, ids[0], "K1H1", "K1H2"));
    EXPECT_TRUE(DeleteBoats(database.base, ids[0], {"K1H2"}));
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Resultat_Inter"), 0);
}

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
    const int target = database.AddCompetition();
    database.AddBoat("A", 1, "K1HS", {{"Club", "old"}});
    database.AddBoat("C", 12);
    database.AddBoat("D", 0);
    database.AddRun("A", 1, {{"Tps_chrono", 50000}});
    database.AddRun("C", 1, {{"Tps_chrono", 51000}});

    EXPECT_TRUE(MergeRunByBib(database.base, source, 2, target, 1));
    EXPECT_EQ(time(target, "C", 1), 61000);
    EXPECT_EQ(time(target, "A", 1), 50000);
    EXPECT_EQ(time(target, "D", 1), 0);

    for (int i = 0; i < 2; ++i) EXPECT_TRUE(MergeRegistrations(database.base, source, target));
    EXPECT_EQ(
        database.driver.SelectInt(QString("Select count(*) From Resultat Where Code_evenement = %1").arg(target)), 5);
    EXPECT_TRUE(MergeTimes(database.base, source, {2}, target, {1}));
    EXPECT_EQ(time(target, "A", 1), 61000);
    EXPECT_TRUE(MergeTimes(database.base, source, {2}, target, {2, 3}));
    EXPECT_TRUE(MergeTimes(database.base, target, {2, 3}, target, {2}));
    EXPECT_EQ(time(target, "B", 2), 62000);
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

TEST(Merge, ReplacesWhatTheSourceHas) { MergeEveryWay(CSqlDriver::Sqlite); }
TEST(MySqlMerge, ReplacesWhatTheSourceHas) { MergeEveryWay(CSqlDriver::MySql); }

TEST(ListRefresh, FollowsTheFederationsLists)
{
    Database database;
    const int competition = database.AddCompetition();
    database.AddBoat("K1H000012", 1, "K1H", {{"Bateau", "*MARTIN"}});
    database.AddBoat("EXT1", 2, "K1H", {{"Bateau", "DURAND"}, {"Club", "old"}});
    for (const auto& [boat, licence] : {std::pair("K1H000012", 12), {"EXT1", 34}})
        database.Insert("Resultat_Equipe",
            {{"Code_evenement", competition}, {"Code_coureur", boat}, {"Numero", 1}, {"Matric", licence}});
    database.Insert("Liste_Bateaux",
        {{"Numero", "K1H000012"},
            {"Origine", "SLA"},
            {"Classement", 12.345},
            {"Club", "L'Isle"},
            {"Code_embarcation", "K1H"}});
    const auto boats = [&] {
        EXPECT_TRUE(RefreshRegistrations(database.base, competition));
        const auto rows =
            database.driver.SelectTable("Select Bateau, Club, Point * 1000 From Resultat Order By Dossard");
        return rows->RowText(0, "|") + "; " + rows->RowText(1, "|");
    };
    EXPECT_EQ(boats(), "MARTIN|L'Isle|12345.00; *DURAND|old|");
    EXPECT_EQ(boats(), "MARTIN|L'Isle|12345.00; *DURAND|old|"); // and no second star
    database.Insert("Liste_Coureur", {{"Matric", 34}, {"Origine", "SLA"}, {"Club", "Metz"}});
    EXPECT_EQ(boats(), "MARTIN|L'Isle|12345.00; DURAND|Metz|");
}
