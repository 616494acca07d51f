// A form that is opened and confirmed unchanged changes nothing that is stored. Every form that stores has a line here.
#include "app/PcConfig.h"
#include "app/ReseauParam.h"
#include "competition/windows/AffectationDossard.h"
#include "competition/windows/BrowseGrid.h"
#include "competition/windows/CategoriePhaseFinale.h"
#include "competition/windows/GestionManche.h"
#include "competition/windows/GrillePoints.h"
#include "competition/windows/InscriptionManuelle.h"
#include "competition/windows/ParamChallenge.h"
#include "competition/windows/ParamCourse.h"
#include "core/Profile.h"
#include "exchange/PceFile.h"
#include "Fixture.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

namespace {

enum Competition { Slalom = 1, SeaRace, Freestyle, Challenge, OutOfOrder };

struct Case {
    const char* name;
    Competition current;
    std::function<std::unique_ptr<QDialog>(CBase&)> open;
    const char* button = "Valider";
    int boxes = 0;             // which it shows on its way: all are agreed to
    const char* computes = {}; // the table that it is there to fill: that one changes the first time only
};

template <class Dialog> auto Open(auto... arguments) // those after the database
{
    return [=](CBase& base) { return std::make_unique<Dialog>(base, arguments...); };
}

const Case forms[] = {
    {"Slalom", Slalom, Open<CParamCourse>(nullptr)},
    {"SeaRace", SeaRace, Open<CParamCourse>(nullptr)},
    {"Freestyle", Freestyle, Open<CParamCourse>(nullptr)},
    {"Challenge", Challenge, Open<CParamChallenge>(nullptr), "Valider", 1},
    {"CrewTooLarge", Slalom, Open<CDialogInscriptionManuelle>("1001", nullptr)},
    {"UnknownType", Slalom, Open<CDialogInscriptionManuelle>("1002", nullptr)},
    {"NoLicence", Slalom, Open<CDialogInscriptionManuelle>("1003", nullptr)},
    {"CrewTooSmall", Slalom, Open<CDialogInscriptionManuelle>("1004", nullptr)},
    {"Bibs", Slalom, Open<CAffectationDossard>(nullptr), "Enregistre", 1},
    {"Starts", SeaRace, Open<CDialogGestionManche>(nullptr), "Enregistre", 1},
    {"StartsOutOfOrder", OutOfOrder, Open<CDialogGestionManche>(nullptr), "Enregistre", 1, "Resultat_Manche"},
    {"BoatStarts", Slalom, Open<CDialogGestionManche>(nullptr), "Enregistre", 1, "Resultat_Manche"},
    {"Qualified", Slalom, Open<CDialogCategoriePhaseFinale>(nullptr)},
    {"PointsGrids", Slalom, Open<CGrillePoints>(nullptr), "Enregistrer", 1},
    {"Ages", Slalom, Open<CBrowseGrid>(nullptr, "AGE", "Age"), "Enregistrer"},
    {"Categories", Slalom, Open<CBrowseGrid>(nullptr, "CATEGORIE", "C"), "Enregistrer"},
    {"BoatTypes", Slalom, Open<CBrowseGrid>(nullptr, "EMBARCATION", "E"), "Enregistrer"},
    {"Coefficients", Slalom, Open<CBrowseGrid>(nullptr, "ADMCOEF", "C"), "Enregistrer"},
    {"PointsRules", Slalom, Open<CBrowseGrid>(nullptr, "ADMPTS", "P"), "Enregistrer"},
    {"Network", Slalom, [](CBase&) { return std::make_unique<CReseauParam>(nullptr); }},
    {"Computer", Slalom, [](CBase&) { return std::make_unique<CPcConfig>(nullptr); }},
};

// What no exchange file carries, but a backup or an older database does.
constexpr const char* olderRows = R"(
    Update Evenement Set Remarque = 'a' || char(13, 10) || 'b', Type_penalite = null;
    Update Evenement Set Nom = Remarque;
    Update Evenement Set Niveau = 'Inter', Type_competition = 'Coupe d''Europe' Where Id = 1;
    Update Evenement Set Date_debut = null, Date_fin = null Where Id = 2;
    Update Epreuve Set Nombre_de_bateau = null, Calcul_Total = null, Format_precision = '[P10]%-1m%2s.%2f', Sexe = null;
    Update Evenement_Intervenant Set Numero = 10 * Numero + 100;
    Update Resultat Set Dossard = 0, Info = 'longer than six' Where Code_coureur = '1004';
    Insert Into Epreuve_Manche (Code_epreuve, Code_manche) Values (3, 32);
    Insert Into Epreuve_Manche_Categorie_Qualifie Values (1, -1, 'K1HS', 1, 1, 1), (1, -1, 'DBX', 0, 1, 2), (1, -1, 'K1', 5, 2, 3);
    Insert Into Evenement (Code_activite, Nom) Values ('CHA-CMB', 'Coupe');
    Insert Into Epreuve (Id_evenement, Reserve1) Values (4, 'GONE');
    Insert Into Evenement (Code_activite, Nom) Values ('SLA', 'Two at ten, and the last one first');
    Insert Into Epreuve (Id_evenement, Nombre_de_manche) Values (5, 1);
    Insert Into Epreuve_Manche Values (5, 1, 0, null, null, 'X');
    Insert Into Epreuve_Manche_Categorie Values (5, 1, 'A', 36000000, 30000), (5, 1, 'B', 36000000, 30000), (5, 1, 'C', 28800000, 30000);
    Insert Into Resultat (Code_evenement, Code_coureur, Dossard, Code_categorie) Values (5, 'a', 1, 'A'), (5, 'b', 2, 'B'), (5, 'c', 3, 'C');
    Insert Into Grille_Point_Place (Code_activite, Code_entite, Code_saison, Code) Values ('CHA-CMB', 'X', '2001', 'GONE_LONG');
    Insert Into Place_Valeur Values ('CHA-CMB', 'X', '2001', 'GONE_LONG', 1, null);
    Insert Into Age (Code, Libelle, Age_min, Age_max) Values ('v9', 'Doyen', 100, 120);
    Insert Into Calcul_Coefficient Values ('SLA', 'DB', 1.23456, 1))";

const QStringList settings = {"Socket/Serveur=0",
    "Socket/Client=1",
    "Socket/NomClt=ordinateur-de-l-arrivee",
    "Socket/NomSrv=chrono",
    "Socket/Port=17072",
    "Socket/PosteJugement=",
    "Socket/Freestyle=0",
    "PC/EDITOR=vi",
    "PC/NAVIGATOR=",
    "PC/FOLDER=D:\\Courses"};

// Every row as the engine has it, and every setting.
QSet<QString> Everything(Database& database)
{
    QSet<QString> all;
    const auto names = database.driver.SelectTable(
        "Select name From sqlite_master Where type = 'table' And name <> 'sqlite_sequence'");
    for (int i = 0; i < names->GetNbRows(); ++i) {
        const CSqlTable* table = database.base.GetTable(names->GetCell(i, 0));
        QStringList columns{"'" + table->GetName() + ":'"};
        for (int c = 0; c < table->GetNbColumns(); ++c) columns << "quote(`" + table->GetColumnName(c) + "`)";
        const auto rows =
            database.driver.SelectTable("Select " + columns.join(" || ' ' || ") + " From " + table->GetName());
        for (int row = 0; row < rows->GetNbRows(); ++row) all << rows->GetCell(row, 0);
    }
    for (const QString& setting : settings) {
        const QStringList parts = setting.split(QRegularExpression("[/=]"));
        all << setting + ": " + profile().Text(parts[0], parts[1]);
    }
    return all;
}

void Confirm(Database& database, const Case& form, bool stores = true)
{
    database.base.SelectEvenement(form.current);
    database.base.InitCurrentEvent();
    const auto dialog = form.open(database.base);
    dialog->show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
    for (int i = 0; i < 40; ++i) PressKey(*dialog, "Tab"); // passing a field changes nothing either
    if (!stores) return dialog->reject();                  // without a question
    for (int i = 0; i < form.boxes; ++i)
        WillUse([](QDialog& dialog) {
            auto& box = dynamic_cast<QMessageBox&>(dialog);
            EXPECT_TRUE(box.text().contains("Enregistrement")) << qPrintable(box.text());
            Press(box, box.buttons().size() > 1 ? "Oui" : "OK");
        });
    Press(*dialog, form.button);
    if (dialog->isVisible()) dialog->reject(); // one that stays open does not ask again
}

class UnchangedForm : public testing::TestWithParam<Case> {};
void PrintTo(const Case& form, std::ostream* out) { *out << form.name; }

}

TEST_P(UnchangedForm, ChangesNothing)
{
    Database database;
    ASSERT_TRUE(CPceFile(database.base).Import(TestFile("app/awkward.pce"), true));
    ASSERT_TRUE(database.driver.Execute(olderRows));
    for (const QString& setting : settings) {
        const QStringList parts = setting.split(QRegularExpression("[/=]"));
        profile().Write(parts[0], {{qPrintable(parts[1]), parts[2]}});
    }
    Confirm(database, GetParam(), false);
    for (const char* mayChange : {GetParam().computes, (const char*)nullptr}) {
        const QSet<QString> before = Everything(database);
        Confirm(database, GetParam());
        const QSet<QString> after = Everything(database);
        for (const QString& row : (before | after) - (before & after))
            EXPECT_TRUE(mayChange && row.startsWith(mayChange + QString(":")))
                << (before.contains(row) ? "lost: " : "new: ") << qPrintable(row);
    }
}

INSTANTIATE_TEST_SUITE_P(All, UnchangedForm, testing::ValuesIn(forms), testing::PrintToStringParamName());
