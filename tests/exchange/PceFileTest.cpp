#include "exchange/PceFile.h"
#include "Fixture.h"
#include "Notices.h"
#include "Progress.h"
#include <QFile>

static QString Rows(Database& database, const QString& query)
{
    const auto table = database.driver.SelectTable(query);
    QStringList rows;
    for (int row = 0; table && row < table->GetNbRows(); ++row) {
        QStringList cells;
        for (int c = 0; c < table->GetNbColumns(); ++c) cells << table->GetCellData(row, c)->GetPlainText();
        rows << cells.join(" ");
    }
    return rows.join("|");
}

TEST(PceFile, ReadsEverySection)
{
    Database database;
    Progress progress;
    CPceFile file(database.base);
    EXPECT_TRUE(file.Import(SHIPPED "/../tests/exchange/sections.pce"));
    EXPECT_EQ(progress.failures.size(), 1) << progress.failures.join("\n").toStdString();
    EXPECT_TRUE(progress.failures.value(0).contains("Licencies incorrecte à la ligne 37"));

    const std::pair<const char*, const char*> expected[] = {
        {"Select Code_activite, Code_type, Libelle, Z From Type Order By 1",
            "FRE rodeo Rodeo 0|SLA SLREG Slalom régional 400"},
        {"Select Code_embarcation, CI, Mode_calcul From Calcul_Coefficient", "K1H 1.250000 1"},
        {"Select * From Freestyle_Parametre", "1 2 3 4 5 10 20 30 40 50 60"},
        {"Select * From Freestyle_Figures", "1 Loop 10"},
        {"Select * From Freestyle_Bonus", "7 Clean 5"},
        {"Select * From Freestyle_Figures_Bonus", "1 7"},
        {"Select Origine, Matric, Nom, Flag_national, Flag_international From Liste_Juge Order By 1",
            "DES 777 DURAND N N|MAR 777 DURAND N N|MER 777 DURAND N N|SLA 777 DURAND O N"},
        {"Select Numero, Origine, Club, Classement From Liste_Bateaux Order By 1",
            "1001 SLA CK VAL 12.000000|1002 DES CK VAL 5.000000|1003 MAR CK VAL 5.000000|1005 FRE CK VAL 5.000000"},
        {"Select Numero, Matric, Indice From Liste_Bateaux_Coureur Order By 1",
            "1001 123 1|1002 124 1|1003 126 1|1005 127 1"},
        {"Select Matric, Nom, Sexe, Naissance, Numero_club, Comite_dept, Etat, Etat_certificat_APS From Liste_Coureur",
            "123 MARTIN M 1999/06/15 7401 C.D. A  |124 BERNARD M 1998/01/02 7401 C.D. A  |"
            "126 ROUX F 2000/04/03 7401 C.D. A  |127 NOEL M 2001/06/05 7401 C.D. A  |"
            "555 ROY F 2001/02/01 7402 C.D. A A O"},
        {"Select Code, Libelle, Code_comite_dep From Club", "7401 CK VAL CD73|7402 CK LAC CD73"},
        {"Select Code, Libelle, Code_comite_reg From Comite_dep", "CD73 C.D. A CR08"},
        {"Select Code, Libelle From Comite_reg", "CR08 C.R. B"},
        {"Select Code From Division", "N1|N2"},
        {"Select Date_validite From Liste_Bateaux_Validite", "2024/03/15"},
        {"Select Libelle, Ordre From Fonction Where Code = 'STARTER'", "Starter 10"},

        {"Select Id, Code_activite, Numero, Nom, Date_fin, Code_niveau, Niveau, Type_competition From Evenement",
            "1 SLA 42 Slalom de la Vallée 2024/03/17 REG Régional Slalom régional|"
            "2 FRE 43 Freestyle 2024/03/18 NAT National Rodeo|"
            "3 SLA 44 Old course 2024/03/19  Régional Slalom régional|"
            "4 SLA 45 Alias course 2024/03/20  Régional Slalom régional"},
        {"Select Traceurs, Remarque, Type_penalite, Type_categorie_course From Evenement Where Id = 1",
            "T. Race Ligne 1\r\nLigne 2 1 1"},
        {"Select Id_evenement, Nombre_de_manche, Nombre_de_penalite, Calcul_Total From Epreuve",
            "1 2 18 M|2 2 20 |3 1 20 |4 1 20 "},
        {"Select Code_epreuve, Code_manche, type_liste_depart, Heure_depart, Duree_inter_depart From Epreuve_Manche",
            "1 1 1 34200000 60000|1 2 2 50400000 120000|2 1 1 54000000 180000|2 2 2 46800000 180000|"
            "3 1 1 34200000 60000|4 1 1 36000000 60000"},
        {"Select Id, Code_manche, Code_critere, Heure_depart From Epreuve_Manche_Categorie",
            "1 1 K1H 34200000|1 2 K1H 50400000|2 1 K1H 54000000|2 2 K1H 46800000|3 1 K1H 34200000|4 1 K1H 36000000"},
        {"Select Code_evenement, Numero, Matric, Identite, Code_fonction From Evenement_Intervenant",
            "1 1 777 DURAND Anne JUGEA|1 2  CK Val ORGA|2 1 777 DURAND Anne JUGEA"},
        {"Select Nb_juges_variete, Juge_variete_2, Juge_technique_1, Dossard_couleur_5, Libelle_Bonus_Spectacle, "
         "Nombre_Figures_Retenues From Epreuve_Freestyle",
            "2 Juge B Juge C Blanc Show 3"},
        {"Select Code_evenement, Indice, Nom From Epreuve_Juges", "2 0 Juge 1|2 1 Juge 2"},
        {"Select Code_manche, Code, Code_categorie, Nb_runs, Nb_qualifies, Type_resultat "
         "From Epreuve_Freestyle_Categorie Order By 1 Desc",
            "2 2 K1H 2 3 1|1 FIN K1H 1  0"},

        {"Select Code_evenement, Code_coureur, Dossard, Bateau, Point, Sexe, An, Age, Embarcation, Nation From "
         "Resultat",
            "1 1001  MARTIN Paul 12.500000 M 1999 Senior Kayak Monoplace Homme FRA|"
            "1 1002 7 BERNARD Luc / PETIT Jean 0.000000 M 1998 Senior Canoë Biplace Homme FRA|"
            "2 1005 3 NOEL Guy 0.000000 M 2001 Senior Kayak Monoplace Homme FRA|"
            "3 3001  MARTIN Paul 0.000000 M 1999 Senior Kayak Monoplace Homme FRA|"
            "3 3002 5 ROUX Lea 0.000000 F 2000 Senior Kayak Monoplace Homme FRA"},
        {"Select Code_coureur, Numero, Matric From Resultat_Equipe Order By 1, 2",
            "1001 1 123|1002 1 124|1002 2 125|1005 1 127|3001 1 123|3002 1 126"},
        {"Select Code_coureur, Code_manche, Tps_chrono, Penalite, Tps, Heure_depart, Rang, Total_freestyle "
         "From Resultat_Manche Order By 1, 2",
            "1002 1 98450 020000 100450 34200000 1 |1002 2 -800   50400000 1 |1005 2      55.000000|"
            "3002 1 98450 000000 98450  1 "},
        {"Select Code_manche, Code_run, Total_freestyle From Resultat_Manche_Run", "2 1 30.000000"},
        {"Select Code_juge, Total_run_juge, Entry_move, Fluidite, Bonus_spectacle From Resultat_manche_run_juges",
            "1 27 5 3 0|2 28 5 3 0"},
        {"Select Code_juge, Code_figure, Code_bonus, Gauche, Droit, Points From Resultat_manche_run_figure",
            "1 1 0 1 0 10|1 1 7 1 0 5|2 1 0 1 0 10"},
    };
    for (const auto& [query, rows] : expected) EXPECT_EQ(Rows(database, query), rows) << query;
}
