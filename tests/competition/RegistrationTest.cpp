#include "competition/Registration.h"
#include "Fixture.h"
#include <gtest/gtest.h>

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
    for (const auto& [stored, typed, count] : {std::tuple("LÉBDAA", "lebd", 1),
             {"LÉBDAA", "LÉB", 1},
             {"Noël", "NOE", 1},
             {"LABDAA", "lébd", 0},
             {"O''NEIL", "o'né", 1}}) { // as he writes it
        database.driver.Execute(QString("Update Liste_Coureur Set Nom = '%1' Where Matric = 123").arg(stored));
        search.name = typed;
        EXPECT_EQ(SearchBoats(database.base, search)->GetNbRows(), count) << stored << typed;
    }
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

TEST(Registration, CategoriesComeFromTypeAndAgeWhereBothAreKnown)
{
    Database database;
    database.AddCompetition();
    for (const auto& [boat, category, type, age] : {std::tuple("A", "K1H", "K1H", "C"),
             {"B", "INV", "K1H", "C"},
             {"C", "K1D", "", ""},
             {"D", "C1H", "C1H", ""},
             {"E", "K1HS", "K1H", "S"}})
        database.AddBoat(boat, 0, category, {{"Code_embarcation", type}, {"Code_age", age}});
    const auto categories = [&] {
        return database.driver.SelectString("Select Group_concat(Code_categorie, ' ') From Resultat");
    };
    database.driver.Execute("Update Evenement Set Type_categorie_course = 1");
    database.base.SelectEvenement(1);
    auto result = FollowCategoryMode(database.base, 0);
    EXPECT_EQ(categories(), "K1HC INV K1D C1H K1HS"); // whose category somebody chose keeps it
    EXPECT_EQ(result->Describe(),
        "Catégories changées : 1.\nBateaux sans embarcation ou sans âge, qui gardent la leur : 2.\nBateaux dont la "
        "catégorie a été tapée ou collée, et qui la gardent : 1.\nBateaux qui avaient déjà la bonne : 1.");
    result = DeriveCategories(database.base, ListBoats(database.base));
    EXPECT_EQ(categories(), "K1HC K1HC K1D C1H K1HS");
    EXPECT_EQ(result->unable, 2);
}

TEST(Registration, ALatecomerIsPutWhereThereAreBoats)
{
    for (const auto& [raced, age, byType, byTypeAndAge, needsAge] : {std::tuple("", "S", "K1H", "K1HS", false),
             {"K1H", "S", "K1H", "K1HS", false}, // one says little
             {"K1H K1H", "S", "K1H", "K1H", false},
             {"K1H K1H K1HV", "S", "K1H", "K1H", false}, // only the veterans have their own
             {"K1H K1H K1HV", "V", "K1HV", "K1HV", false},
             {"K1H K1H K1HS K1HV K1HC", "J", "K1HJ", "K1HJ", true},
             {"K1H K1H K1HS K1HV K1HC", "S", "K1HS", "K1HS", true},
             {"K1H K1HV", "S", "K1H", "K1HS", false},
             {"K1HV", "S", "K1H", "K1HS", true},
             {"K1H K1HS", "", "K1H", "K1H", false},
             {"K1D K1D C1HS C1HS Loisir", "S", "K1H", "K1HS", false}}) {
        Database database;
        database.AddCompetition();
        database.base.LoadReferenceTables();
        int number = 0;
        for (const QString& category : QString(raced).split(' ', Qt::SkipEmptyParts))
            database.AddBoat(QString("B%1").arg(++number), 0, category);
        CSqlRecord boat = *database.base.GetTableRecord("Resultat");
        for (const char* column : {"Code_embarcation", "Code_categorie"}) boat.SetString(column, "K1H");
        for (const auto& [mode, category] : {std::pair(0, byType), {1, byTypeAndAge}, {2, ""}}) {
            database.base.GetTableRecord("Evenement")->SetLong("Type_categorie_course", mode);
            EXPECT_EQ(UsualCategory(database.base, "K1H", age), category) << raced << age << mode;
            EXPECT_EQ(NeedsAge(database.base, boat), mode == 1 || needsAge) << raced << mode;
        }
        boat.SetString("Code_categorie", "INV");
        EXPECT_FALSE(NeedsAge(database.base, boat)) << raced;
        database.base.GetTableRecord("Evenement")->SetLong("Type_categorie_course", 1);
        boat.SetString("Code_categorie", "Loisir");
        EXPECT_FALSE(NeedsAge(database.base, boat)) << raced;
    }
}

TEST(Registration, ALicenceThatWasTypedWholeComesFirst)
{
    Database database;
    database.AddCompetition();
    for (const auto& [boat, licence] : {std::pair("C1H012345", 12345), {"K1H001234", 1234}, {"A", 12}}) {
        database.Insert("Liste_Coureur", {{"Matric", licence}, {"Origine", "SLA"}, {"Nom", "M"}});
        database.Insert("Liste_Bateaux", {{"Numero", boat}, {"Origine", "SLA"}});
        database.Insert("Liste_Bateaux_Coureur", {{"Numero", boat}, {"Origine", "SLA"}, {"Matric", licence}});
    }
    BoatSearch search;
    search.licence = "1234";
    const auto first = SearchBoats(database.base, search, 1), next = SearchBoats(database.base, search, 1, "C1H012345");
    ASSERT_EQ(first->GetNbRows(), 2);
    EXPECT_EQ(first->GetCell(0, "Numero") + " " + first->GetCell(1, "Numero"), "K1H001234 C1H012345");
    EXPECT_EQ(next->GetNbRows(), 0);
}
