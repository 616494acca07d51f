#include "Race.h"
#include "results/LoadResults.h"
#include "results/Progress.h"

namespace {

/// Of boats 1, 3, 5 and 7, which came in this order, two are to start in run 2.
struct Finalists : RaceBase {
    Finalists() : RaceBase({.nbGates = 0})
    {
        driver.Execute("Delete From Resultat Where Dossard Not In (1, 3, 5, 7)");
        driver.Execute("Update Evenement Set Type_course = 'Finale'; Update Epreuve Set Calcul_Total = 'M'");
        driver.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie Values (1, 2, 'K1H', 2, 4, 1)");
        for (int bib : {1, 3, 5, 7}) {
            AddRun(QString("B%1").arg(bib), 1, {{"Tps_chrono", 60000 + bib * 1000}});
            AddRun(QString("B%1").arg(bib), 2, {{"Rang", bib}}); // a list that is older than the cut
        }
        base.SelectEvenement(1);
        base.currentRun = 2;
    }

    void RaceFinal(int bib, int time, bool isOnLine)
    {
        if (isOnLine) {
            Open(2);
            Race(bib, ten + bib * 200000, time);
        } else {
            Station<SlalomRules> desk(base);
            desk.desk.LookFor(bib);
            desk.rules.ApplyBibTime(bib, time, true);
        }
    }

    QString Standing()
    {
        base.SelectEvenement(1);
        const auto results = LoadResults(base, false);
        results->OrderBy("Cltc, Dossard");
        return Column(*results, "Dossard") + ", " + Column(*results, "Cltc") + " / " + DescribeProgress(*results);
    }
};

}

TEST(Finalists, AreThoseWhoWereToStartWhenTheFinalBegan)
{
    const struct {
        const char *correction, *before, *after; // the first result
    } cases[] = {
        {"Update Resultat_Manche Set Tps_chrono = 62000 Where Code_coureur = 'B5' And Code_manche = 1",
            "1, 3, 7, 5, 1, 3, 4, -1 / Provisoire, manche 2 : 1 / 2 bateaux",
            "1, 5, 7, 3, 1, 3, 4, -1 / Provisoire, manche 2 : 1 / 2 bateaux"},
        {"Update Resultat_Manche Set Tps_chrono = -800 Where Code_coureur = 'B3' And Code_manche = 1",
            "1, 7, 3, 5, 1, 3, -1, -1 / Provisoire, manche 2 : 1 / 2 bateaux",
            "1, 5, 7, 3, 1, 3, 4, -1 / Provisoire, manche 2 : 1 / 2 bateaux"},
        {"Update Resultat Set Code_categorie = 'C1D' Where Code_coureur = 'B3'",
            "1, 3, 7, 5, 1, 1, 3, -1 / Provisoire, manche 2 : 1 / 2 bateaux",
            "1, 3, 5, 7, 1, 1, 2, 3 / "},
        {"Delete From Resultat Where Code_coureur = 'B3'",
            "1, 7, 5, 1, 3, -1 / Provisoire, manche 2 : 1 / 2 bateaux",
            "1, 5, 7, 1, 2, 3 / "},
    };
    for (const bool isOnLine : {true, false})
        for (const auto& [correction, before, after] : cases) {
            SCOPED_TRACE(correction);
            Finalists early, late;
            early.driver.Execute(correction);
            early.RaceFinal(1, 80000, isOnLine);
            EXPECT_EQ(early.Standing(), before);
            late.RaceFinal(1, 80000, isOnLine);
            late.driver.Execute(correction);
            EXPECT_EQ(late.Standing(), after);
        }
}

TEST(Finalists, WhoHasNoTimeBeforeIsNoneAlsoWhereAllQualify)
{
    Finalists race;
    race.driver.Execute("Update Epreuve_Manche_Categorie_Qualifie Set Nombre_qualifie = 4");
    race.driver.Execute(
        "Update Resultat_Manche Set Tps_chrono = 80000 + 1000 * Rang Where Code_manche = 2 And Rang < 7");
    EXPECT_EQ(race.Standing(), "1, 3, 5, 7, 1, 2, 3, -1 / Provisoire, manche 2 : 3 / 4 bateaux");
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = -500 Where Code_coureur = 'B7' And Code_manche = 1");
    EXPECT_EQ(race.Standing(), "1, 3, 5, 7, 1, 2, 3, -1 / ");
    EXPECT_EQ(LoadResults(race.base, false)->GetCellInt(3, "Tps"), ChronoAbandon);
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = 80000 Where Code_coureur = 'B7' And Code_manche = 2");
    EXPECT_EQ(race.Standing(), "7, 1, 3, 5, 1, 2, 3, 4 / ") << "it was called up";
}

TEST(Finalists, WhoComesAboveTheCutLaterIsNamedAndCanStillStart)
{
    Finalists race;
    race.RaceFinal(1, 80000, true);
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = 60000 Where Code_coureur = 'B7' And Code_manche = 1");
    Station<SlalomRules> desk(race.base);
    desk.desk.TellLateFinalists();
    race.Open(2);
    const QString line =
        "Dossard 7 (B7) serait qualifié, mais la finale a commencé sans lui. S'il part, tapez son dossard";
    EXPECT_EQ(desk.errors, QStringList(line));
    EXPECT_EQ(race.log.count(line), 1) << race.log.join('\n').toStdString();
    EXPECT_EQ(Timing::Column(race->GetRemaining()), "3");
    race.Race(7, ten + 900000, 79000);
    EXPECT_EQ(race.Standing(), "7, 1, 5, 3, 1, 2, 4, -1 / Provisoire, manche 2 : 2 / 3 bateaux");
}
