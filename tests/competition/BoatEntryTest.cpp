#include "competition/BoatEntry.h"
#include "competition/Stored.h"
#include "Notices.h"
#include <gtest/gtest.h>

TEST(BoatEntry, KeepsEverythingOfABoatThatChangesItsCode)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.AddBoat("K1H000012", 3, "K1H", {{"Code_embarcation", "K1H"}, {"Equipe", "A"}});
    database.Insert("Resultat_Equipe",
        {{"Code_evenement", competition}, {"Code_coureur", "K1H000012"}, {"Numero", 1}, {"Matric", 12}});
    database.AddBoat("EXT000009", 4);
    database.AddBoat("EXT000010", 5);
    database.AddRun("K1H000012", 1, {{"Tps_chrono", 61000}});
    const auto enter = [&](const QString& formerCode, const char* licence) {
        BoatEntry entry(database.base, formerCode);
        entry.SetType("K1H");
        entry.crew.SetCellString(0, "Matric", licence);
        entry.crew.SetCellString(0, "Numero_club", "123");
        return entry.Store();
    };
    EXPECT_EQ(enter("K1H000012", ""), BoatEntry::Stored);
    EXPECT_EQ(Stored(database, "Select Code_coureur, Dossard, Equipe, Numero_club From Resultat Where Dossard = 3"),
        "EXT000011|3|A|0123");
    EXPECT_EQ(
        database.driver.SelectInt("Select Tps_chrono From Resultat_Manche Where Code_coureur = 'EXT000011'"), 61000);

    EXPECT_EQ(enter({}, "12"), BoatEntry::Stored);
    EXPECT_EQ(enter("EXT000009", "12"), BoatEntry::CodeTaken);
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Resultat"), 4);

    database.driver.Execute(
        "Create Trigger refuse Before Insert On Resultat_Equipe Begin Select Raise(Abort, 'full'); End");
    EXPECT_EQ(enter("K1H000012", "13"), BoatEntry::Failed);
    EXPECT_EQ(TakeNotices().size(), 1);                                       // what the database says
    EXPECT_EQ(database.base.LoadResultatEquipe(competition, "K1H000012"), 1); // with its code and its crew
}

TEST(BoatEntry, AChangeReachesOnlyWhatComesFromIt)
{
    const struct {
        int member;
        const char *column, *typed, *boat;
    } cases[] = {{1, "Prenom", "Luc", "1002|A a / B Luc|Entente|7401|BEL|2"},
        {1, "Club", "Pau", "1002|Les Amis|Entente|7401|BEL|2"},
        {0, "Club", "Pau", "1002|Les Amis|Pau|7401|BEL|2"},
        {0, "Club", "", "1002|Les Amis||7401|BEL|2"},
        {0, "Info", "SUI", "1002|Les Amis|Entente|7401|SUI|2"},
        {1, "Matric", "9", "ZZ000001000009|Les Amis|Entente|7401|BEL|2"}};
    for (const auto& [member, column, typed, boat] : cases) {
        Database database;
        database.AddCompetition();
        database.AddBoat("1002",
            1,
            "ZZ",
            {{"Code_embarcation", "ZZ"},
                {"Bateau", "Les Amis"},
                {"Club", "Entente"},
                {"Numero_club", "7401"},
                {"Code_pays", "BEL"}});
        database.driver.Execute(
            "Insert Into Resultat_Equipe (Code_evenement, Code_coureur, Numero, Matric, Nom, Prenom) "
            "Values (1, '1002', 1, 1, 'A', 'a'), (1, '1002', 2, 2, 'B', 'b')");
        BoatEntry entry(database.base, "1002");
        entry.crew.SetCellString(member, column, typed);
        EXPECT_FALSE(entry.FindMissing());
        EXPECT_EQ(entry.Store(), BoatEntry::Stored);
        EXPECT_EQ(Stored(database,
                      "Select r.Code_coureur, Bateau, r.Club, r.Numero_club, Code_pays, Count(*) From Resultat r, "
                      "Resultat_Equipe e Where r.Code_coureur = e.Code_coureur"),
            boat)
            << column;
    }
}

TEST(BoatEntry, TheClubIsTheFirstThatIsGiven)
{
    for (const auto& [clubs, boat] : {std::pair("Pau,Metz,", "Pau|0640|SUI"), {",,Metz", "Metz|0570|SUI"}}) {
        Database database;
        database.AddCompetition();
        BoatEntry entry(database.base, {});
        entry.crew.SetNbRows(3);
        for (int row = 0; row < 3; ++row) {
            const QString club = QString(clubs).section(',', row, row);
            entry.crew.SetCellString(row, "Club", club);
            entry.crew.SetCellString(row, "Numero_club", club == "Pau" ? "640" : club == "Metz" ? "570" : "");
        }
        entry.crew.SetCellString(2, "Info", "SUI");
        EXPECT_EQ(entry.Store(), BoatEntry::Stored);
        EXPECT_EQ(Stored(database, "Select Club, Numero_club, Code_pays From Resultat"), boat);
    }
}

TEST(BoatEntry, ANewCategoryTakesOverTheHour)
{
    Database database;
    database.AddCompetition("SLA", 1);
    database.base.LoadReferenceTables();
    for (const int bib : {1, 2})
        database.AddBoat(QString("K1H00000%1").arg(bib), bib, "K1H", {{"Code_embarcation", "K1H"}});
    database.Insert("Resultat_Equipe",
        {{"Code_evenement", 1}, {"Code_coureur", "K1H000002"}, {"Numero", 1}, {"Matric", 2}, {"Nom", "ROUX"}});
    database.Insert("Epreuve_Manche_Categorie",
        {{"Id", 1}, {"Code_manche", 1}, {"Code_critere", "K1H"}, {"Heure_depart", 36000000}});
    database.driver.Execute("Update Epreuve_Manche_Categorie Set Duree_inter_depart = 30000");
    BoatEntry entry(database.base, "K1H000002");
    entry.SetType("C1H"); // which changes its code too
    entry.SetCategory("C1H");
    EXPECT_EQ(entry.Store(), BoatEntry::Stored);
    EXPECT_EQ(Stored(database, "Select Code_critere, Heure_depart + 0 From Epreuve_Manche_Categorie Order By 2"),
        "K1H|36000000; C1H|36030000");
    EXPECT_EQ(database.driver.SelectInt("Select Heure_depart From Resultat_Manche Where Code_coureur = 'C1H000002'"),
        36030000);
}

TEST(BoatEntry, PointsGoWithTheCrew)
{
    for (const auto& [licence, name, typed, points] : {std::tuple("12", "A", "", "10.00|N1"),
             {"13", "B", "", "20.50|N2"},
             {"14", "B", "", "|N1"},
             {"14", "B", "7", "7.00|N1"},
             {"14", "A", "", "10.00|N1"}}) { // the same person under his right licence
        Database database;
        database.AddCompetition();
        database.AddBoat(
            "K1H000012", 1, "K1H", {{"Code_embarcation", "K1H"}, {"Bateau", "A"}, {"Point", 10}, {"Division", "N1"}});
        database.Insert("Resultat_Equipe",
            {{"Code_evenement", 1}, {"Code_coureur", "K1H000012"}, {"Numero", 1}, {"Matric", 12}, {"Nom", "A"}});
        database.Insert(
            "Liste_Bateaux", {{"Numero", "K1H000013"}, {"Origine", "SLA"}, {"Classement", 20.5}, {"Division", "N2"}});
        BoatEntry entry(database.base, "K1H000012");
        entry.crew.SetCellString(0, "Matric", licence);
        entry.crew.SetCellString(0, "Nom", name);
        if (*typed) entry.boat.SetString("Point", typed);
        EXPECT_EQ(entry.Store(), BoatEntry::Stored);
        EXPECT_EQ(Stored(database, "Select Point, Division From Resultat"), points);
    }
}

TEST(BoatEntry, APastedBoatIsMendedWithoutWhatItNeverHad)
{
    Database database;
    database.AddCompetition();
    database.AddBoat("EXT1", 1, "", {{"Bateau", "MARTN Paul / ROUX"}});
    database.driver.Execute("Insert Into Resultat_Equipe (Code_evenement, Code_coureur, Numero, Nom) "
                            "Values (1, 'EXT1', 1, 'MARTN Paul'), (1, 'EXT1', 2, 'ROUX')");
    BoatEntry entry(database.base, "EXT1");
    entry.crew.SetCellString(0, "Nom", "MARTIN Paul");
    EXPECT_FALSE(entry.FindMissing());
    EXPECT_EQ(entry.Store(), BoatEntry::Stored);
    EXPECT_EQ(Stored(database, "Select Bateau From Resultat"), "MARTIN Paul / ROUX");
    entry.crew.SetCellString(0, "Nom", "");
    EXPECT_EQ(entry.FindMissing()->text, "Nom Equipier Vide !");
}

TEST(BoatEntry, DoubtsAForeignLicenceAndAPersonWhoIsThereTwice)
{
    Database database;
    database.AddCompetition();
    database.Insert("Liste_Coureur", {{"Matric", 12}, {"Origine", "SLA"}, {"Nom", "HÉLÈNE-ROUX"}, {"Prenom", "Léa"}});
    for (const auto& [name, firstName, second, doubts] : {std::tuple("helene roux", "LEA", "PETIT", ""),
             {"MARTIN", "Paul", "PETIT", "La licence n°12 est celle de HÉLÈNE-ROUX Léa, pas de MARTIN Paul."},
             {"Roux", "Lea Helene", "Roux", "Roux Lea Helene figure plusieurs fois dans l'équipage."}}) {
        BoatEntry entry(database.base, {});
        entry.crew.SetNbRows(2);
        entry.crew.SetCellInt(0, "Matric", 12);
        for (const auto& [row, text] : {std::pair(0, name), {1, second}}) {
            entry.crew.SetCellString(row, "Nom", text);
            entry.crew.SetCellString(row, "Prenom", firstName);
        }
        EXPECT_EQ(entry.ListDoubts().join('|'), doubts);
    }
}

TEST(BoatEntry, DoubtsAPersonWhoIsThereUnderHisNamesInAnotherOrder)
{
    Database database;
    database.AddCompetition();
    database.AddBoat("EXT1", 1, "K1H", {{"Bateau", "Jean DUPONT"}});
    for (const auto& [category, doubts] :
        {std::pair("K1H", "DUPONT Jean est déjà inscrit dans cette catégorie."), {"C1H", ""}}) {
        BoatEntry entry(database.base, {});
        entry.SetCategory(category);
        entry.crew.SetCellString(0, "Nom", "DUPONT");
        entry.crew.SetCellString(0, "Prenom", "Jean");
        EXPECT_EQ(entry.ListDoubts().join('|'), doubts);
    }
}

TEST(BoatEntry, DoubtsACrewThatIsAnotherOne)
{
    for (const auto& [former, licence, name, isDoubted] : {std::tuple("MARTIN Paul", 12, "PETIT Luc", true),
             {"MARTIN Paul", 34, "MARTIN Luc", false},
             {"MARTN Paul", 12, "MARTIN Paul", false},
             {"Paul Martin", 12, "MARTIN Paul", false},
             {"", 12, "PETIT Luc", false}}) {
        Database database;
        database.AddCompetition();
        database.AddBoat("EXT1", 1, "K1H", {{"Bateau", "MARTIN Paul"}});
        database.Insert("Resultat_Equipe",
            {{"Code_evenement", 1}, {"Code_coureur", "EXT1"}, {"Numero", 1}, {"Matric", 12}, {"Nom", former}});
        BoatEntry entry(database.base, "EXT1");
        entry.crew.SetCellString(0, "Matric", QString::number(licence));
        entry.crew.SetCellString(0, "Nom", QString(name).section(' ', 0, 0));
        entry.crew.SetCellString(0, "Prenom", QString(name).section(' ', 1));
        EXPECT_EQ(entry.ListDoubts().join('|').contains("devient celui de"), isDoubted) << former << " " << name;
    }
}

TEST(BoatEntry, APastedBoatThatGetsItsTypeKeepsItsLicences)
{
    for (const auto& [code, crew, type, stored] : {std::tuple("TMP190018", "NOEL Eva", "K1D", "TMP190018"),
             {"K1D190018", "NOEL Eva", "C1D", "C1D190018"},
             {"101858 / 102339", "ROY / BRUN", "C2H", "101858 / 102339"},
             {"TMP190018", "NOEL Eva", "C2M", "EXT000001"}, // with somebody who has none
             {"EXT7", "NOEL Eva", "K1D", "EXT7"}}) {
        Database database;
        database.AddCompetition();
        database.base.LoadReferenceTables();
        database.AddBoat(code, 1, "", {{"Bateau", crew}});
        for (int number = 0; const QString& name : QString(crew).split(" / "))
            database.Insert("Resultat_Equipe",
                {{"Code_evenement", 1}, {"Code_coureur", code}, {"Numero", ++number}, {"Nom", name}});
        BoatEntry entry(database.base, code);
        entry.SetType(type);
        EXPECT_EQ(entry.Store(), BoatEntry::Stored);
        EXPECT_EQ(
            Stored(database, "Select Code_coureur, Code_embarcation From Resultat"), QString(stored) + "|" + type);
    }
}
