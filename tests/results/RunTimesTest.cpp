#include "results/RunTimes.h"
#include "Race.h"
#include "results/Ranks.h"

TEST(RunTimes, Rules)
{
    struct Case {
        std::vector<int> runs;
        int sum, best, bestTwo;
    };
    for (const auto& [runs, sum, best, bestTwo] : {
             Case{{90000, 92000}, 182000, 90000, 182000},
             Case{{90000, 0, 95000}, 0, 90000, 185000},
             Case{{0, 85000}, 0, 85000, 0},
             Case{{90000, ChronoAbsent}, ChronoAbsent, 90000, 0},
             Case{{ChronoAbandon, 92000}, ChronoAbandon, 92000, 0},
             Case{{ChronoAbandon, ChronoAbsent}, ChronoAbandon, ChronoAbandon, 0},
             Case{{90000, 85000, 90000}, 265000, 85000, 175000},
             Case{{INT_MAX, 90000}, INT_MAX, 90000, INT_MAX},
             Case{{}, 0, 0, 0},
         }) {
        const std::string text = testing::PrintToString(runs);
        EXPECT_EQ(SumOfRuns(runs), sum) << text;
        EXPECT_EQ(BestOfRuns(runs), best) << text;
        EXPECT_EQ(SumOfBestTwo(runs), bestTwo) << text;
    }
    EXPECT_EQ(RunTime(95310, 52), 147310);
    EXPECT_EQ(RunTime(INT_MAX, 2), INT_MAX);
    EXPECT_EQ(RunTime(95310, -1), ChronoNone) << "a gate is not judged";
    EXPECT_EQ(RunTime(ChronoAbandon, -1), ChronoAbandon);
}

static void MakeFinal(Race& race, int nbK1, int nbC1)
{
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    for (const auto& [category, count] : {std::pair("K1H", nbK1), {"C1H", nbC1}})
        race.Insert("Epreuve_Manche_Categorie_Qualifie",
            {{"Code_epreuve", 1}, {"Code_manche", 2}, {"Code_categorie", category}, {"Nombre_qualifie", count}});
    race.base.SelectEvenement(1);
    race.base.currentRun = 2;
}

// What the incoming times leave in the table is what a new ranking of everything would give, whoever has left it.
TEST(RunTimes, EachChangeKeepsEveryRankRight)
{
    static constexpr int times[] = {60000, 60000, 61000, 62000, 63000, 0, ChronoAbandon, ChronoAbsent};
    for (int variant = 0; variant < 4; ++variant) {
        const QString total = variant % 2 ? "S" : "M";
        Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 1, Calcul_Total = '" + total + "'");
        Random random(quint32(variant + 1));
        for (int bib = 1; bib <= 18; ++bib) race.Add(bib, bib % 3 ? "K1H" : "C1H", {{times[random.Next() % 6], "0"}});
        if (variant >= 2) MakeFinal(race, 6, 4);
        CSqlTableChrono results = race.Load();
        for (int change = 0; change < 100; ++change) {
            if (change % 25 == 15) results.RemoveRowAt(random.Next() % results.GetNbRows());
            if (change == 70) results.selection.category = "K1H";
            if (change == 70) ApplyFilterAndRank(results);
            const int row = random.Next() % results.GetNbRows(), bib = results.GetCellInt(row, "Dossard"),
                      run = random.Next() % 2 + 1;
            if (change % 3 == 0) SetPenaltyText(results, bib, run, QString("025 ").mid(random.Next() % 4, 1));
            else EXPECT_EQ(SetRunTime(results, bib, run, times[random.Next() % 8]).row, row);

            CSqlTableChrono again = results;
            ComputeRankings(again);
            ComputeBestRun(again);
            for (int c = 0; c < results.GetNbColumns(); ++c)
                ASSERT_EQ(Column(results, results.GetColumnName(c)), Column(again, results.GetColumnName(c)))
                    << variant << ' ' << change << ' ' << qPrintable(results.GetColumnName(c));
        }
    }
}

TEST(RunTimes, FinalistsAreRankedAmongThemselves)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0, Calcul_Total = 'M'");
    for (const auto& [bib, time] : {std::pair(1, 60000), {2, 61000}, {3, 62000}, {4, 70000}, {5, 71000}})
        race.Add(bib, bib < 4 ? "K1H" : "C1H", {{time}});
    MakeFinal(race, 1, 2);
    CSqlTableChrono results = race.Load();
    results.OrderBy("Dossard");
    EXPECT_EQ(Column(results, "Clt"), "1 2 3");
    SetRunTime(results, 5, 2, 70500); // the first of his category to race the final
    EXPECT_EQ(Column(results, "Clt"), "1  2");
}

TEST(RunTimes, ABoatKeepsItsBestRunWhenItAbandonsAnother)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0, Calcul_Total = 'M'");
    race.Add(1, "K1H", {{60000}});
    race.Add(2, "K1H", {{61000}});
    CSqlTableChrono results = race.Load();
    const Replaced change = SetRunTime(results, 1, 2, ChronoAbandon, true);
    EXPECT_EQ(change.before, 0);
    for (const char* rank : {"Clt", "Cltc", "Clt_chrono", "Cltc_chrono", "@BEST_TIME_CLT", "@BEST_TIME_CLTC"})
        EXPECT_EQ(Column(results, rank), "1 2") << rank;
    EXPECT_EQ(results.GetCell(change.row, "Modif_manuel2"), "X");
    EXPECT_EQ(SetRunTime(results, 99, 1, 50000).row, -1);
}
