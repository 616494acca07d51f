#include "competition/windows/GestionManche.h"
#include "competition/Stored.h"
#include "User.h"
#include <gtest/gtest.h>

TEST(GestionManche, HasNothingToSaveForAFreestyle)
{
    Database database;
    database.AddCompetition("FRE");
    CDialogGestionManche freestyle(database.base, nullptr);
    ExpectTidy(freestyle);
    EXPECT_TRUE(freestyle.findChild<QLabel*>()->text().contains("fenêtre de notation"));
    EXPECT_EQ(freestyle.findChildren<QPushButton*>().size(), 1);
    Press(freestyle, "Sortie");
    EXPECT_FALSE(freestyle.isVisible());
}

TEST(GestionManche, SaysThatBoatsWithoutCategoryGetNoStart)
{
    Database database;
    database.AddCompetition("SLA", 1);
    for (const auto& [bib, category] : {std::pair(1, "K1H"), {2, ""}, {3, ""}})
        database.AddBoat(QString::number(bib), bib, category);
    CDialogGestionManche dialog(database.base, nullptr);
    dialog.show();
    WillAnswer("Enregistrement Effectué !\nLes bateaux sans catégorie (2) n'auront d'heure de départ qu'une fois leur "
               "catégorie renseignée.",
        "OK");
    PressKey(dialog, "F2");
    EXPECT_EQ(Stored(database, "Select Code_critere From Epreuve_Manche_Categorie"), "K1H");
}
