#include "results/Qualification.h"
#include "Fixture.h"
#include "Notices.h"
#include "results/Ranks.h"

TEST(Qualification, LinesUpTimes)
{
    EXPECT_EQ(RunTimeLine(95310, "52", 147310), "  95,31 +  52 = 147,31");
    EXPECT_EQ(RunTimeLine(12345670, "4", 12349670), "12345,67 +   4 =12349,67");
}

TEST(Qualification, OrdersAllRounds)
{
    Database database;
    const int competition = database.AddCompetition("SLA", 1);
    database.AddBoat("A", 1);
    database.AddBoat("N", 2);
    database.AddRun("A", 1, {{"Tps_chrono", 98200}, {"Penalite", QString(20, '0')}});
    const struct {
        const char* boat;
        int round, time;
    } rounds[] = {{"A", 1, 99000},
        {"N", 1, 103000},
        {"E", 1, 101500},
        {"F", 2, 90000},
        {"E", 2, 95000},
        {"D", 1, 0},
        {"D", 2, 96000}};
    for (const auto& [boat, round, time] : rounds) {
        database.Insert("Resultat_Qualif",
            {{"Code_evenement", competition},
                {"Code_coureur", boat},
                {"Code_qualif", round},
                {"Code_categorie", *boat == 'F' ? "C1HS" : "K1HS"},
                {"Tps", time},
                {"Tps_chrono", time}});
        database.Insert("Resultat_Manche_Qualif",
            {{"Code_evenement", competition},
                {"Code_coureur", boat},
                {"Code_qualif", round},
                {"Code_manche", 1},
                {"Tps", time},
                {"Tps_chrono", time - 4000},
                {"Penalite", QString(96, '0') + "0202"}});
    }

    CSqlTableChrono results;
    results.Load(database.base);
    for (int column = 0; column < 3; ++column) { // a report asks again for each
        if (column == 2) ComputeBestRun(results);
        ComputeQualification(results);
        QString order;
        for (int row = 0; row < results.GetNbRows(); ++row)
            order += results.GetCell(row, "Code_coureur") + results.GetCell(row, "@QUALIF_FINAL_CLT") +
                     results.GetCell(row, "@QUALIF_FINAL_CLTC");
        EXPECT_EQ(order, "A11N22E33D44F51") << column;
    }
    EXPECT_EQ(results.GetCellInt(2, "@QUALIF_FINAL_TPS"), 201500);
    EXPECT_EQ(results.GetCellInt(4, "@QUALIF_FINAL_TPS"), 290000);
    EXPECT_EQ(results.GetCell(2, "@STRING_QUALIF1_TPS1"), "  97,50 +   4 = 101,50");

    results.Load(database.base);
    results.selection.condition = "Code_categorie = 'C1HS'";
    ApplyFilterAndRank(results);
    ComputeQualification(results);
    ASSERT_EQ(results.GetNbRows(), 1) << "neither the other finalists nor who was eliminated with them";
    EXPECT_EQ(results.GetCell(0, "Code_coureur"), "F");
}
