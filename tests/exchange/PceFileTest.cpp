#include "exchange/PceFile.h"
#include "core/Folders.h"
#include "exchange/DataExport.h"
#include "exchange/ZipArchive.h"
#include "Fixture.h"
#include "Notices.h"
#include "Progress.h"
#include <QDir>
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

static void ReadEverySection(CSqlDriver::Code engine)
{
    Database database(engine);
    Progress progress;
    CPceFile file(database.base);
    file.mayChangeDatabase = [](const QString&, const QString&) { return true; };
    EXPECT_TRUE(file.Import(TestFile("exchange/sections.pce")));
    EXPECT_EQ(progress.failures.size(), 1) << progress.failures.join("\n").toStdString();
    EXPECT_TRUE(progress.failures.value(0).contains("Licenciés incorrects à la ligne 38"));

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
            "1 SLA 42 Slalom\r\nde la Vallée 2024/03/17 REG Régional Slalom régional|"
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

TEST(PceFile, ReadsEverySection) { ReadEverySection(CSqlDriver::Sqlite); }
TEST(MySqlPceFile, ReadsEverySection) { ReadEverySection(CSqlDriver::MySql); }

TEST(PceFile, ReadsTheShippedFiles)
{
    Database database;
    const Progress progress;
    ASSERT_TRUE(database.driver.Execute("Delete From Fonction"));
    for (const char* name : {"Import151207.pce", "Import170209.pce", "fonction.pce"})
        EXPECT_TRUE(CPceFile(database.base).Import(FindFile(name))) << name;
    EXPECT_EQ(progress.failures, QStringList());
    EXPECT_EQ(Rows(database, "Select Libelle From Fonction Where Code = 'DT'"), "Délégué Technique");
}

// ---- What is written is read back

static QByteArray Exported(Database& database, bool withPoints = false)
{
    const Progress progress;
    const QString path = database.folder.filePath("Été.pce");
    EXPECT_TRUE(CPceFile(database.base).Export(path, withPoints));
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

static void ExpectSameAfterImport(Database& database, CSqlDriver::Code engine = CSqlDriver::Sqlite)
{
    const QByteArray first = Exported(database);
    Database copy(engine);
    Progress progress;
    EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
    EXPECT_EQ(progress.failures, QStringList());
    EXPECT_EQ(Exported(copy).toStdString(), first.toStdString());
    EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Resultat"),
        database.driver.SelectInt("Select Count(*) From Resultat"));
}

// Boats with every status, an empty run, and one without anything.
static void AddBoats(Database& database)
{
    int bib = 0;
    for (int time : {98450, 3723450, 0, -200, -300, -400, -500, -502, -600, -700, -800, -900, -1000, -5000}) {
        const QString code = QString("K1H%1").arg(++bib, 6, 10, QChar('0'));
        database.AddBoat(code,
            bib,
            "K1HS",
            {{"Code_embarcation", "K1H"}, {"Code_age", "S"}, {"Club", "Eau; vive"}, {"Point", 12.5}});
        database.AddRun(code, 1, {{"Tps_chrono", time}, {"Penalite", "0205"}});
        database.AddRun(code, 2, {{"Tps_chrono", 100120}, {"Penalite", "00 0"}});
        for (int member = 1; member <= bib % 3; ++member)
            database.Insert("Resultat_Equipe",
                {{"Code_evenement", database.base.GetIdEvenement()},
                    {"Code_coureur", code},
                    {"Numero", member},
                    {"Matric", bib * 10 + member},
                    {"Nom", "LÉVÊQUE"},
                    {"Prenom", "Zoé"},
                    {"Sexe", "F"},
                    {"Naissance", "1999/06/15"}});
    }
    database.driver.Execute("Update Resultat Set Dossard = null Where Dossard = 3");
}

TEST(PceFile, ExportsWhatItImports)
{
    const struct {
        const char *activity, *race;
    } races[] = {{"SLA", "Calcul_Total = 'M'"},
        {"SLA", "Calcul_Total = 'M', Nombre_de_bateau = 3"},
        {"SLA", "Calcul_Total = 'S'"},
        {"DES", "Calcul_Total = 'M'"},
        {"DES", "Format_precision = '[P100]%s.%1f'"},
        {"DES", "Format_precision = '[P10]%s.%2f', Nombre_de_bateau = 3"},
        {"DES", "Presentation_heure_reel = 1"},
        {"MAR", "Format_precision = '[P1000]%s'"},
        {"MER", "Format_precision = '[P10]%s.%2f'"}};
    for (const auto& [activity, race] : races) {
        SCOPED_TRACE(QString("%1 %2").arg(activity, race).toStdString());
        Database database;
        const int competition = database.AddCompetition(activity, 3, 4);
        database.driver.Execute(QString("Update Epreuve Set ") + race);
        database.driver.Execute("Update Evenement Set Nom = '#1 Été; [x]', Date_debut = '2024/03/16', Remarque = 'a' "
                                "|| char(10) || 'b', Code_niveau = 'REG', Type_course = 'Finale'");
        database.driver.Execute("Update Epreuve_Manche Set Heure_depart = 34200000, Duree_inter_depart = 60000, "
                                "type_liste_depart = 1 Where Code_manche < 3");
        database.Insert("Epreuve_Manche_Categorie",
            {{"Id", 1},
                {"Code_manche", 2},
                {"Code_critere", "K1HS"},
                {"Heure_depart", 36000000},
                {"Duree_inter_depart", 90000}});
        database.Insert("Epreuve_Manche_Categorie_Qualifie",
            {{"Code_epreuve", 1}, {"Code_manche", 2}, {"Code_categorie", "K1HS"}, {"Nombre_qualifie", 5}});
        database.Insert("Evenement_Intervenant",
            {{"Code_evenement", competition}, {"Numero", 1}, {"Identite", "O'Brien'); Drop Table Resultat;--"}});
        database.Insert("Evenement_Intervenant",
            {{"Code_evenement", competition},
                {"Numero", 2},
                {"Identite", "DURAND Anne"},
                {"Code_fonction", "JUGEA"},
                {"Fonction", "Juge"}});
        AddBoats(database);
        database.base.SelectEvenement(competition);
        ExpectSameAfterImport(database);
    }
}

TEST(PceFile, KeepsTheOrderOfASeaMarathon)
{
    constexpr int hour = 3600000;
    for (const auto& [precision, times] : {std::pair("[P10]%s.%2f", "3600100|3600500|3600900"),
             {"[P100]%s.%1f", "3600100|3600500|3600900"},
             {"[P1000]%s", "3600000|3600000|3600000"}}) {
        Database database;
        database.AddCompetition("MER", 1);
        database.driver.Execute(QString("Update Epreuve Set Format_precision = '%1'").arg(precision));
        for (int bib : {1, 5, 9}) {
            database.AddBoat(QString::number(bib), bib);
            database.AddRun(QString::number(bib), 1, {{"Tps_chrono", hour + bib * 100}});
        }
        database.base.InitCurrentEvent();
        Exported(database);
        Database copy;
        const Progress progress;
        EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
        EXPECT_EQ(Rows(copy, "Select Tps_chrono From Resultat_Manche Order By 1"), times);
    }
}

TEST(PceFile, ExportsEveryName)
{
    Database database;
    const int competition = database.AddCompetition("DES", 1);
    database.AddBoat("A", 1, "K1HS");
    database.AddBoat("B", 2, "K1HS");
    database.driver.Execute("Update Resultat Set Bateau = 'ROUX Léa / NOEL Guy'");
    for (int member = 1; member <= 12; ++member)
        database.Insert("Resultat_Equipe",
            {{"Code_evenement", competition}, {"Code_coureur", "B"}, {"Numero", member}, {"Nom", member}});
    Exported(database);
    Database copy;
    const Progress progress;
    EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
    EXPECT_EQ(Rows(copy, "Select Bateau From Resultat Order By Dossard"),
        "ROUX Léa / NOEL Guy|1 / 2 / 3 / 4 / 5 / 6 / 7 / 8 / 9 / 10 / 11 / 12");
    database.base.LoadResultatEquipe(competition, "B");
    EXPECT_EQ(database.base.GetTable("Resultat_Equipe")->GetCell(1, "Nom"), "2");
}

static void KeepTheSecondsOfAStart(CSqlDriver::Code engine)
{
    constexpr int ten = 36000000, second = 1000;
    Database database;
    database.AddCompetition("DES", 3);
    database.driver.Execute(QString("Update Epreuve_Manche Set Heure_depart = %1, Duree_inter_depart = 30000 "
                                    "Where Code_manche = 3")
            .arg(ten + 45 * second));
    for (const auto& [category, start] : {std::pair("C1HS", ten + 90 * second), {"K1HS", ten + 30 * second}})
        database.Insert("Epreuve_Manche_Categorie",
            {{"Id", 1},
                {"Code_manche", 1},
                {"Code_critere", category},
                {"Heure_depart", start},
                {"Duree_inter_depart", 30 * second}});
    for (int bib = 1; bib <= 4; ++bib) database.AddBoat(QString::number(bib), bib, bib < 3 ? "K1HS" : "C1HS");
    const QByteArray file = Exported(database);
    EXPECT_TRUE(file.contains("\r\n10h00\r\n00:30\r\nC1HS;10h01;")) << "a run begins with its first category";

    Database copy(engine);
    const Progress progress;
    EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
    EXPECT_EQ(Exported(copy).toStdString(), file.toStdString());
}

TEST(PceFile, KeepsTheSecondsOfAStart) { KeepTheSecondsOfAStart(CSqlDriver::Sqlite); }
TEST(MySqlPceFile, KeepsTheSecondsOfAStart) { KeepTheSecondsOfAStart(CSqlDriver::MySql); }

static void ExportTheHeats(CSqlDriver::Code engine)
{
    Database database;
    const int competition = database.AddCompetition("FRE", 0);
    if (engine == CSqlDriver::Sqlite) ExpectSameAfterImport(database); // before anything is set
    database.driver.Execute("Update Epreuve Set Nombre_de_manche = 3, Dossard_couleur_freestyle = '1'");
    database.Insert("Epreuve_Freestyle",
        {{"Id_evenement", competition},
            {"Nb_juges_variete", 2},
            {"Juge_variete_2", "Léa"},
            {"Dossard_couleur_5", "Blanc"},
            {"Bonus_Spectacle", 5}});
    database.Insert("Epreuve_Juges", {{"Code_evenement", competition}, {"Indice", 0}, {"Nom", "Léa"}});
    for (int level : {1, 8, 32}) {
        database.Insert("Epreuve_Manche", {{"Code_epreuve", 1}, {"Code_manche", level}, {"type_liste_depart", 2}});
        database.Insert("Epreuve_Freestyle_Categorie",
            {{"Id_evenement", competition},
                {"Code_manche", level},
                {"Code_categorie", "K1H"},
                {"Nb_runs", level == 1 ? 0 : 2},
                {"Nb_qualifies", level == 1 ? 0 : 3},
                {"Type_resultat", 1}});
    }
    database.Insert("Resultat_Notation",
        {{"Code_evenement", competition},
            {"Code_coureur", "B1"},
            {"Code_course", 32},
            {"Code_manche", 1},
            {"Code_juge", 1},
            {"Note", 45.25},
            {"Clt", 1},
            {"Cltc", 1}});
    for (int bib : {1, 2, 3}) {
        const QString code = "B" + QString::number(bib);
        database.AddBoat(code, bib, "K1H", {{"Cltc", bib}});
        database.AddRun(code,
            32,
            {{"Info", "P1"},
                {"Total_freestyle", 55.5},
                {"Dsq", bib == 1 ? "X" : ""},
                {"Rang", 4 - bib},
                {"Clt_chrono", bib},
                {"Tps_chrono", bib == 3 ? -600 : 0}});
        for (int run = 1; run <= 2 && bib < 3; ++run) {
            database.Insert("Resultat_Manche_Run",
                {{"Code_evenement", competition},
                    {"Code_coureur", code},
                    {"Code_manche", 32},
                    {"Code_run", run},
                    {"Total_freestyle", 20.5}});
            database.Insert("Resultat_manche_run_juges",
                {{"Code_evenement", competition},
                    {"Code_coureur", code},
                    {"Code_manche", 32},
                    {"Code_run", run},
                    {"Code_juge", 1},
                    {"Entry_move", 5}});
            for (int bonus : {0, 7})
                database.Insert("Resultat_manche_run_figure",
                    {{"Code_evenement", competition},
                        {"Code_coureur", code},
                        {"Code_manche", 32},
                        {"Code_run", run},
                        {"Code_juge", 1},
                        {"Code_figure", 1},
                        {"Code_bonus", bonus},
                        {"Points", 10}});
        }
    }
    database.base.SelectEvenement(competition);
    ExpectSameAfterImport(database, engine);
    EXPECT_TRUE(Exported(database).contains("B3;32;1;1;;P1;Abs;55.50;;;;;;\r\n"));
    EXPECT_TRUE(Exported(database).contains("B2;32;2;1;;P1;;55.50;20.50;;5;;;1;0;;;10;1;7;;;10;\r\n"));
}

TEST(PceFile, ExportsTheHeatsOfFreestyle) { ExportTheHeats(CSqlDriver::Sqlite); }
TEST(MySqlPceFile, ExportsTheHeatsOfFreestyle) { ExportTheHeats(CSqlDriver::MySql); }

TEST(PceFile, KeepsTheOldFileWhenTheResultsCannotBeRead)
{
    for (const char* activity : {"SLA", "FRE"}) {
        Database database;
        database.AddCompetition(activity);
        database.AddBoat("X", 1);
        const QByteArray whole = Exported(database);
        EXPECT_TRUE(whole.contains("\nX;"));
        ASSERT_TRUE(database.driver.Execute("Alter Table Resultat Rename To Elsewhere"));
        const Progress progress;
        const QString path = database.folder.filePath("Été.pce");
        EXPECT_FALSE(CPceFile(database.base).Export(path));
        EXPECT_EQ(progress.failures.size(), 1);
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly) && file.readAll() == whole);
        EXPECT_FALSE(TakeNotices().isEmpty());
    }
}

TEST(PceFile, KeepsTheOldFileWhenTheDatabaseWasAwayForAMoment)
{
    for (const char* activity : {"SLA", "FRE"}) {
        Database database;
        database.AddCompetition(activity, 2, 6);
        database.AddBoat("X", 1);
        const Absence absence(database);
        QByteArray whole;
        absence.AtEachRead([&] { whole = Exported(database); },
            [&] {
                const Progress progress;
                QFile file(database.folder.filePath("Été.pce"));
                EXPECT_FALSE(CPceFile(database.base).Export(file.fileName()));
                EXPECT_EQ(progress.failures.join('|'),
                    "La base de données n'a pas répondu. Rien n'a été exporté : recommencez.");
                EXPECT_TRUE(file.open(QIODevice::ReadOnly) && file.readAll() == whole);
            });
    }
}

// ---- Files that are not what they should be

static bool Import(Database& database, const QByteArray& bytes)
{
    const QString path = database.folder.filePath("a.pce");
    CPceFile file(database.base);
    file.mayChangeDatabase = [](const QString&, const QString&) { return true; };
    return SaveFile(path, bytes) && file.Import(path);
}

TEST(PceFile, SaysWhatItCannotRead)
{
    const QByteArray header = "[en-tete]\nDES\n1\nNom\n\n\n\n\n\n\nREG\nX\nX\nA\nB\nC\nD\n";
    const struct {
        const char* what;
        QByteArray bytes;
        bool isRead;
        const char* failure; // the first
    } cases[] = {
        {"nothing", "# only\n\n", true, ""},
        {"an empty file", "", false, "Ce fichier est vide"},
        {"no section", "SLA\n[en-tete]\n", false, "Erreur Début Section"},
        {"rubbish", QByteArray(5000, '\0') + "\xFF\xFE\n[\x01", false, "Erreur Début Section"},
        {"an unknown section", "[demain]\n1;2;3\n\n4\n[]\n5\n", true, ""},
        {"a short header", "[en-tete]\nSLA\n1\n[logiciel]\nEMB\n", false, "Section [en-tete] non complète"},
        {"no competition", "[inscrits]\nX;K1H;S;K1HS;;;;;;;0;1\n", false, "Aucune Course Sélectionnée"},
        {"no such table", "[csv]\nsqlite_master\n1;2\n", false, "*** Attention Table sqlite_master ignorée ***"},
        {"a statement that fails", "[sql]\nDelete From Nowhere\n", false, ""},
        {"lists without a valid line",
            "[licencies]\n1;A\n[bateaux_sla]\n1;2;3\n[epreuve]\n;;;;;;;;;;;;;;\n",
            true,
            "Licenciés incorrects à la ligne 2"},
        {"a date that is none", "[Date_valeur]\nhier\n", true, "Date de valeur incorrecte à la ligne 2"},
        {"a long line", header + "[inscrits]\nX;K1H;" + QByteArray(10000000, ';'), true, "Inscription incorrecte"},
        {"numbers beyond reason",
            header + "[logiciel]\nEMB\n0\nSEC\n2000000000\n2000000000\nR\nIN\n9999999999999h99\n1\n"
                     "[resultats]\nX;K1H;S;K1HS;;;;;;;0;99999999999;2000000000;1;N;P;M;\n",
            true,
            ""},
        {"registrations, whoever wrote them, that end with their last boat",
            "[version]\nONDALIS 11.zk\n" + header + "[inscrits]\nX;K1H;S;K1HS;;;;;;;0;1;1;N;P;M;",
            true,
            ""},
        {"statements in names",
            header + "[inscrits]\nX'); Delete From Club;K1H','S;S;K1HS;;;;;;;0;1;1;'); Delete From Club;P;M\n",
            true,
            ""},
        {"a score that is cut within a figure",
            "[en-tete]\nFRE" + QByteArray(19, '\n') + "[resultats_run]\nX;32;1;1;;;;55;30;27;5;3;0;1;0",
            true,
            "Resultat Run incorrecte à la ligne 22"},
    };
    for (const auto& [what, bytes, isRead, failure] : cases) {
        SCOPED_TRACE(what);
        Database database;
        database.driver.Execute("Insert Into Liste_Coureur (Matric, Origine, Nom) Values (1, 'ONDALI', 'A')");
        database.driver.Execute("Insert Into Club (Code, Libelle) Values ('1', 'A')");
        const Progress progress;
        EXPECT_EQ(Import(database, bytes), isRead);
        EXPECT_EQ(progress.failures.value(0).left(QString(failure).size()), failure);
        EXPECT_EQ(progress.lines.contains("Traitement Importation Achevée ..."), isRead);
        EXPECT_EQ(Rows(database, "Select Nom From Liste_Coureur"), "A");
        EXPECT_EQ(Rows(database, "Select Libelle From Club"), "A");
        EXPECT_GT(database.driver.SelectInt("Select Count(*) From Type"), 50);
        TakeNotices();
    }
    Database database;
    EXPECT_FALSE(CPceFile(database.base).Import("/nowhere.pce"));
    EXPECT_EQ(TakeNotices(), QStringList{"Le fichier d'Importation ne peut pas être ouvert ! "});
}

TEST(PceFile, SurvivesAFileThatIsCutAnywhere)
{
    QFile file(TestFile("exchange/sections.pce"));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray bytes = file.readAll();
    Database database;
    const int competition = database.AddCompetition("SLA");
    database.AddBoat("X", 1);
    for (qsizetype size = 0; size < bytes.size(); size += 97) {
        const Progress progress;
        Import(database, bytes.left(size));
        TakeNotices();
    }
    EXPECT_EQ(Rows(database, "Select Nom From Evenement Where Id = " + QString::number(competition)), "Coupe");
    EXPECT_EQ(
        Rows(database, "Select Code_coureur From Resultat Where Code_evenement = " + QString::number(competition)),
        "X");
}

TEST(PceFile, StoresAWholeCompetitionOrNothing)
{
    Database source;
    source.AddCompetition("SLA");
    source.AddBoat("X", 7);
    source.AddRun("X", 1, {{"Tps_chrono", 60000}});
    source.Insert("Evenement_Intervenant", {{"Code_evenement", 1}, {"Numero", 1}, {"Identite", "A"}});
    const QByteArray file = Exported(source);
    const QStringList tables{
        "Evenement", "Epreuve", "Epreuve_Manche", "Resultat", "Resultat_Manche", "Evenement_Intervenant"};
    for (const QString& refusing : tables) {
        SCOPED_TRACE(refusing.toStdString());
        Database database;
        const int before = database.AddCompetition("DES");
        ASSERT_TRUE(database.driver.Execute(
            "Create Trigger Full Before Insert On " + refusing + " Begin Select raise(abort, 'disk full'); End"));
        const Progress progress;
        int shown = 0;
        CPceFile reader(database.base);
        reader.onCompetition = [&](const CSqlRecord&) { ++shown; };
        ASSERT_TRUE(SaveFile(database.folder.filePath("a.pce"), file + "[licencies]\n1;A;P;D;2001;C;7;D;CD1;R;CR1\n"));
        EXPECT_FALSE(reader.Import(database.folder.filePath("a.pce")));
        EXPECT_EQ(TakeNotices().size(), 1);
        for (const QString& table : tables)
            EXPECT_LE(database.driver.SelectInt("Select Count(*) From " + table), table.startsWith("Ep") ? 2 : 1);
        EXPECT_EQ(database.driver.SelectInt("Select Max(Id) From Evenement"), before);
        EXPECT_EQ(database.base.GetIdEvenement(), before);
        EXPECT_EQ(shown, 0);
        database.driver.Execute("Drop Trigger Full");
        EXPECT_TRUE(reader.Import(database.folder.filePath("a.pce")));
        EXPECT_EQ(shown, 1);
        EXPECT_GT(database.base.GetIdEvenement(), before);
    }
}

TEST(PceFile, StoresNothingOfACompetitionThatIsCutShort)
{
    Database source;
    source.AddCompetition("SLA");
    for (int bib = 1; bib <= 5; ++bib) source.AddBoat("X" + QString::number(bib), bib);
    source.Insert("Evenement_Intervenant", {{"Code_evenement", 1}, {"Numero", 1}, {"Identite", "A"}});
    const QByteArray file = Exported(source);
    const qsizetype boat = file.indexOf("X3;"), copied = file.size() - 2; // without its last line end
    for (const qsizetype size : {boat, boat + 9, file.indexOf("[officiels]"), copied - 2, copied, file.size()}) {
        SCOPED_TRACE(file.left(size).right(20).toStdString());
        const bool isWhole = size >= copied;
        Database database;
        const Progress progress;
        EXPECT_EQ(Import(database, file.left(size)), isWhole);
        EXPECT_EQ(database.driver.SelectInt("Select Count(*) From Resultat"), isWhole ? 5 : 0);
        EXPECT_EQ(database.driver.SelectInt("Select Count(*) From Evenement"), isWhole);
        EXPECT_EQ(progress.failures.filter("Ce fichier a été coupé").size(), !isWhole);
    }
}

TEST(PceFile, KeepsTheSettingsOfAStartList)
{
    for (const auto& [activity, total, word] :
        {std::tuple("SLA", "S", "la somme"), {"SLA", "M", "le meilleur"}, {"DES", "M", "le meilleur"}}) {
        Database database;
        database.AddCompetition(activity, 2);
        database.driver.Execute(QString("Update Epreuve Set Calcul_Total = '%1'").arg(total));
        database.driver.Execute("Update Epreuve_Manche Set Heure_depart = 0, Combler_dossard = 'N'");
        for (const auto& [category, start] : {std::pair("C1HS", 0), {"K1DS", 36015000}, {"K1HS", 36045000}})
            database.Insert("Epreuve_Manche_Categorie",
                {{"Id", 1},
                    {"Code_manche", 1},
                    {"Code_critere", category},
                    {"Heure_depart", start},
                    {"Duree_inter_depart", 30000}});
        for (int bib = 1; bib <= 4; ++bib)
            database.AddBoat(QString::number(bib), 2 * bib, bib < 3 ? "K1HS" : "C1HS"); // nobody is K1DS
        Exported(database);
        Database copy;
        const Progress progress;
        EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
        for (const char* query : {"Select Calcul_Total From Epreuve",
                 "Select Code_critere, Heure_depart From Epreuve_Manche_Categorie Order By 1",
                 "Select Heure_depart, Combler_dossard From Epreuve_Manche"})
            EXPECT_EQ(Rows(copy, query), Rows(database, query));
        EXPECT_EQ(progress.lines.filter("Le temps total de cette course sera " + QString(word)).size(), 1);
    }
}

TEST(PceFile, KeepsTheLinesOfAName)
{
    Database database;
    database.AddCompetition("SLA", 1);
    database.AddBoat("X", 1, "K1HS", {{"Club", "CK\r\nDIE"}});
    Exported(database);
    Database copy;
    const Progress progress;
    EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("Été.pce")));
    EXPECT_EQ(Rows(copy, "Select Club From Resultat"), "CK\r\nDIE");
}

TEST(PceFile, SaysWhatIsNotInTheFileOfAChallenge)
{
    Database database;
    database.AddCompetition("CHA-CMB");
    const Progress progress;
    EXPECT_TRUE(CPceFile(database.base).Export(database.folder.filePath("a.pce")));
    EXPECT_TRUE(progress.lines.last().contains("seule la sauvegarde les contient"));
}

TEST(PceFile, AListOfBoatsForgetsNobody)
{
    Database database;
    ASSERT_TRUE(database.driver.Execute(
        "Insert Into Liste_Coureur (Matric, Origine, Nom, Club, Etat, Pagaie_EVI, Date_certificat_CK) Values "
        "(1, 'ONDALI', 'A', 'old', 'C', 'VERT', '2024/01/02'), (2, 'SLA', 'B', 'old', 'C', 'BLEU', null), "
        "(3, 'DES', 'C', 'old', 'C', 'NOIR', null)"));
    const Progress progress;
    EXPECT_TRUE(
        Import(database, "[bateaux_sla]\n9;C2H;S;N1;new;7;D;CD1;R;CR1;0;1;AA;P;H;2001;3;CC;P;H;2001;4;DD;P;H;2001\n"));
    EXPECT_EQ(Rows(database,
                  "Select Matric, Nom, Club, Etat, Pagaie_EVI, Date_certificat_CK From Liste_Coureur Order By Matric"),
        "1 AA new C VERT 2024/01/02|2 B old C BLEU |3 C old C NOIR |4 DD new   ");
}

TEST(PceFile, ALicenseeWithoutAStateOutlivesHisBoat)
{
    Database database;
    const Progress progress;
    const QByteArray boat = "[bateaux_sla]\n1;K1H;S;N1;C;7;D;CD1;R;CR1;0;1;A;P;H;2001\n",
                     other = "[bateaux_sla]\n2;K1H;S;N1;C;7;D;CD1;R;CR1;0;2;B;P;H;2001\n";
    EXPECT_TRUE(Import(database, "[licencies]\n1;A;P;H;2001;C;7;D;CD1;R;CR1\n" + boat));
    EXPECT_TRUE(Import(database, other));
    EXPECT_EQ(Rows(database, "Select Matric From Liste_Coureur Order By Matric"), "1|2");
    EXPECT_TRUE(Import(database, boat));
    EXPECT_EQ(Rows(database, "Select Matric From Liste_Coureur Order By Matric"), "1");
}

TEST(PceFile, KeepsWhomTheRenewedListsName)
{
    using People = std::initializer_list<int>;
    const auto licensees = [](People people) {
        QString list = "[licencies]\n";
        for (int person : people) list += QString("%1;A;P;D;2001;C;7;D;CD1;R;CR1;A;PAGV;;;OUI;OUI\n").arg(person);
        return list.toLatin1();
    };
    const auto boats = [](People people) {
        QString list = "[bateaux_sla]\n";
        for (int person : people) list += QString("%1;K1D;S;N1;C;7;D;CD1;R;CR1;0;%1;A;P;D;2001\n").arg(person);
        return list.toLatin1();
    };
    const QByteArray former[] = {licensees({1, 2, 3, 4}), boats({2, 3, 4, 5, 6})},
                     renewed[] = {licensees({3, 7}), boats({4, 6, 8})};
    const QString all = "Select Matric, Etat_certificat_CK From Liste_Coureur";
    for (const auto& [first, next] : {std::pair(0, 0), {0, 1}, {1, 0}, {1, 1}}) {
        SCOPED_TRACE(QString("%1, then %2").arg(first).arg(next).toStdString());
        Database database;
        const Progress progress;
        EXPECT_TRUE(Import(database, former[first] + former[1 - first]));
        EXPECT_TRUE(Import(database, renewed[next]));
        EXPECT_EQ(Rows(database, all + " Where Etat_certificat_CK = 'OUI' Order By Matric"),
            next == 0 ? "3 OUI|7 OUI" : "1 OUI|2 OUI|3 OUI|4 OUI");
        EXPECT_TRUE(Import(database, renewed[1 - next]));
        EXPECT_EQ(Rows(database, all + " Order By Matric"), "3 OUI|4 |6 |7 OUI|8 ");
        EXPECT_EQ(Rows(database, "Select Distinct Origine From Liste_Coureur Where Etat Is Null"), "SLA");
    }
}

TEST(PceFile, KeepsWhatIsStoredOfABoat)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("X", 7);
    const Progress progress;
    EXPECT_TRUE(Import(database, "[inscrits]\nX;K1H;S;K1HS;;;;;;;0;1\nY;K1H;S;K1HS;;;;;;;0;1\n"));
    EXPECT_EQ(progress.failures.size(), 1);
    EXPECT_EQ(Rows(database, "Select Code_coureur, Dossard From Resultat"), "X 7|Y ");
}

TEST(MySqlPceFile, KeepsABoatWhoseCodeComesAgainInAnotherSpelling)
{
    Database database(CSqlDriver::MySql);
    database.AddCompetition("SLA");
    database.AddBoat("E1", 7);
    const Progress progress;
    QByteArray file = "[resultats]\n";
    for (const char* code : {"e1", "É1", "E1 ", "F", "f"}) file += code + QByteArray(";K1H;S;K1HS;;;;;;;0;8\n");
    EXPECT_TRUE(Import(database, file));
    EXPECT_EQ(progress.failures.size(), 4);
    EXPECT_EQ(Rows(database, "Select Code_coureur, Dossard From Resultat Order By Dossard"), "E1 7|F 8");
}

TEST(PceFile, TheCrewThatRacedReplacesTheRegisteredOne)
{
    Database database;
    database.AddCompetition("SLA");
    const Progress progress;
    const QByteArray boat = ";C2H;S;C2HS;;;;;;;0;", crew = "2;1;ROY;Eva;F;;2;NOEL;Guy;M;;\n";
    EXPECT_TRUE(Import(database,
        "[inscrits]\nX" + boat + crew + "Y" + boat + crew + "[resultats]\nX" + boat + "7;1;3;ROUX;Lea;F;;\nY" + boat +
            "8;\n"));
    EXPECT_EQ(
        Rows(database, "Select Code_coureur, Nom From Resultat_Equipe Order By 1, Numero"), "X ROUX|Y ROY|Y NOEL");
}

TEST(PceFile, NoLineSpoilsABoat)
{
    const QByteArray header = "[en-tete]\nDES" + QByteArray(16, '\n') + "[logiciel]\nEMB\n0\nCSEC\n1\n1\n\n",
                     boat = "X;K1H;S;K1HS;;;;;;;0;", registered = boat + "1;1;ROY;Eva;F;;\n",
                     first = boat + "7;1;1;ROUX;Lea;F;;CO;12:35.56;;1;",
                     second = boat + "8;1;2;NOEL;Guy;M;;CO;1.00;;2;\n", entries = "[inscrits]\n",
                     results = "[resultats]\n";
    const struct {
        QByteArray sections;
        const char* stored;
        int rejectedLine;
    } cases[] = {
        {results + first + "\n" + second, "7 ROUX Lea 755560", 27},
        {results + first + "\n" + results + second, "7 ROUX Lea 755560", 28},
        {results + first + "\n" + entries + registered, "7 ROUX Lea 755560", 28},
        {entries + registered + boat + "1;2;NOEL;Guy;M;;\n", " ROY Eva ", 27},
        {entries + registered + results + first + "\n" + second, "7 ROUX Lea 755560", 29},
        {entries + registered + results + boat + "7;\n", "7 ROY Eva ", 0},
        {results + first.left(first.indexOf(":35")), "", 26},
        {results + first, "7 ROUX Lea 755560", 0},
    };
    for (const auto& [sections, stored, rejectedLine] : cases) {
        SCOPED_TRACE(sections.toStdString());
        Database database;
        const Progress progress;
        EXPECT_TRUE(Import(database, header + sections));
        EXPECT_EQ(Rows(database,
                      "Select Dossard, Bateau, m.Tps_chrono From Resultat Left Join Resultat_Manche m Using "
                      "(Code_coureur)"),
            stored);
        EXPECT_EQ(progress.failures.join("\n").section(" :", 0, 0),
            rejectedLine ? QString("Inscription incorrecte à la ligne %1").arg(rejectedLine) : QString());
    }
}

TEST(PceFile, TellsHowFarTheListsAre)
{
    Database database;
    const Progress progress;
    EXPECT_TRUE(Import(database,
        "[juges_sla]\n7;A;B;O;O;O;O\n[bateaux_des]\n1;K1H;S;N1;C;7;D;CD1;R;CR1;0;1;A;P;H;2001\n"
        "[licencies]\n1;A;P;D;2001;C;7;D;CD1;R;CR1\n"));
    EXPECT_EQ(progress.lines.join('|').remove(database.folder.path()),
        "Import Section [juges_sla]|Lecture Fichier Juges (SLA) : /a.pce Ligne 2|Traitement de la liste des Juges "
        "(SLA) |"
        "Import Section [bateaux_des]|Lecture Fichier Bateaux /a.pce Ligne 2|Traitement de la liste des bateaux |"
        "Etape 1/2|Traitement des bateaux terminés|Traitement de la liste des licenciés |Etape 4/4|"
        "Traitement des licenciés terminés|Mise à jour de la liste des clubs |Mise à jour de la liste des divisions |"
        "Mise à jour de la liste des comités régionaux |Mise à jour de la liste des comités départementaux |"
        "Enregistrement|Import Section [licencies]|Lecture Fichier Licenciés /a.pce Ligne 2|"
        "Mise à jour de la liste des clubs |Mise à jour de la liste des comités régionaux |"
        "Mise à jour de la liste des comités départementaux ||Traitement Importation Achevée ...");
}

TEST(PceFile, ReadsDatesOfBirthHoweverTheyAreWritten)
{
    Database database;
    EXPECT_TRUE(Import(database,
        "[licencies]\n1;A;P;D;15-06-1999;C;7;D;CD1;R;CR1\n2;B;P;D;1998.01.02;C;7;D;CD1;R;CR1\n3;C;P;D;2001;C;7;D;CD1;R;"
        "CR1\n"));
    EXPECT_EQ(
        Rows(database, "Select Naissance From Liste_Coureur Order By Matric"), "1999/06/15|1998/01/02|2001/01/01");
}

// ---- Files that may change all of the database

TEST(PceFile, AsksOnceBeforeAFileChangesTheDatabase)
{
    const QByteArray text = "[Date_valeur]\n2024/03/15\n[SQL]\nUpdate Type Set X = 77\nUpdate Type Set Y = 77\n"
                            "[csv]\nFonction\nX;Y;1\n[csv]\nEvenement\n1;SLA;;;;;;Autre\n";
    enum Answer { Nobody, No, Yes };
    for (const bool isArchive : {false, true})
        for (const Answer answer : {Nobody, No, Yes}) {
            Database database;
            database.AddCompetition("SLA");
            const Progress progress;
            const QString path = database.folder.filePath("a.pce");
            ASSERT_TRUE(isArchive ? WriteZip(path, {{"a.pce", text}, {"b.pce", text}}) : SaveFile(path, text));
            CPceFile file(database.base);
            int nbQuestions = 0;
            if (answer != Nobody)
                file.mayChangeDatabase = [&](const QString& question, const QString&) {
                    EXPECT_EQ(question, "Ce fichier contient des instructions qui modifient la base. Les exécuter ?");
                    EXPECT_EQ(Rows(database, "Select * From Liste_Bateaux_Validite"), "");
                    ++nbQuestions;
                    return answer == Yes;
                };
            EXPECT_TRUE(file.Import(path));
            EXPECT_EQ(nbQuestions, answer != Nobody);
            EXPECT_EQ(
                Rows(database, "Select Distinct X + Y From Type Where X = 77 Or Y = 77"), answer == Yes ? "154" : "");
            EXPECT_EQ(Rows(database, "Select Count(*) From Evenement Where Nom = 'Autre'"), answer == Yes ? "1" : "0");
            EXPECT_EQ(Rows(database, "Select Date_validite From Liste_Bateaux_Validite"), "2024/03/15");
            EXPECT_EQ(Rows(database, "Select Libelle From Fonction Where Code = 'X'"), "Y");
            EXPECT_EQ(progress.lines.filter("n'ont pas été exécutées").isEmpty(), answer == Yes);
        }
}

TEST(PceFile, AsksNothingForWhatTheProgramWrites)
{
    Database database;
    database.AddCompetition("SLA", 2, 4);
    AddBoats(database);
    const Progress progress;
    CPceFile file(database.base);
    file.mayChangeDatabase = [](const QString&, const QString&) {
        ADD_FAILURE();
        return false;
    };
    const auto path = [&](const char* name) { return database.folder.filePath(name); };
    EXPECT_TRUE(file.Export(path("a.pce")) && file.SaveCompetition(path("a.sav")));
    EXPECT_TRUE(file.SaveCompetitions({1}, path("a.zip")) && ExportData(database.base, path("a.txt")));
    TakeNotices();
    for (const char* name : {"a.pce", "a.sav", "a.zip", "a.txt"}) EXPECT_TRUE(file.Import(path(name))) << name;
    for (const char* name : {"Import151207.pce", "Import170209.pce", "fonction.pce"}) {
        database.driver.Execute("Update Type Set X = Null");
        EXPECT_TRUE(file.Import(FindFile(name))) << name;
    }
    EXPECT_EQ(progress.lines.filter("n'ont pas été exécutées"), QStringList());
}

static void LetNoStatementReachBeyondTheRows(CSqlDriver::Code engine, const QStringList& statements)
{
    Database database(engine);
    database.AddCompetition("SLA");
    const QDir folder(database.folder.path());
    const Progress progress;
    CPceFile file(database.base);
    file.mayChangeDatabase = [](const QString&, const QString&) { return true; };
    const auto import = [&](const QString& statement) {
        const QByteArray before = "Update Evenement Set Nom = 'all or nothing'\n";
        EXPECT_TRUE(SaveFile(folder.filePath("a.pce"), "[sql]\n" + before + statement.toUtf8() + "\n"));
        return file.Import(folder.filePath("a.pce"));
    };
    EXPECT_TRUE(import("Update Evenement Set Nom = 'a;b';"));
    const auto state = [&] {
        CSqlBase catalogue;
        database.driver.GetEngine().LoadCatalogue(catalogue);
        return folder.entryList(QDir::Files).join(' ') + Rows(database, "Select Nom From Evenement") +
               QString::number(catalogue.GetTables().size());
    };
    const QString before = state();
    for (const QString& statement : statements) {
        EXPECT_FALSE(import(QString(statement).replace("FILE", folder.filePath("x.desktop")))) << qPrintable(statement);
        EXPECT_EQ(TakeNotices().size(), 1);
        EXPECT_EQ(state(), before) << qPrintable(statement);
    }
    EXPECT_TRUE(database.driver.Execute("Update Evenement Set Nom = 'c'; Create View v As Select 1")) << "the program";
}

TEST(PceFile, LetsNoStatementReachBeyondTheRows)
{
    LetNoStatementReachBeyondTheRows(CSqlDriver::Sqlite,
        {"Attach 'FILE' As s",
            "Vacuum Into 'FILE'",
            "Create Trigger t After Update On Evenement Begin Update Evenement Set Nom = 'x'; End",
            "Create Temp Trigger t After Update On Evenement Begin Update Evenement Set Nom = 'x'; End",
            "Create View v As Select 1",
            "Begin",
            "Commit",
            "Savepoint s",
            "Drop Table Licencie",
            "Alter Table Licencie Rename To l",
            "Pragma writable_schema = 1",
            "Select Load_Extension('FILE')"});
}

TEST(MySqlPceFile, LetsNoStatementReachBeyondTheRows)
{
    LetNoStatementReachBeyondTheRows(CSqlDriver::MySql,
        {"Select 'x' Into Outfile 'FILE'",
            "Select 'x' Into /* */ Dumpfile 'FILE'",
            "Update Evenement Set Nom = `load_file`('/etc/hostname')",
            "Load Data Infile '/etc/hostname' Into Table Evenement",
            "Update Evenement Set Nom = 'a;b' /* ' */; Create Table t (a int) /* ' */",
            "/*! Create Table t (a int) */",
            "Set Global general_log_file = 'FILE'",
            "Create Trigger t After Update On Evenement For Each Row Set @a = 1"});
}

TEST(PceFile, RunsNoStatementsThatWereDownloaded)
{
    Database database;
    const Progress progress;
    QFile file(database.folder.filePath("a.pce"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("[sql]\nDelete From Type\n[csv]\nFonction\nX;Y;1\n");
    file.close();
    CPceFile reader(database.base);
    reader.mayChangeDatabase = [](const QString&, const QString&) { return true; };
    reader.isDownloaded = true;
    EXPECT_TRUE(reader.Import(file.fileName()));
    EXPECT_GT(database.driver.SelectInt("Select Count(*) From Type"), 0);
    EXPECT_EQ(Rows(database, "Select Libelle From Fonction Where Code = 'X'"), "Y");
}

TEST(PceFile, WhatWasDownloadedChangesNoStoredCompetition)
{
    for (const char* text :
        {"[csv]\nEvenement\n1;SLA;;;;;;Autre\n", "[csv]\nBase_Version\n99;X\n", "[officiels]\nA;B;C;D\n"}) {
        Database database;
        database.AddCompetition("SLA");
        const auto stored = [&] { return BackupOf(database.base, 1) + Rows(database, "Select * From Base_Version"); };
        const QString before = stored(), path = database.folder.filePath("a.pce");
        const Progress progress;
        ASSERT_TRUE(SaveFile(path, text));
        CPceFile reader(database.base);
        reader.mayChangeDatabase = [](const QString&, const QString&) { return true; };
        reader.isDownloaded = true;
        reader.Import(path);
        EXPECT_EQ(stored(), before) << text;
        reader.isDownloaded = false;
        reader.Import(path);
        EXPECT_NE(stored(), before) << text;
    }
}
