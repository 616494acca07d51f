#include "data/OpenDatabase.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "data/BaseModel.h"
#include "data/engines/SqlMySql.h"
#include "data/engines/SqlSqlite.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <QDir>
#include <QFileInfo>

// ---- A file

static const QString ownFile = "Database/ondalis.db3";

static const QString damaged = "La base est endommagée";

// What the answer of a database means for the user.
static QString Reason(const QString& error)
{
    static const std::pair<const char*, QString> reasons[] = {
        {"n° 5 ", "La base est utilisée par un autre programme."},
        {"n° 8 ", "Le fichier est protégé en écriture."},
        {"n° 10 ", "Le disque ne se laisse plus lire ou écrire."},
        {"n° 11 ", damaged + "."},
        {"n° 13 ", "Le disque est plein."},
        {"n° 14 ", "Le fichier ou son dossier n'est pas accessible."},
        {"n° 26 ", damaged + ", ou ce fichier n'en est pas une."},
        {"Erreur 1044 ", "L'utilisateur n'a pas accès à cette base."},
        {"Erreur 1045 ", "L'utilisateur ou le mot de passe est refusé."},
        {"Erreur 1049 ", "Cette base n'existe pas sur le serveur."},
        {"Erreur 2002 ", "Le serveur ne répond pas."},
        {"Erreur 2003 ", "Le serveur ne répond pas."},
        {"Erreur 2005 ", "Le serveur est inconnu."},
        {"Erreur 2006 ", "Le serveur ne répond pas."},
        {"Erreur 2013 ", "Le serveur ne répond pas."},
        {"Erreur 5010 ",
            "Le serveur veut recevoir le mot de passe lui-même. Donnez à l'utilisateur la méthode "
            "mysql_native_password. Avec MySQL, cela ne suffit pas : prenez MariaDB."},
    };
    for (const auto& [code, text] : reasons)
        if (error.contains(code)) return text;
    return error.isEmpty() ? "Le fichier ou son dossier n'est pas accessible." : error;
}

// The old file, as it was, beside the one that is about to be converted.
static QString KeepCopy(CSqlSqlite& reader, const QString& path)
{
    const QFileInfo file(path);
    QString copy;
    for (int i = 1; copy.isEmpty() || QFile::exists(copy); ++i)
        copy = QString("%1/%2-ancien%3.%4").arg(file.path(), file.completeBaseName()).arg(i).arg(file.suffix());
    const QString part = path + ".part"; // so that an interrupted copy never passes for one
    QFile::remove(part);
    if (reader.Open(path) && reader.CopyTo(part) && QFile::rename(part, copy)) return copy;
    QFile::remove(part);
    return {};
}

static bool ConvertTexts(CSqlDriver& driver)
{
    CSqlBase catalogue;
    driver.GetEngine().LoadCatalogue(catalogue);
    for (const auto& table : catalogue.GetTables()) {
        QStringList texts;
        for (int c = 0; c < table->GetNbColumns(); ++c)
            if (const CSqlField& field = *table->GetColumn(c); field->IsText())
                texts << QString("%1 = from1252(%1)").arg(SqlName(field.GetName()));
        if (!texts.isEmpty() && !driver.Execute("Update " + SqlName(table->GetName()) + " Set " + texts.join(", ")))
            return false;
    }
    return driver.Execute("Pragma user_version = 1");
}

// Answers why it could not, like those below.
static QString ConvertFile(CSqlDriver& driver, const QString& path)
{
    Transaction transaction(driver); // from here on other programs only read
    if (driver.SelectInt("Pragma user_version", 1) != 0) return {};
    CSqlSqlite reader;
    reader.showErrors = false;
    const QString copy = KeepCopy(reader, path);
    if (copy.isEmpty()) return Reason(reader.GetLastError());
    if (!ConvertTexts(driver) || !transaction.Commit()) {
        QFile::remove(copy);
        return Reason(driver.GetEngine().GetLastError());
    }
    Notify("Les textes de la base de données ont été convertis.\nL'ancien fichier est conservé :\n" + copy);
    return {};
}

static QString CreateTables(CSqlDriver& driver, const QString& path)
{
    const QString script = BaseModel::Script();
    Transaction transaction(driver);
    if (driver.SelectInt("Select Count(*) From sqlite_master") > 0) return {}; // another program was quicker
    if (script.isEmpty() || !driver.Execute(script) || !transaction.Commit())
        return Reason(driver.GetEngine().GetLastError());
    Notify("Une nouvelle base de données a été créée :\n" + path);
    return {};
}

// A new file gets its tables, an old one its texts in UTF-8.
static QString MakeReady(CSqlDriver& driver, const QString& path, bool mayBeNew)
{
    CSqlRecord record;
    const CSqlField& tables = record.AddField({CSqlLong(), "Tables"});
    const CSqlField& ours = record.AddField({CSqlLong(), "Ours"});
    if (!driver.Select("Select Count(*), Sum(name Like 'Evenement') From sqlite_master", record))
        return Reason(driver.GetEngine().GetLastError());
    if (tables->GetLong() == 0 && mayBeNew) return CreateTables(driver, path);
    if (ours->GetLong() == 0) return "Le fichier ne contient pas de compétitions.";
    return driver.SelectInt("Pragma user_version", 1) == 0 ? ConvertFile(driver, path) : QString();
}

// Reading needs no more, so that it would show only when the first time is to be stored.
static void WarnIfProtected(const QString& path)
{
    const QFileInfo file(path);
    if (file.isWritable() && QFileInfo(file.canonicalPath()).isWritable()) return; // for the journal beside it
    Notify("La base de données est protégée en écriture : rien ne pourra être enregistré.\n" + path,
        "Attention",
        Icon::Warning);
}

static QString OpenFile(CSqlDriver& driver, const Profile& settings)
{
    const QString named = settings.Text("SQLITE", "BDD");
    const QString wanted = named.isEmpty() ? HomeFolder() + ownFile : named, found = FindFile(wanted);
    const QString path = found.isEmpty() ? wanted : found;
    const QString failure = "Connexion à la Base " + path + " Impossible ! \n";
    if (found.isEmpty() && !named.isEmpty())
        return failure + "Le fichier n'existe pas. Il est nommé dans " + settings.Path() +
               " : section [SQLITE], clé BDD.";
    QDir().mkpath(QFileInfo(path).path());

    auto sqlite = std::make_unique<CSqlSqlite>();
    sqlite->showErrors = false; // the caller tells the user
    const bool open = sqlite->Open(path);
    driver.SetEngine(std::move(sqlite), CSqlDriver::Sqlite);
    CSqlEngine& engine = driver.GetEngine();
    const QString reason = open ? MakeReady(driver, path, named.isEmpty()) : Reason(engine.GetLastError());
    engine.showErrors = true;
    if (reason.isEmpty()) {
        WarnIfProtected(path);
        return {};
    }
    engine.Close();
    const bool hasRemedy = reason.startsWith(damaged) && named.isEmpty(); // else no new one would be made
    const char* remedy = "\nRenommez ce fichier, relancez ONDALIS et importez (F10) la dernière sauvegarde.";
    return failure + reason + (hasRemedy ? remedy : "");
}

// ---- A server

static QString MakeTables(CSqlDriver& driver, const QString& name)
{
    std::optional<UpgradeLock> alone(driver);
    CSqlBase present;
    driver.GetEngine().LoadCatalogue(present);
    if (present.GetTable("Base_Version") || present.GetTable("Evenement")) return {};
    // A copy from another server may have lost the capitals of its names, and gets them back.
    const bool isNew = std::ranges::none_of(present.GetTables(),
        [](const auto& table) { return table->GetName().compare("Evenement", Qt::CaseInsensitive) == 0; });
    if (BaseModel().Complete(driver) < 0) return "Création de la Base MySQL " + name + " Impossible ! ";
    alone.reset(); // nobody waits for the user
    if (isNew) Notify("Une nouvelle base de données a été créée :\n" + name);
    return {};
}

static QString OpenServer(CSqlDriver& driver, const Profile& settings)
{
    const QString host = settings.Text("MYSQL", "SERVER", "localhost"), name = settings.Text("MYSQL", "BDD", "ondalis");
    auto server = std::make_unique<CSqlMySql>();
    CSqlMySql& engine = *server;
    driver.SetEngine(std::move(server), CSqlDriver::MySql);
    engine.showErrors = false; // the caller tells the user
    if (!engine.Connect(host, name, settings.Text("MYSQL", "USER", "root"), settings.Text("MYSQL", "PWD")))
        return "Connexion à la Base MySQL " + name + " sur le serveur " + host + " Impossible ! \n" +
               Reason(engine.GetLastError());
    if (const int value = engine.GetLowerCaseTableNames(); value != 0 && value != 2) {
        engine.Close();
        return QString("Attention : La configuration du serveur MySQL n'est pas correcte pour ONDALIS !\n"
                       "Le paramètre lower_case_table_names a la valeur %1 au lieu de 0 ou 2!\n"
                       "Veuillez modifier votre My.Ini en ajoutant ou modifiant la ligne lower_case_table_names = 0 "
                       "dans la section [mysqld]\nEt relancer votre serveur MySQL !\n")
            .arg(value);
    }
    engine.showErrors = true;
    return MakeTables(driver, name);
}

QString OpenDatabase(CSqlDriver& driver, int engine, const Profile& settings)
{
    if (engine == CSqlDriver::Sqlite) return OpenFile(driver, settings);
    if (engine == CSqlDriver::MySql) return OpenServer(driver, settings);
    return "Moteur de Base de Données Inconnu !!!\nConnexion impossible ! ";
}

QString DescribeRefusal(const CSqlDriver& driver)
{
    return Reason(driver.GetEngine().GetLastError().trimmed().section('\n', -1)); // without the statement
}

QString DescribeFailure(const CBase& base, const QString& undone)
{
    const bool isDamaged = Reason(base.driver.GetEngine().GetLastError()).startsWith(damaged);
    return isDamaged ? damaged + ". " + undone + ". Le guide (menu « ? ») dit quoi faire, dans « Ça ne va pas »."
                     : "La base de données n'a pas répondu. " + undone + " : recommencez.";
}
