#include "core/Folders.h"
#include "exchange/PceFile.h"
#include "exchange/ZipArchive.h"
#include "Fixture.h"
#include "Notices.h"
#include "Progress.h"
#include <QFileInfo>

TEST(SavFile, WritesRowsThatComeBack)
{
    CSqlRecord record;
    for (const char* name : {"a", "b", "c"}) record.AddField({CSqlString(), name});
    record.SetString("b", "a|b\r\nc");
    EXPECT_EQ(BackupRow(record),
        "|a\x08"
        "b\x15\x14"
        "c||");
    CSqlRecord copy = record;
    EXPECT_TRUE(ReadBackupRow(BackupRow(record), copy));
    EXPECT_EQ(copy.ToText(), ";a|b\r\nc;");
    EXPECT_TRUE(ReadBackupRow("x|", copy));
    EXPECT_EQ(copy.ToText(), "x;;");              // nothing of the row before
    EXPECT_TRUE(ReadBackupRow("1|2|3|4|", copy)); // an older program had more columns
    EXPECT_EQ(copy.ToText(), "1;2;3");
    EXPECT_FALSE(ReadBackupRow("||||", copy));
}

// Fills the columns that are null with values that tell their names.
static void FillByName(CSqlRecord& record)
{
    for (int i = 0; i < record.GetNbFields(); ++i) {
        CSqlField& field = *record.GetField(i);
        if (!field.IsNull()) continue;
        int number = 0;
        for (const QChar letter : field.GetName()) number = (number * 31 + letter.unicode()) % 9973;
        field->SetPlainText(field->IsText()   ? field.GetName()
                            : field->IsDate() ? QString("2024/%1/%2").arg(number % 9 + 1).arg(number % 28 + 1)
                                              : QString::number(number));
    }
}

// A competition with a row in every table that can hold one.
static int AddEverything(Database& database)
{
    database.AddCompetition("SLA"); // so that numbers differ
    const int competition = database.AddCompetition("FRE", 1), race = database.base.GetIdEpreuve();
    database.driver.Execute(
        "Update Evenement Set Code_saison = '2024', Remarque = 'Łódź|' || char(13) || char(10) Where Id = 2");
    database.base.SelectEvenement(competition);
    database.base.LoadEpreuves();
    for (const char* name : {"Evenement", "Epreuve"}) {
        FillByName(*database.base.GetTableRecord(name));
        EXPECT_TRUE(database.driver.UpdateRow(*database.base.GetTable(name)));
    }
    for (const auto& table : database.base.GetTables()) {
        CSqlRecord& record = table->GetRecord();
        record.SetNull();
        bool belongs = false;
        for (int key : table->keyColumns) {
            CSqlField& field = *table->GetColumn(key);
            const QString name = field.GetName();
            const bool isEvent = name.endsWith("_evenement"),
                       isRace =
                           name == "Code_epreuve" || (table->GetName() == "Epreuve_Manche_Categorie" && name == "Id");
            belongs |= isEvent || isRace;
            field->SetPlainText(QString::number(isEvent ? competition : isRace ? race : 5));
        }
        FillByName(record);
        EXPECT_TRUE(!belongs || database.driver.InsertRow(*table)) << table->GetName().toStdString();
    }
    database.base.SelectEvenement(competition);
    return competition;
}

TEST(SavFile, RestoresAWholeCompetition)
{
    Database database;
    const int competition = AddEverything(database);
    const QString backup = BackupOf(database.base, competition), path = database.folder.filePath("a.sav");
    EXPECT_EQ(backup.count("\\{"), 33) << backup.toStdString();
    EXPECT_TRUE(backup.startsWith("\\{ORPA-SAV-v1}\\\r\n\\{Evenement}\\1\r\n2|FRE|"));
    Progress progress;
    ASSERT_TRUE(CSavFile(database.base).SaveCompetition(path));

    Database copy;
    int shown = 0;
    CPceFile file(copy.base);
    file.onCompetition = [&](const CSqlRecord& evenement) { shown = evenement.GetLong("Id"); };
    EXPECT_TRUE(file.Import(path));
    EXPECT_EQ(progress.lines.join('|').remove(path).remove(QRegularExpression("\\d")),
        "Sauvegarde des Paramètres de courses ...|Sauvegarde des Concurrents ...|Sauvegarde des Temps ...| |"
        "Exportation du fichier  Effectuée !|Sauvegarde Effectuée ...|Importation en cours ...|  Ligne = ||"
        "Enregistrement des paramètres de la course ...|Enregistrement des concurrents et des temps ...||"
        "Traitement Importation Achevée ...");
    EXPECT_TRUE(file.Import(path)); // again: another competition
    EXPECT_EQ(shown, 2);
    EXPECT_EQ(progress.failures, QStringList());
    database.driver.Execute("Update Evenement Set Code_evt_qualif = Null"); // its number is that of a stranger there
    EXPECT_EQ(BackupOf(copy.base, 2), BackupOf(database.base, competition));
    EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Saison Where Code = '2024'"), 1);
}

// The kept file is what AddEverything once saved: saved anew, it guards the columns that came since then too.
TEST(SavFile, ABackupOfBeforeComesBackUnderTheSameNames)
{
    Database database, copy;
    AddEverything(database);
    copy.AddCompetition("SLA");
    Progress progress;
    const QString path = TestFile("exchange/everything.sav");
    ASSERT_TRUE(CPceFile(copy.base).Import(path));
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    static const QRegularExpression header(R"(\\\{\+?(\w+)\}\\\d)");
    for (const auto& found : header.globalMatch(file.readAll())) {
        const CSqlTable& table = *database.base.GetTable(found.captured(1));
        const QString query = "Select * From " + table.GetName() + " " + table.OrderClause();
        const auto saved = database.driver.SelectTable(query), restored = copy.driver.SelectTable(query);
        ASSERT_EQ(saved->GetNbRows(), restored->GetNbRows()) << table.GetName().toStdString();
        for (int row = 0; row < saved->GetNbRows(); ++row)
            for (int c = 0; c < saved->GetNbColumns(); ++c)
                ASSERT_TRUE(restored->IsCellNull(row, c) || restored->GetCell(row, c) == saved->GetCell(row, c))
                    << "new columns go last in schema.sql: a backup of before gives "
                    << qPrintable(table.GetName() + '.' + saved->GetColumnName(c)) << " the value \""
                    << qPrintable(restored->GetCell(row, c)) << '"';
    }
}

TEST(SavFile, KeepsTheRoundsOfAChallenge)
{
    Database database;
    database.AddCompetition();
    const int competition = database.AddCompetition("CHA-CMB"),
              round = database.Insert("Epreuve", {{"Id_evenement", competition}, {"Nom", "Ronde"}});
    database.AddBoat("X", 1);
    database.AddRun("X", round, {{"Tps", 1000}});
    Progress progress;
    const QString path = database.folder.filePath("a.sav");
    ASSERT_TRUE(CSavFile(database.base).SaveCompetition(path));
    Database copy;
    ASSERT_TRUE(CPceFile(copy.base).Import(path));
    EXPECT_EQ(copy.driver.SelectString("Select Nom From Epreuve, Resultat_Manche Where Code_manche = Id"), "Ronde");
}

TEST(SavFile, HoldsNoColumnsThatOnlyAnOlderDatabaseHas)
{
    Database old, database;
    for (Database* one : {&old, &database}) {
        one->AddCompetition();
        one->Insert("Epreuve_Manche_Categorie", {{"Id", 1}, {"Code_manche", 1}, {"Code_critere", "K1H"}});
    }
    const QString backup = BackupOf(database.base, 1), path = old.folder.filePath("a.sav");
    ASSERT_TRUE(old.driver.Execute("Alter Table Epreuve_Manche_Categorie Add Column `Heure fin` integer; "
                                   "Update Epreuve_Manche_Categorie Set `Heure fin` = 12"));
    old.base.ReloadCatalogue();
    EXPECT_EQ(BackupOf(old.base, 1), backup);

    // Clubs own files that were written with them.
    const Progress progress;
    for (Database* reader : {&old, &database}) {
        ASSERT_TRUE(SaveFile(path, QString(backup).replace("|K1H|||", "|K1H|||12|").toUtf8()));
        EXPECT_TRUE(CPceFile(reader->base).Import(path));
        EXPECT_EQ(BackupOf(reader->base, 2).count("|K1H|||\r"), 1);
    }
}

static int AddChallenge(Database& database, const char* grid)
{
    const int challenge = database.AddCompetition("CHA-CMB");
    database.driver.Execute(
        QString("Update Epreuve Set Reserve1 = '%1' Where Id_evenement = %2").arg(grid).arg(challenge));
    return challenge;
}

static QString PointsOf(Database& database, int challenge)
{
    const CSqlTable& grid = *database.base.LoadPlaceValeur(challenge);
    QStringList points;
    for (int row = 0; row < grid.GetNbRows(); ++row) points << grid.GetCell(row, "Point");
    return points.join(' ');
}

TEST(SavFile, TheGridOfAChallengeTravelsWithIt)
{
    Database database;
    AddChallenge(database, "CLUBS_2024");
    const auto addGrid = [](Database& one, int first) {
        one.Insert("Grille_Point_Place",
            {{"Code_activite", "CHA-CMB"}, {"Code_entite", "X"}, {"Code_saison", "2024"}, {"Code", "CLUBS_2024"}});
        for (int place : {1, 2, 9999})
            one.Insert("Place_Valeur",
                {{"Code_activite", "CHA-CMB"},
                    {"Code_entite", "X"},
                    {"Code_saison", "2024"},
                    {"Code_grille", "CLUBS_2024"},
                    {"Place", place},
                    {"Point", first / place}});
    };
    addGrid(database, 100);
    const Progress progress;
    const QString path = database.folder.filePath("a.sav");
    ASSERT_TRUE(CSavFile(database.base).SaveCompetition(path));

    Database copy;
    for (int times = 1; times <= 2; ++times) {
        ASSERT_TRUE(CPceFile(copy.base).Import(path));
        EXPECT_EQ(PointsOf(copy, times), "100 50 0");
        EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Place_Valeur Where Code_saison = '2024'"), 3);
    }

    Database other; // which has another grid of that name
    addGrid(other, 20);
    const int own = AddChallenge(other, "CLUBS_2024");
    for (int times = 0; times < 2; ++times) {
        ASSERT_TRUE(CPceFile(other.base).Import(path));
        EXPECT_EQ(PointsOf(other, own + 1 + times), "100 50 0");
    }
    EXPECT_EQ(PointsOf(other, own), "20 10 0");
    EXPECT_EQ(other.driver.SelectString("Select Max(Reserve1) From Epreuve"), "CLUBS_2024");
    EXPECT_EQ(other.driver.SelectInt("Select Count(*) From Grille_Point_Place Where Code = 'CLUBS_20-2'"), 1);
    EXPECT_EQ(progress.failures, QStringList());
}

TEST(SavFile, ABoatTypeOfOnesOwnTravelsWithItsBoats)
{
    Database database, copy;
    database.AddCompetition();
    database.AddBoat("A", 1, "RAFT", {{"Code_embarcation", "#RAFT4"}});
    database.AddBoat("B", 2, "K1H", {{"Code_embarcation", "K1H"}});
    for (const char* type : {"#RAFT4", "RAFT6"})
        database.Insert("Embarcation", {{"Code", type}, {"Libelle", "Raft"}, {"Officiel", "N"}});
    const QString path = database.folder.filePath("a.sav");
    const Progress progress;
    ASSERT_TRUE(CSavFile(database.base).SaveCompetition(path));
    for (int times = 1; times <= 2; ++times) {
        ASSERT_TRUE(CPceFile(copy.base).Import(path));
        EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Embarcation Where Code Like '%RAFT_'"), 1);
    }
    EXPECT_EQ(progress.failures, QStringList());
}

TEST(SavFile, SavesSeveralCompetitions)
{
    Database database;
    const int first = database.AddCompetition("SLA"), second = database.AddCompetition("DES");
    Progress progress;
    const QString path = database.folder.filePath("a.zip");
    ASSERT_TRUE(CSavFile(database.base).SaveCompetitions({first, second}, path));
    Database copy;
    EXPECT_TRUE(CPceFile(copy.base).Import(path));
    EXPECT_TRUE(progress.lines.contains("Evénement Importés = 2"));
    EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Evenement"), 2);
    EXPECT_EQ(copy.base.GetCodeActivite(), "DES");
    EXPECT_FALSE(CSavFile(database.base).SaveCompetitions({first}, "/nowhere/a.zip"));
}

TEST(SavFile, KeepsTheOldFileWhenTheCompetitionCannotBeRead)
{
    Database database;
    const int competition = database.AddCompetition();
    Progress progress;
    CSavFile file(database.base);
    const QString path = database.folder.filePath("a.sav"), archive = database.folder.filePath("a.zip");
    ASSERT_TRUE(file.SaveCompetition(path));
    const auto written = QFileInfo(path).lastModified();
    ASSERT_TRUE(database.driver.Execute("Alter Table Resultat_Manche Rename To Elsewhere"));
    EXPECT_FALSE(file.SaveCompetition(path));
    EXPECT_FALSE(file.SaveCompetitions({competition}, archive));
    EXPECT_EQ(QFileInfo(path).lastModified(), written);
    EXPECT_FALSE(QFile::exists(archive));
    EXPECT_EQ(TakeNotices().size(), 3);
}

TEST(SavFile, IsWholeOrNotMade)
{
    Database database;
    const int competition = AddEverything(database);
    const Absence absence(database);
    const auto backup = [&] { return BackupOf(database.base, competition); };
    absence.AtEachRead([&] { EXPECT_NE(backup(), ""); }, [&] { EXPECT_EQ(backup(), ""); });
}

TEST(SavFile, StoresNothingOfADamagedFile)
{
    Database database;
    const QByteArray whole = BackupOf(database.base, AddEverything(database)).toLatin1();
    const QByteArray marker = "\\{ORPA-SAV-v1}\\\r\n";
    const auto save = [&](const QByteArray& bytes) {
        QFile file(database.folder.filePath("a.sav"));
        return file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size();
    };
    for (const QByteArray& bytes : {whole.left(whole.size() - 3),
             whole.left(whole.size() / 2),
             marker,
             marker + "\\{Evenement}\\1\r\n" + QByteArray(100, '|'),
             marker + "\\{Evenement}\\2000000000\r\n1|SLA|\r\n",
             QByteArray(whole).replace("{Epreuve}\\1", "{Epreuve}\\2")}) {
        Database copy;
        Progress progress;
        ASSERT_TRUE(save(bytes));
        EXPECT_FALSE(CPceFile(copy.base).Import(database.folder.filePath("a.sav")));
        EXPECT_EQ(progress.failures.value(0), "*** Attention Problème Importation ***");
        EXPECT_EQ(copy.driver.SelectInt("Select Count(*) From Evenement"), 0);
        TakeNotices();
    }
    // A table that this program does not know is no damage.
    Database copy;
    Progress progress;
    for (const QByteArray name : {"Resultat_Demain", "Autre_Resultat"}) {
        ASSERT_TRUE(save(QByteArray(whole).replace("Resultat_Notation", name)));
        EXPECT_TRUE(CPceFile(copy.base).Import(database.folder.filePath("a.sav")));
        EXPECT_TRUE(progress.lines.contains("*** Attention Table " + name + " ignorée ***"));
    }
    ASSERT_TRUE(save("PK\x03\x04 rubbish"));
    EXPECT_FALSE(CPceFile(copy.base).Import(database.folder.filePath("a.sav")));
}
