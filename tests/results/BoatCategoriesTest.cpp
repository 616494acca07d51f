#include "Race.h"

namespace {

/// What the results say of boats that came in different ways: each with its category, the name of that, and its sex.
QString Loaded(std::initializer_list<std::array<const char*, 4>> boats) // code, name, type, sex
{
    Database race;
    race.AddCompetition("SLA", 1, 0);
    for (int bib = 0; const auto& [code, name, type, sex] : boats) {
        ++bib;
        race.AddBoat(
            "B" + QString::number(bib), bib, code, {{"Categorie", name}, {"Code_embarcation", type}, {"Sexe", sex}});
    }
    CSqlTableChrono results;
    results.LoadEveryBoat(race.base);
    QStringList texts;
    for (int row = 0; row < results.GetNbRows(); ++row)
        texts << results.GetCell(row, "Code_categorie") + "|" + results.GetCell(row, "Categorie") + "|" +
                     results.GetCell(row, "Sexe");
    return texts.join("; ");
}

}

TEST(BoatCategories, EachHasOneCodeAndOneName)
{
    EXPECT_EQ(Loaded({{"Loisir", ""}, {"LOISIR", "Loisir"}, {"loi sir", "LOISIR"}}),
        "Loisir|Loisir|; Loisir|Loisir|; Loisir|Loisir|");
    EXPECT_EQ(Loaded({{"VETERAN 1", ""}, {"Vétéran 1", "Vétéran 1"}, {"Cœurs", ""}, {"COEURS", "Coeurs"}}),
        "VETERAN 1|VETERAN 1|; VETERAN 1|VETERAN 1|; Cœurs|Cœurs|; Cœurs|Cœurs|");
    EXPECT_EQ(Loaded({{"Loisir", "loisir"}, {"Loisir", "loisir"}}), "Loisir|Loisir|; Loisir|Loisir|");
    EXPECT_EQ(Loaded({{"LD", ""}, {"ld", "Loisir Dames"}, {"LD", "Dames"}}),
        "LD|Loisir Dames|; LD|Loisir Dames|; LD|Loisir Dames|");
    EXPECT_EQ(Loaded({{"c2m", "Mixte"}, {"C2M", ""}}), "C2M|Canoë Biplace Mixte|; C2M|Canoë Biplace Mixte|");
    // What was always one stays as it is, whatever the lists say by now.
    EXPECT_EQ(Loaded({{"c2m", "Mixte"}, {"c2m", "Mixte"}, {"INV", ""}}), "c2m|Mixte|; c2m|Mixte|; INV||");
    EXPECT_EQ(Loaded({{"", "Loisir Dames"}, {"", "U18 Garçons"}}), "|Loisir Dames|; |U18 Garçons|");
}

TEST(BoatCategories, ABoatWithoutATypeHasThatOfItsCategory)
{
    Database race;
    race.AddCompetition("SLA", 1, 0);
    race.AddBoat("B1", 1, "K1DS");
    race.AddBoat("B2", 2, "K1H", {{"Code_embarcation", "C1H"}});
    race.AddBoat("B3", 3, "Loisir");
    CSqlTableChrono results;
    results.LoadEveryBoat(race.base);
    QStringList types;
    for (const char* column : {"Code_embarcation", "Embarcation"})
        for (int row = 0; row < results.GetNbRows(); ++row) types << results.GetCell(row, column);
    EXPECT_EQ(types.join("|"), "K1D|C1H||Kayak Monoplace Dame||");
    EXPECT_EQ(race.driver.SelectInt("Select Count(Code_embarcation) From Resultat"), 1);
}

TEST(BoatCategories, ABoatHasTheSexOfItsTypeWhereNothingElseTellsIt)
{
    EXPECT_EQ(Loaded({{"K1D"}, {"K1HS"}, {"C2M"}, {"Loisir"}, {"Loisir", "", "K2D"}, {"Loisir", "", "EKH"}}),
        "K1D||F; K1HS||M; C2M||; Loisir||; Loisir||F; Loisir||M");
    EXPECT_EQ(Loaded({{"K1H", "", "K1H", "F"}, {"Loisir", "", "STAND"}}), "K1H||F; Loisir||");
}
