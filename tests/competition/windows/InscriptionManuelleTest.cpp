#include "competition/windows/InscriptionManuelle.h"
#include "Fixture.h"
#include "User.h"
#include <gtest/gtest.h>

TEST(InscriptionManuelle, ClubsAreThoseOfTheListOrOfOtherCountries)
{
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.Insert("Comite_reg", {{"Code", "CR1"}, {"Libelle", "Bretagne"}});
    database.Insert("Comite_dep", {{"Code", "CD1"}, {"Libelle", "Ille"}, {"Code_comite_reg", "CR1"}});
    database.Insert("Club", {{"Code", "3501"}, {"Libelle", "Rennes CK"}, {"Code_comite_dep", "CD1"}});
    database.base.LoadReferenceTables();
    for (const auto& [typed, stored] : {std::pair("renn", "Rennes CK 3501"), {"Augsburg", "Augsburg "}}) {
        CDialogInscriptionManuelle form(database.base, {}, nullptr);
        form.show();
        TypeInto(form, "Embarcation", "K1H");
        TypeInto(form, "Nom", "MARTIN");
        TypeInto(form, "Prénom", "Paul");
        TypeInto(form, "Date de Naissance", ""); // passing it
        TypeInto(form, "Comité Régional", "bret");
        TypeInto(form, "Comité Départemental", "il");
        TypeInto(form, "Club", typed);
        PressKey(form, "F2");
        EXPECT_EQ(form.result(), QDialog::Accepted);
        database.base.SelectResultat(competition, form.GetCode());
        const CSqlRecord& boat = *database.base.GetTableRecord("Resultat");
        EXPECT_EQ(boat.GetString("Club") + " " + boat.GetString("Numero_club"), stored);
        EXPECT_EQ(boat.GetString("Comite_reg") + boat.GetString("Comite_dept"), "BretagneIlle");
        EXPECT_TRUE(boat.IsNull("An"));
    }
}
