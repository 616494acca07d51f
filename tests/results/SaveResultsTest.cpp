#include "results/SaveResults.h"
#include "Race.h"

// The database's own ranking functions agree with what was written.
TEST(SaveResults, AgreesWithTheDatabase)
{
    for (const auto& [activity, settings] : {std::pair("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 2"),
             {"DES", "Nombre_de_manche = 3, Calcul_Total = 'M'"}}) {
        Race race(activity, settings);
        Random random(7);
        Transaction filling(race.driver);
        for (int bib = 1; bib <= 3000; ++bib) {
            static constexpr const char* categories[] = {"K1H", "K1D", "C1H", "C1D", "C2M"};
            std::vector<Race::Run> runs;
            for (int run = 0; run < 3; ++run) {
                const int raw = 60000 + random.Next() % 4000 * 10;
                runs.push_back({random.Next() % 20 ? raw : ChronoAbandon, random.Next() % 30 ? "02" : "0"});
            }
            race.Add(bib, categories[random.Next() % 5], runs);
        }
        ASSERT_TRUE(filling.Commit());

        CSqlTableChrono results = race.Load();
        ASSERT_TRUE(SaveResults(results) && SaveRunResults(results, 1));
        const auto differences = [&](const QString& table, const QString& where) {
            return race.driver.SelectInt(
                QString("Select count(*) From (Select Clt, rank() Over (Order By Tps) As o, Cltc, rank() Over "
                        "(Partition By Code_categorie Order By Tps) As c From %1 Where Tps > 0 %2) "
                        "Where Clt != o Or Cltc != c")
                    .arg(table, where),
                -1);
        };
        EXPECT_EQ(differences("Resultat", ""), 0);
        EXPECT_EQ(
            differences("(Select m.*, r.Code_categorie From Resultat_Manche m Join Resultat r Using (Code_coureur))",
                "And Code_manche = 1"),
            0);
        EXPECT_GT(race.driver.SelectInt("Select count(*) From Resultat Where Tps > 0 And Clt > 0"), 2000);
        EXPECT_EQ(race.driver.SelectInt("Select count(*) From Resultat Where Tps <= 0 And Clt != -1"), 0);
    }
}

TEST(SaveResults, WritesAllOrNothing)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 0");
    race.Add(1, "K1H", {{60000}});
    race.Add(2, "K1H", {{61000}});
    race.Execute("Create Trigger Refuse Before Update On Resultat When new.Code_coureur = 'B2' "
                 "Begin Select raise(abort, 'no'); End");
    CSqlTableChrono results = race.Load();
    EXPECT_FALSE(SaveResults(results));
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_EQ(race.driver.SelectInt("Select count(*) From Resultat Where Clt Is Not Null"), 0);
}

TEST(SaveResults, StoresTheStartOfARun)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0");
    race.Add(1, "K1H", {{60000, "0"}});
    CSqlTableChrono results = race.Load();
    race.Execute("Create Trigger Timed Before Update Of Tps_chrono On Resultat_Manche "
                 "Begin Select raise(abort, 'another program times it'); End");
    for (int run : {1, 2}) {
        results.SetCellInt(0, "Rang" + QString::number(run), 4);
        results.SetCellInt(0, "Heure_depart" + QString::number(run), 36000000);
        EXPECT_TRUE(SaveRunStart(results, run));
    }
    EXPECT_EQ(
        race.driver.SelectInt("Select count(*) From Resultat_Manche Where Rang = 4 And Heure_depart = 36000000"), 2);
    EXPECT_EQ(race.driver.SelectInt("Select Tps_chrono From Resultat_Manche Where Code_manche = 1"), 60000);
}

TEST(SaveResults, AddsARaceToAChallenge)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 0");
    race.Execute("Insert Into Evenement (Id) Values (2)");
    race.Execute("Insert Into Epreuve (Id, Id_evenement, Reserve1) Values (5, 2, 'G')");
    race.Execute("Insert Into Place_Valeur (Code_activite, Code_entite, Code_saison, Code_grille, Place, Point) "
                 "Values ('', '', '', 'G', 1, 50), ('', '', '', 'G', 2, 40), ('', '', '', 'G', 9999, 1)");
    race.Execute("Insert Into Resultat (Code_evenement, Code_coureur, Dossard, Tps) Values (2, 'B1', 77, 12345)");
    for (const auto& [bib, time] : {std::pair(1, 60000), {2, 61000}, {3, 62000}, {4, ChronoAbandon}})
        race.Add(bib, "K1H", {{time}});
    race.Execute("Update Resultat Set Bateau = 'L''Eau vive' Where Dossard = 2");
    const CSqlTableChrono results = race.Load();
    ASSERT_TRUE(CopyResultsToChallenge(results, 0, 5, 2, {"B1", "B2", "B3", "B4"}, true));
    const auto boats = race.driver.SelectTable("Select * From Resultat Where Code_evenement = 2 Order By Code_coureur");
    EXPECT_EQ(Column(*boats, "Dossard"), "77   ") << "a boat that is there already keeps its bib";
    EXPECT_EQ(boats->GetCellInt(0, "Tps"), 12345);
    EXPECT_EQ(boats->GetCell(1, "Bateau"), "L'Eau vive");
    const auto runs = race.driver.SelectTable(
        "Select * From Resultat_Manche Where Code_evenement = 2 And Code_manche = 5 Order By Rang");
    EXPECT_EQ(Column(*runs, "Code_coureur"), "B1 B2 B3 B4");
    EXPECT_EQ(Column(*runs, "PtsClt"), "50.00 40.00 1.00 0.00");
    EXPECT_EQ(runs->GetCellInt(1, "Tps"), 61000);
}

TEST(SaveResults, AChallengeTakesItsPointsFromOneGrid)
{
    Race race("SLA", "Nombre_de_manche = 1, Nombre_de_penalite = 0");
    race.Execute("Insert Into Evenement (Id) Values (2)");
    race.Execute("Insert Into Epreuve (Id, Id_evenement, Reserve1) Values (5, 2, 'G')");
    race.Execute("Insert Into Place_Valeur Values ('', '', '2008', 'G', 1, 8), ('', '', '2008', 'G', 2, 7), "
                 "('', '', '2009', 'G', 1, 9), ('', '', '2010', 'G', 1, 10), ('', '', '2011', 'H', 1, 11)");
    for (int bib : {1, 2}) race.Add(bib, "K1H", {{60000 + bib}});
    for (const char* points : {"9.00 0.00", "10.00 0.00"}) {
        ASSERT_TRUE(CopyResultsToChallenge(race.Load(), 0, 5, 2, {"B1", "B2"}, true));
        const auto runs =
            race.driver.SelectTable("Select * From Resultat_Manche Where Code_evenement = 2 Order By Code_coureur");
        EXPECT_EQ(Column(*runs, "PtsClt"), points);
        race.Execute("Delete From Place_Valeur Where Code_saison = '2009'");
    }
}
