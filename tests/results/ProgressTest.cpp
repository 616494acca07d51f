#include "results/Progress.h"
#include "Race.h"

TEST(Progress, TellsWhichBoatsAreStillExpected)
{
    const auto describe = [](const char* total, const std::vector<std::vector<Race::Run>>& boats, int run = 0) {
        Race race("SLA", QString("Nombre_de_penalite = 1, Calcul_Total = '%1'").arg(total));
        for (int bib = 0; const auto& runs : boats) race.Add(++bib, "K1H", runs);
        race.base.SelectEvenement(1);
        return DescribeProgress(race.Load(), run);
    };
    const Race::Run done{60000, "0"}, unjudged{60000}, abandoned{ChronoAbandon}, absent{ChronoAbsent};
    EXPECT_EQ(describe("S", {{}, {}}), "");
    EXPECT_EQ(describe("S", {{done}, {unjudged}}), "Provisoire, manche 1 : 1 / 2 bateaux");
    EXPECT_EQ(describe("S", {{done}, {done, absent}}), "Après la manche 1") << "he will not start";
    EXPECT_EQ(describe("S", {{done, done}, {abandoned}, {done}}), "Provisoire, manche 2 : 1 / 2 bateaux");
    EXPECT_EQ(describe("M", {{done, done}, {abandoned}, {absent}}), "Provisoire, manche 2 : 1 / 2 bateaux");
    EXPECT_EQ(describe("M", {{done, done}, {absent}, {{}, done}}), "") << "the best run is there";
    EXPECT_EQ(describe("M", {{done, done}, {absent, done}, {done}}), "Provisoire, manche 2 : 2 / 3 bateaux")
        << "who was absent has come";
    EXPECT_EQ(describe("S", {{done, done}, {abandoned}, {done}}, 1), "");
    EXPECT_EQ(describe("S", {{done, done}, {done}}, 2), "Provisoire : 1 / 2 bateaux");
}
