// Registration and bibs, without their windows.
#include "competition/Registration.h"
#include "competition/BibDraw.h"
#include "competition/Bibs.h"
#include "competition/PasteImport.h"
#include "Fixture.h"
#include "Notices.h"
#include <gtest/gtest.h>

static QString Bibs(const CSqlTable& boats)
{
    QStringList list;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        list << boats.GetCell(row, "Code_coureur") + boats.GetCell(row, "Dossard");
    list.sort();
    return list.join(' ');
}

TEST(BibDraw, FollowsPointsAndLeavesMissingBibsOut)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("a", 1, "K1HS", {{"Point", 5}, {"Bateau", "a"}});
    database.AddBoat("b", 2, "K1HS", {{"Point", 7}, {"Bateau", "b"}});
    database.AddBoat("c", 4, "K1HS", {{"Bateau", "c"}});
    database.AddBoat("d", 5, "K1HS", {{"Bateau", "d"}});
    database.AddBoat("e", 9, "EXX", {{"Bateau", "e"}});
    database.AddBoat("f", 10, "", {{"Bateau", "f"}});
    database.base.LoadEventTable("Resultat");
    CSqlTable& boats = *database.base.GetTable("Resultat");

    auto categories = ProposeCategories(boats, "SLA", false);
    ASSERT_EQ(categories.size(), 3u);
    EXPECT_EQ(categories[0].emptyBibs, 3);
    EXPECT_EQ(ProposeMissingBibs(boats, categories), std::vector{3});
    categories[0].emptyBibs = 0;
    EXPECT_TRUE(DrawBibs(database.base, boats, categories, {10, 2, {11, 17}}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a14 b13 c10 d12 e18 f21");
    categories[0].order = categories[1].order;
    EXPECT_FALSE(DrawBibs(database.base, boats, categories, {}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a14 b13 c10 d12 e18 f21");
    EXPECT_TRUE(DrawBibs(database.base, boats, ProposeCategories(boats, "SLA", false), {0, 0, {}}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a4 b3 c1 d2 e8 f11"); // no boat gets 0
}

TEST(Bibs, ChangeInTheDatabaseAndInTheTables)
{
    Database database;
    database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("a", 5), {"b", 6}, {"c", 9}, {"d", 0}}) database.AddBoat(boat, bib);
    CSqlTable& boats = *database.base.GetTable("Resultat");
    const auto stored = [&] {
        const auto copy = database.driver.SelectTable("Select * From Resultat");
        return Bibs(*copy);
    };
    database.base.LoadEventTable("Resultat");
    EXPECT_TRUE(ShiftBibs(database.base, {&boats}, 6, 1));
    EXPECT_EQ(Bibs(boats), "a5 b7 c10 d0");
    EXPECT_TRUE(ClearBibs(database.base, {&boats}, 6, 8));
    EXPECT_EQ(Bibs(boats), "a5 b c10 d0");
    EXPECT_EQ(stored(), Bibs(boats));
    DrawRemaining(boats, GetHighestBib(boats) + 1, RemainingOrder::Random, Random(1));
    EXPECT_TRUE(SaveBibs(database.base, boats));
    EXPECT_EQ(stored(), "a5 b12 c10 d11");
    boats.SetCellNull(2, "Dossard"); // by hand
    EXPECT_TRUE(SaveBibs(database.base, boats));
    EXPECT_EQ(stored(), "a5 b12 c d11");
    boats.SetCellInt(0, "Dossard", 12);
    EXPECT_EQ(DescribeDuplicates(boats), "12\n");
}

TEST(Registration, FindsAndRegistersListedBoats)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.driver.Execute("Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom, Sexe, Naissance, Pagaie_EVI, "
                            "Etat_certificat_CK) Values (123, 'Orpa', 'O''NEIL', 'Paul', 'M', '1999/06/15', 'PAGV', "
                            "'OUI'), (124, 'Orpa', 'PETIT', 'Lea', 'F', '2001/01/01', null, null)");
    database.driver.Execute(
        "Insert Into Liste_Bateaux (Numero, Origine, Code_embarcation, Code_age, Classement, Club) Values "
        "('C2M000123', 'SLA', 'C2M', 'S', 12.345, 'CK Val'), ('K1D000124', 'SLA', 'K1D', 'S', 3, 'CK Val')");
    database.driver.Execute("Insert Into Liste_Bateaux_Coureur (Numero, Origine, Matric, Indice) Values ('C2M000123', "
                            "'SLA', 123, 1), ('C2M000123', 'SLA', 124, 2), ('K1D000124', 'SLA', 124, 1)");

    BoatSearch search;
    search.name = "o'né"; // as he writes it
    const auto found = SearchBoats(database.base, search);
    ASSERT_EQ(found->GetNbRows(), 1);
    EXPECT_EQ(found->GetCell(0, "Bateau"), "O'NEIL Paul / PETIT Lea");
    found->CopyRowToRecord(0);
    EXPECT_TRUE(RegisterListedBoat(database.base, found->GetRecord(), {}));
    database.driver.Execute("Update Resultat Set Dossard = 7");
    EXPECT_TRUE(RegisterListedBoat(database.base, found->GetRecord(), "INV"));

    ASSERT_TRUE(database.base.SelectResultat(competition, "C2M000123"));
    const CSqlRecord& boat = *database.base.GetTableRecord("Resultat");
    EXPECT_EQ(boat.GetLong("Dossard"), 7);
    EXPECT_EQ(boat.GetDouble("Point"), 12.345);
    EXPECT_EQ(
        boat.GetString("Code_categorie") + boat.GetString("Sexe") + boat.GetString("An") + boat.GetString("Nation"),
        "INV1999FRA");
    EXPECT_EQ(database.base.LoadResultatEquipe(competition, "C2M000123"), 2);

    found->GetRecord().SetString("Numero", "K1D000124");
    EXPECT_TRUE(RegisterListedBoat(database.base, found->GetRecord(), "K1D"));
    EXPECT_TRUE(FlagProblems(database.base));
    EXPECT_EQ(database.driver.SelectInt("Select Reserve From Resultat Where Code_coureur = 'K1D000124'"), 3);
    EXPECT_EQ(database.driver.SelectInt("Select Reserve From Resultat Where Code_coureur = 'C2M000123'"), 0);
}

TEST(Registration, ByHandKeepsEverythingOfABoatThatChangesItsCode)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.AddBoat("K1H000012", 3, "K1H", {{"Code_embarcation", "K1H"}, {"Equipe", "A"}});
    database.AddBoat("EXT000009", 4);
    database.AddBoat("EXT000010", 5);
    database.AddRun("K1H000012", 1, {{"Tps_chrono", 61000}});
    CBase& base = database.base;
    const auto crew = base.GetTable("Resultat_Equipe")->CopyStructure();
    crew->SetNbRows(1);
    crew->SetCellString(0, "Nom", "MARTIN");
    crew->SetCellString(0, "Numero_club", "123");

    base.SelectResultat(competition, "K1H000012");
    CSqlRecord boat = *base.GetTableRecord("Resultat");
    EXPECT_EQ(RegisterBoat(base, boat, *crew, "K1H000012"), Registered::Yes);
    EXPECT_EQ(boat.GetString("Code_coureur"), "EXT000011");
    EXPECT_EQ(database.driver.SelectString(
                  "Select Dossard || Equipe || Numero_club From Resultat Where Code_coureur = 'EXT000011'"),
        "3A0123");
    EXPECT_EQ(
        database.driver.SelectInt("Select Tps_chrono From Resultat_Manche Where Code_coureur = 'EXT000011'"), 61000);

    crew->SetCellInt(0, "Matric", 12);
    boat.SetNull("Dossard");
    EXPECT_EQ(RegisterBoat(base, boat, *crew, {}), Registered::Yes);
    EXPECT_EQ(RegisterBoat(base, boat, *crew, "EXT000009"), Registered::CodeTaken);
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Resultat"), 4);

    database.driver.Execute("Create Trigger refuse Before Insert On Resultat_Equipe Begin Select Raise(Abort, 'full'); "
                            "End");
    crew->SetCellInt(0, "Matric", 13);
    EXPECT_EQ(RegisterBoat(base, boat, *crew, "K1H000012"), Registered::Failed);
    EXPECT_EQ(TakeNotices().size(), 1);                              // what the database says
    EXPECT_EQ(base.LoadResultatEquipe(competition, "K1H000012"), 1); // with its code and its crew
}

TEST(PasteImport, ChangesOnlyWhatWasPasted)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.AddBoat("TMP123456", 3, "K1H", {{"Club", "Val"}, {"Bateau", "MARTIN"}});
    database.AddRun("TMP123456", 2, {{"Penalite", "0200"}});
    CSqlTable registered(*database.base.GetTable("Resultat"));
    registered.SetColumnTitle("Code_coureur", "Numéro");
    CSqlTable pasted;
    for (const char* title : {"Numéro", "Tps.Manche1", "Tps.Manche2", "Rang Départ.Manche1", "(à ignorer)", "Bateau"})
        pasted.AddColumn({CSqlString(), title});
    pasted.SetNbRows(2);
    const char* line[] = {"123456", "1:02,5", "1:03,5", "4", "x"};
    for (int c = 0; c < 5; ++c) pasted.SetCellString(0, c, line[c]);
    pasted.SetCellString(1, 5, "DURAND / ROUX");

    EXPECT_EQ(FindUnknownTitle(pasted, registered), -1);
    pasted.RemoveColumns(5);
    EXPECT_TRUE(ImportPasted(database.base, pasted, registered));
    EXPECT_EQ(
        database.driver.SelectString("Select Dossard || Club || Bateau From Resultat Where Code_coureur = 'TMP123456'"),
        "3ValMARTIN");
    const auto runs =
        database.driver.SelectTable(QString("Select Tps_chrono, Rang, Penalite From Resultat_Manche Where "
                                            "Code_evenement = %1 And Code_coureur = 'TMP123456' Order By Code_manche")
                                        .arg(competition));
    EXPECT_EQ(runs->GetCellInt(0, 0), 62500);
    EXPECT_EQ(runs->GetCellInt(0, 1), 4);
    EXPECT_EQ(runs->GetCellInt(1, 0), 63500);
    EXPECT_EQ(runs->GetCell(1, 2), "0200");
    pasted.GetColumn(0)->SetTitle("?");
    EXPECT_EQ(FindUnknownTitle(pasted, registered), 0);
}
