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
             Case{{}, 0, 0, 0},
         }) {
        const std::string text = testing::PrintToString(runs);
        EXPECT_EQ(SumOfRuns(runs), sum) << text;
        EXPECT_EQ(BestOfRuns(runs), best) << text;
        EXPECT_EQ(SumOfBestTwo(runs), bestTwo) << text;
    }
    EXPECT_EQ(RunTime(95310, 52), 147310);
    EXPECT_EQ(RunTime(95310, -1), ChronoNone) << "a gate is not judged";
    EXPECT_EQ(RunTime(ChronoAbandon, -1), ChronoAbandon);
}

// What the incoming times leave in the table is what a new ranking of everything would give.
TEST(RunTimes, EachChangeKeepsEveryRankRight)
{
    for (const char* total : {"S", "M"}) {
        Race race("SLA", QString("Nombre_de_manche = 2, Nombre_de_penalite = 1, Calcul_Total = '%1'").arg(total));
        for (int bib = 1; bib <= 12; ++bib) race.Add(bib, bib % 3 ? "K1H" : "C1H");
        CSqlTableChrono results = race.Load();
        Random random(1);
        for (int change = 0; change < 100; ++change) {
            static constexpr int times[] = {60000, 60000, 61000, 62000, 63000, 0, ChronoAbandon, ChronoAbsent};
            const int bib = random.Next() % 12 + 1, run = random.Next() % 2 + 1, row = results.FindRowByBib(bib);
            if (change % 3 == 0) SetPenaltyText(results, bib, run, QString("025 ").mid(random.Next() % 4, 1));
            else EXPECT_EQ(SetRunTime(results, bib, run, times[random.Next() % 8]).row, row);

            CSqlTableChrono again = results;
            ComputeRankings(again);
            ComputeBestRun(again);
            for (int c = 0; c < results.GetNbColumns(); ++c)
                ASSERT_EQ(Column(results, results.GetColumnName(c)), Column(again, results.GetColumnName(c)))
                    << total << ' ' << change << ' ' << qPrintable(results.GetColumnName(c));
        }
    }
}

TEST(RunTimes, ABoatKeepsItsBestRunWhenItAbandonsAnother)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0, Calcul_Total = 'M'");
    race.Add(1, "K1H", {{60000}});
    race.Add(2, "K1H", {{61000}});
    CSqlTableChrono results = race.Load();
    const Change change = SetRunTime(results, 1, 2, ChronoAbandon, true);
    EXPECT_EQ(change.before, 0);
    for (const char* rank : {"Clt", "Cltc", "Clt_chrono", "Cltc_chrono", "@BEST_TIME_CLT", "@BEST_TIME_CLTC"})
        EXPECT_EQ(Column(results, rank), "1 2") << rank;
    EXPECT_EQ(results.GetCell(change.row, "Modif_manuel2"), "X");
    EXPECT_EQ(SetRunTime(results, 99, 1, 50000).row, -1);
}
