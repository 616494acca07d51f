#include "competition/BibList.h"
#include "competition/BoatEntry.h"
#include "competition/QualifyingRace.h"
#include "competition/Registration.h"
#include "competition/StartSettings.h"
#include "Notices.h"

static void MakeFinals(CSqlDriver::Code engine)
{
    for (const auto& [total, nbBoats, boats] : // two are second in the best run
        {std::tuple("M", 3, "A|60000|1|1; B|61000|2|2; C|61000|2|2"), {"S", 2, "B|123000|1|1; A|130000|2|2"}}) {
        QualifyingRace race(engine);
        const int source = race.Add(total);
        race.Qualify("C1D 0, K1H 2");
        race.driver.Execute("Update Evenement Set Type_depart = 0"); // as its start settings left it
        const int final = MakeFinal(race.base, source);
        ASSERT_GT(final, source);
        const auto names = [&] { return race.Stored("Select Nom From Evenement Order By Id"); };
        EXPECT_EQ(names(), "Coupe; Coupe - Finale");
        EXPECT_TRUE(ReversesPreviousRound(race.base));
        const auto of = [](const char* columns, const char* table, int competition, const char* order) {
            return QString("Select %1 From %2 Where Code_evenement = %3 Order By %4")
                .arg(columns, table)
                .arg(competition)
                .arg(order);
        };
        const auto count = [&](const char* table, int competition) {
            return race.Stored(of("count(*)", table, competition, "1")).toInt();
        };
        EXPECT_EQ(race.Stored(of("Code_coureur, Tps + 0, Clt + 0, Cltc + 0", "Resultat", final, "OrdreEdition")), boats)
            << total;
        EXPECT_EQ(count("Resultat_Equipe", final), nbBoats);
        EXPECT_EQ(count("Resultat_Manche", final) + count("Resultat_Inter", final), 0);
        EXPECT_EQ(race.base.nbRuns, 1);
        EXPECT_EQ(race.base.GetTable("Epreuve_Manche")->GetNbRows(), 1);
        EXPECT_EQ(count("Resultat_Qualif", final), 5);
        EXPECT_EQ(count("Resultat_Manche_Qualif", final), 10);
        EXPECT_EQ(count("Resultat", source) + count("Resultat_Inter", source), 10);

        // The final of the final keeps both rounds, the nearest first.
        for (const int run : {1, 2}) race.AddRun("A", run, {{"Tps_chrono", 50000}, {"Tps", 50000}});
        race.driver.Execute("Update Epreuve Set Id_discipline = 'KOSYSTEM'");
        race.Qualify("K1H 1");
        const int last = MakeFinal(race.base, final);
        EXPECT_EQ(race.base.GetIdDiscipline(), "") << "whether it goes by rounds is still to be chosen";
        EXPECT_EQ(names(), "Coupe; Coupe - Finale; Coupe - Finale 2");
        EXPECT_EQ(race.Stored(of("Code_qualif, count(*)", "Resultat_Qualif", last, "Code_qualif")
                          .replace("Order", "Group By Code_qualif Order")),
            QString("1|%1; 2|5").arg(nbBoats));
        race.Qualify("K1H 1");
        EXPECT_EQ(MakeFinal(race.base, last), -1);
        EXPECT_EQ(TakeNotices(),
            QStringList{
                "Aucun bateau n'est qualifié : cette compétition n'a pas encore de classement, ou tous les nombres "
                "de qualifiés sont nuls !"});
        EXPECT_EQ(race.driver.SelectInt("Select Max(Id) From Evenement"), last);
        for (const int run : {1, 2}) race.AddRun("A", run, {{"Tps_chrono", 50000}, {"Tps", 50000}});
        EXPECT_GT(MakeFinal(race.base, last), last);
    }
}

TEST(FinalRace, TakesTheBestOfEachCategory) { MakeFinals(CSqlDriver::Sqlite); }
TEST(MySqlFinalRace, TakesTheBestOfEachCategory) { MakeFinals(CSqlDriver::MySql); }

TEST(FinalRace, ACategoryThatWasMergedUnderAnotherSpellingIsOne)
{
    QualifyingRace race;
    const int source = race.Add("M");
    race.driver.Execute("Update Resultat Set Code_categorie = Case When Dossard = 4 Then 'LOISIR' Else 'Loisir' End "
                        "Where Code_categorie = 'K1H'");
    race.Qualify("Loisir 3, C1D 1");
    const CSqlTable& counts = *race.base.GetTable("Epreuve_Manche_Categorie_Qualifie");
    EXPECT_EQ(counts.GetNbRows(), 2);
    EXPECT_EQ(counts.GetCellInt(1, "Nombre_total"), 4);
    const int final = MakeFinal(race.base, source);
    EXPECT_EQ(race.Stored(QString("Select Dossard From Resultat Where Code_evenement = %1 Order By 1").arg(final)),
        "1; 3; 4; 5");
}

TEST(FinalRace, ANeedlessRunIsNamedAsTheReasonWhyNobodyIsQualified)
{
    QualifyingRace race;
    const int source = race.Add("S");
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = null, Tps = null Where Code_manche = 2");
    race.Qualify("C1D 0, K1H 2");
    EXPECT_EQ(MakeFinal(race.base, source), -1);
    EXPECT_TRUE(TakeNotices().join('|').endsWith("corrigez leur nombre dans les paramètres (F3)."));
}

TEST(FinalRace, WhoIsCalledUpIsTheSameBoatWithAllThatWasKnownOfIt)
{
    QualifyingRace race;
    const int source = race.Add("M");
    race.driver.Execute(
        "Update Resultat Set Code_coureur = 'EXT000001', Bateau = 'ROUX Lea', Club = 'Pau', Numero_club = "
        "'6401', Comite_reg = 'Aquitaine', Nation = 'SUI', Sexe = 'D', Point = 12.5 Where Dossard = 5");
    race.driver.Execute("Update Resultat_Manche Set Code_coureur = 'EXT000001' Where Code_coureur = 'C'");
    race.driver.Execute("Update Resultat Set Code_coureur = 'K1H000012', Bateau = 'BLANC Lea' Where Dossard = 4");
    race.driver.Execute("Update Resultat_Manche Set Code_coureur = 'K1H000012' Where Code_coureur = 'B'");
    race.driver.Execute("Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom) Values (12, 'Orpa', 'BLANC', 'Lea')");
    race.driver.Execute("Insert Into Liste_Bateaux_Coureur (Numero, Origine, Matric, Indice) Values ('K1H000012', "
                        "'SLA', 12, 1)");
    race.Qualify("K1H 1, C1D 1");
    ASSERT_GT(MakeFinal(race.base, source), source);
    const auto enter = [&](const char* name) {
        BoatEntry entry(race.base, {});
        entry.SetType("K1H");
        entry.SetCategory("K1H");
        entry.crew.SetCellString(0, "Nom", name);
        entry.crew.SetCellString(0, "Prenom", "Lea");
        EXPECT_EQ(entry.Store(), BoatEntry::Stored);
    };
    enter("Roüx"); // as on another list
    enter("NOEL");
    enter("BLANC");
    EXPECT_EQ(race.Stored("Select Matric From Resultat_Equipe Where Code_evenement = 2 And Code_coureur = 'K1H000012'"),
        "12");
    CSqlRecord listed = MakeFoundTable(race.base)->GetRecord();
    listed.SetString("Numero", "K1H000012");
    listed.SetString("Code_embarcation", "C1H");
    EXPECT_TRUE(RegisterListedBoat(race.base, listed, {}));
    EXPECT_EQ(
        race.Stored(
            "Select Dossard, Code_categorie From Resultat Where Code_evenement = 2 And Code_coureur = 'K1H000012'"),
        "4|K1H");
    EXPECT_EQ(race.Stored("Select Code_coureur, Dossard, Club, Numero_club, Comite_reg, Nation, Sexe, Point, Tps From "
                          "Resultat Where Code_evenement = 2 And Code_coureur Like 'EXT%' Order By 1"),
        "EXT000001|5|Pau|6401|Aquitaine|SUI|D|12.50|Nt; EXT000002|||||FRA|||Nt");
    EXPECT_EQ(BibList(race.base).GetHighest(), 6) << "that of a boat that was eliminated";
}
