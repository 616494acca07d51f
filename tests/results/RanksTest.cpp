#include "results/Ranks.h"
#include "Race.h"
#include "results/RunTimes.h"

TEST(Ranks, EqualTimesShareThem)
{
    const std::vector<int> times{61200, 62000, ChronoAbsent, 62000, 0, 63500, 62000}, groups{0, 0, 0, 1, 1, 1, 1};
    const Ranks ranks = RanksOf(times, groups);
    EXPECT_EQ(ranks.overall, (std::vector{1, 2, -1, 2, -1, 5, 2}));
    EXPECT_EQ(ranks.inGroup, (std::vector{1, 2, -1, 1, -1, 3, 1}));
    EXPECT_TRUE(RanksOf({}, {}).overall.empty());
}

TEST(Ranks, OfAFinal)
{
    Race race("SLA", "Nombre_de_penalite = 0, Calcul_Total = 'M'");
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie Values (1, 2, 'K1H', 2, 4, 1)");
    race.base.SelectEvenement(1);
    for (int bib = 1; bib <= 4; ++bib) race.Add(bib, "K1H", {{60000 + bib}, {0}});
    CSqlTableChrono results = race.Load();
    results.OrderBy("Dossard");
    const auto standing = [&] { return Column(results, "Clt") + ", " + Column(results, "Cltc"); };
    EXPECT_EQ(standing(), "1 2 3 4, 1 2 3 4") << "the final has not begun";
    SetRunTime(results, 2, 2, 70000);
    EXPECT_EQ(standing(), " 1 3 4,  1 3 4");
    SetRunTime(results, 1, 2, 71000);
    EXPECT_EQ(standing(), "2 1 3 4, 2 1 3 4");
    EXPECT_EQ(results.GetCellInt(0, "Tps"), 71000);
    SetRunTime(results, 4, 1, 59000); // which is too late for the final
    EXPECT_EQ(standing(), "2 1 4 3, 2 1 4 3");
}

TEST(Ranks, WhoWasCalledUpForTheFinalHasRunIt)
{
    Race race("SLA", "Nombre_de_penalite = 0, Calcul_Total = 'M'");
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie Values (1, 2, 'K1H', 2, 4, 1), (1, 2, 'C1H', 1, 4, 1)");
    race.base.SelectEvenement(1);
    race.Add(1, "K1H", {{60000}, {ChronoAbsent}});
    race.Add(2, "K1H", {{61000}, {71000}});
    race.Add(3, "K1H", {{62000}, {ChronoAbsent}}); // nor did he come who was called up first
    race.Add(4, "K1H", {{63000}, {70000}});
    race.Add(5, "K1H", {{64000}, {ChronoAbandon}});
    race.Add(6, "K1H", {{65000}});
    race.Add(7, "C1H", {{66000}, {80000}});
    race.Add(8, "C1H", {{67000}});
    CSqlTableChrono results = race.Load();
    results.OrderBy("Dossard");
    EXPECT_EQ(Column(results, "Cltc"), " 2 5 1  6 1 2");
    race.base.currentRun = 2;
    results = race.Load();
    results.OrderBy("Dossard");
    EXPECT_EQ(Column(results, "Dossard"), "1 2 4 5 7") << "it lists them when it is opened again";
}

TEST(Ranks, OfAFinalWhoseRunsAddUp)
{
    Race race("SLA", "Nombre_de_penalite = 0, Calcul_Total = 'S'");
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie Values (1, 2, 'K1H', 2, 4, 1)");
    race.base.SelectEvenement(1);
    race.Add(1, "K1H", {{90000}, {100000}});
    race.Add(2, "K1H", {{99000}, {95000}});
    race.Add(3, "K1H", {{101000}});
    const CSqlTableChrono results = race.Load();
    EXPECT_EQ(Column(results, "Clt") + ", " + Column(results, "Tps"), "1 2 3, 190,00 194,00 101,00");
}

TEST(Ranks, OfARace)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 0");
    race.Add(1, "K1H", {{60000}});
    race.Add(2, "K1H", {{62000}});
    race.Add(3, "C1H", {{62000}});
    race.Add(4, "C1H", {{70000}});
    race.Add(5, "C2M", {{ChronoAbandon}});
    race.Execute("Update Resultat Set Dossard = Null Where Dossard = 2");
    race.Execute("Update Resultat Set Dossard = 3 Where Dossard = 4");
    CSqlTableChrono results = race.Load();
    EXPECT_EQ(
        results.warnings, QStringList({"Dossard non Attribué pour B2 (B2)", "Duplication du Dossard 3 pour B4 (B4)"}));
    results.OrderBy("Code_coureur");
    for (const char* run : {"", "1", "_chrono", "_chrono1"}) {
        EXPECT_EQ(Column(results, QString("Clt") + run), "1 2 2 4 ") << run;
        EXPECT_EQ(Column(results, QString("Cltc") + run), "1 2 1 2 ") << run;
    }
    EXPECT_EQ(Column(*race.base.GetTable("CritereEvenement"), "Code_categorie"), "K1H C1H C2M");

    results.SetCell(3, "Sexe", "F");
    const struct {
        CSqlTableChrono::Selection selection;
        const char *boats, *ranks;
    } cases[] = {{{"C1H", "", "", "", "", ""}, "B3 B4", "1 2"},
        {{"C1H", "F", "", "", "", ""}, "B4", "1"},
        {{"", "F", "", "", "", ""}, "B1 B2 B3 B4 B5", "1 2 2 4 "},
        {{"K1H", "", "", "Code_categorie In ('C1H', 'C2M')", "", ""}, "B3 B4 B5", "1 2 "}};
    for (const auto& [selection, boats, ranks] : cases) {
        CSqlTableChrono chosen = results;
        chosen.selection = selection;
        ApplyFilterAndRank(chosen);
        EXPECT_EQ(Column(chosen, "Code_coureur"), boats);
        EXPECT_EQ(Column(chosen, "Clt1"), ranks);
    }
}

TEST(Ranks, SortsLikeTheResults)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 0");
    for (const auto& [bib, time] : {std::pair(1, 62000), {2, 0}, {3, ChronoAbandon}, {4, 62000}, {5, 61000}})
        race.Add(bib, "K1H", {{time}});
    CSqlTableChrono results = race.Load();
    SortByTime(results, 0);
    EXPECT_EQ(Column(results, "Dossard"), "5 4 1 3 2");
}
