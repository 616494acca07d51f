#include "../Progress.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "exchange/PceFile.h"
#include "exchange/ZipArchive.h"
#include "Fixture.h"
#include "FullDisk.h"
#include "Notices.h"
#include "Tree.h"

namespace {

/// A home folder with its settings and a descent; the user agrees until told otherwise.
struct Organiser : Database, Progress {
    Organiser()
    {
        qputenv("ONDALIS_HOME", folder.path().toUtf8());
        AddCompetition("DES");
    }
    ~Organiser()
    {
        qunsetenv("ONDALIS_HOME");
        profile() = before;
    }
    const Profile before = std::exchange(profile(), Profile(folder.filePath("ondalis.ini")));
    QTemporaryDir program;
    bool agrees = true;
    const CPceFile::Question ask = [this](auto...) { return agrees; };

    void UseFtp(int port, const char* password = "s3cret") const
    {
        profile().Write(
            "FTP", {{"Serveur", "127.0.0.1"}, {"Port", port}, {"CompteDES", "club"}, {"MotDePasseDES", password}});
    }
    bool Send(const QStringList& names)
    {
        QStringList paths;
        for (const QString& name : names) SaveFile(paths.emplace_back(folder.filePath(name)), name.toUtf8());
        const QString results = paths.takeFirst();
        return CPceFile(base).TransferResultsFtp(results, paths, [] { return QDateTime({2024, 3, 15}, {9, 5}); });
    }
    bool Download() { return CPceFile(base).DownloadFederationBase(ask); }
    bool Update() { return CPceFile(base).CheckSoftwareUpdate(ask, program.path() + '/', nullptr); }
    QString TakeFailures() { return std::exchange(failures, {}).join('|'); }
};

QByteArray Zipped(const QList<ZipEntry>& entries)
{
    const QTemporaryDir folder;
    EXPECT_TRUE(WriteZip(folder.filePath("a"), entries));
    return FileBytes(folder.filePath("a"));
}

const QString basePath = "eau_vive/slalom/classement/ondalis-sla.pce.zip";

QByteArray Licensee(const QByteArray& name)
{
    return "[licencies]\n1;" + name + ";Eva;D;01/02/2001;LAC;7402;A;CD73;B;CR08\n";
}

struct UpdateService : WebServer {
    UpdateService()
    {
        Trust();
        profile().Write("Internet", {{"MiseAJour", Https().mid(8) + '/'}});
    }
    void Offer(
        const QByteArray& archive, QByteArray reply = R"({"Version":"12 &b","File":"a #.zip","Size":SIZE})") const
    {
        Put("autoUpdate/Version.php", reply.replace("SIZE", QByteArray::number(archive.size())));
        Put("autoUpdate/Data/a #.zip", archive);
    }
};

}

TEST(OnlineCommands, SayWhichSettingTheyLack)
{
    Organiser user;
    EXPECT_FALSE(user.Send({"a.pce"}) || user.Download() || user.Update());
    EXPECT_EQ(user.TakeFailures().replace(" manque dans " + profile().Path() + " : section", ""),
        "Identification impossible !|Le compte [FTP], clé CompteDES.|Le mot de passe [FTP], clé MotDePasseDES.|"
        "L'adresse du serveur [FTP], clé Serveur.|L'adresse de la fédération [Internet], clé Federation.|"
        "L'adresse des mises à jour [Internet], clé MiseAJour.");
}

TEST(OnlineCommands, SendResultsAndSayWhatDidNotArrive)
{
    Organiser user;
    FtpServer server;
    user.UseFtp(server.port, "wrong");
    EXPECT_FALSE(user.Send({"a.pce"}));
    EXPECT_EQ(user.TakeFailures(), "530 Authentication failed.");

    user.UseFtp(server.port);
    QDir().mkdir(server.Path("b.pdf"));
    EXPECT_FALSE(user.Send({"a.1.pce", "b.pdf", "c.pdf"}));
    EXPECT_EQ(user.TakeFailures(), ">> b.pdf (550 Is a directory.)|Erreur Transfert Fichier !!!");
    EXPECT_FALSE(user.lines.contains("TRANSFERT FTP OK ..."));

    EXPECT_TRUE(user.Send({"bare"}));
    EXPECT_TRUE(user.lines.contains("TRANSFERT FTP OK ..."));
    EXPECT_EQ(Tree(server.Path()), "a.1_20240315_09h05.pce=a.1.pce b.pdf/ bare_20240315_09h05=bare c.pdf=c.pdf");

    server.Kill();
    EXPECT_FALSE(user.Send({"a.pce"}));
    EXPECT_EQ(user.TakeFailures(), "Impossible de se connecter au serveur");
}

TEST(OnlineCommands, ImportTheLastFileOfTheBaseWithoutItsStatements)
{
    Organiser user;
    const WebServer server;
    profile().Write("Internet", {{"Federation", server.Http().mid(7)}});
    const QByteArray archive =
        Zipped({{"a.pce", Licensee("FIRST")}, {"b.pce", "[sql]\nDrop Table Resultat\n" + Licensee("LAST")}});
    server.Put(basePath, archive);
    EXPECT_TRUE(user.Download());
    EXPECT_EQ(user.driver.SelectInt("Select Count(*) From Liste_Coureur Where Nom = 'LAST'"), 1);
    EXPECT_EQ(user.driver.SelectInt("Select Count(*) From Resultat", -1), 0);
    EXPECT_EQ(user.lines.filter("instructions").size(), 1);
    const QString imported = user.folder.filePath("Import/"), before = Tree(imported);
    EXPECT_EQ(QDir(imported).entryList(QDir::Files).join(' '), "a.pce b.pce ondalis-sla.pce.zip");

    const auto expectFailure = [&](const char* line = "Erreur Transfert Fichier !!!") {
        EXPECT_FALSE(user.Download());
        EXPECT_EQ(user.TakeFailures(), line);
        EXPECT_TRUE(Tree(imported) == before && FileBytes(imported + "ondalis-sla.pce.zip") == archive);
    };
    for (const QByteArray& bad : {QByteArray("<html>"),
             QByteArray(),
             QByteArray(archive).replace(40, 4, "harm"),
             Zipped({}),
             Zipped({{"a.pce", ""}}),
             Zipped(QList<ZipEntry>(101, {"a.pce", "x"})),
             Zipped({{"a.pce", "x"}, {"../b.pce", "x"}})}) {
        server.Put(basePath, bad);
        expectFailure();
    }
    server.Put(basePath, Zipped({{"c.pce", Licensee("NEW")}}));
    {
        const FullDisk disk(50);
        expectFailure();
    }
    user.agrees = false;
    expectFailure("Opération annulée ...");
}

TEST(OnlineCommands, DoNotStartTwiceNorHoldTheDatabase)
{
    Organiser user;
    const ScriptedServer server([&](QTcpSocket& client, auto) {
        EXPECT_EQ(user.driver.GetTransactionLevel(), 0);
        EXPECT_FALSE(user.Download());
        client.write("HTTP/1.1 500 No\r\nContent-Length: 0\r\n\r\n");
    });
    profile().Write("Internet", {{"Federation", server.Http()}});
    EXPECT_FALSE(user.Download());
    EXPECT_EQ(server.requests.size(), 1);
}

TEST(OnlineCommands, InstallAnUpdate)
{
    Organiser user;
    const UpdateService service;
    profile().Write("Internet", {{"Mail", "a+b@c"}});
    const QByteArray library = FileBytes(ProgramFolder() + "Trial/TrialUpdate.so");
    service.Offer(Zipped({{"notes", "new"}, {"AutoUpdate.so", library}}));
    EXPECT_TRUE(user.Update()) << qPrintable(user.lines.join('\n'));
    EXPECT_EQ(Tree(user.program.path()), "notes=new+library");
    EXPECT_EQ(QDir(TemporaryFolder()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot).join(' '), "a #.zip");
    EXPECT_TRUE(
        service.WasAsked("/autoUpdate/Download.php?app=ONDALIS&version=12%20%26b&mail=a%2Bb%40c&origin=ORPA ONDALIS"));

    service.Offer({}, R"({"Version":"11.zk"})");
    EXPECT_FALSE(user.Update());
    EXPECT_EQ(user.lines.mid(user.lines.size() - 2).first(), "Version 11.zk à jour ...");
    EXPECT_EQ(user.TakeFailures(), "");
}

TEST(OnlineCommands, LeaveTheProgramAloneWhenAnUpdateIsUnfit)
{
    Organiser user;
    const UpdateService service;
    SaveFile(user.program.filePath("a"), "old");
    const auto expectFailure = [&](const QString& line) {
        EXPECT_FALSE(user.Update());
        EXPECT_EQ(user.TakeFailures(), line);
        EXPECT_EQ(Tree(user.program.path()), "a=old");
        EXPECT_EQ(QDir(TemporaryFolder()).entryList(QDir::Dirs | QDir::NoDotAndDotDot).join(' '), "");
    };
    const char *unfit = "Erreur Connexion sur le site ...",
               *wrongSize = "Erreur Transfert Fichier (taille incorrecte !) : a #.zip !",
               *unreadable = "Erreur ouverture fichier de mise à jour ...",
               *notInstalled = "Erreur lors de la décompression des fichiers ...";
    const QByteArray good = Zipped({{"a", QByteArray(5000, 'x')}});
    for (const auto& [reply, line] : {std::pair("<Version>12</Version>", unfit),
             {R"([{"Version":"12"}])", unfit},
             {R"({"Version":12,"File":"a #.zip","Size":SIZE})", unfit},
             {R"({"Version":"12","File":"a #.zip"})", unfit},
             {R"({"Version":"12","File":"../a #.zip","Size":SIZE})", unfit},
             {R"({"Version":"12","File":"..","Size":SIZE})", unfit},
             {R"({"Version":"12","File":"a #.zip","Size":"SIZE"})", wrongSize},
             {R"({"Version":"12","File":"a #.zip","Size":SIZE0})", wrongSize},
             {R"({"Version":"12","File":"b.zip","Size":SIZE})", "Erreur Transfert Fichier : b.zip !"}}) {
        service.Offer(good, reply);
        expectFailure(line);
        EXPECT_EQ(Tree(TemporaryFolder()), "") << reply;
    }
    for (const auto& [archive, line] : {std::pair(good.chopped(9), unreadable),
             {Zipped({}), unreadable},
             {Zipped({{"a", "new"}, {"../b", "new"}}), unreadable},
             {Zipped({{"b", "new"}, {"a/", ""}}), notInstalled}}) {
        service.Offer(archive);
        expectFailure(line);
    }
    service.Offer(good);
    for (const auto& [room, line] : {std::pair(50, "Erreur Transfert Fichier : a #.zip !"), {1000, notInstalled}}) {
        const FullDisk disk(room);
        expectFailure(line);
    }
    user.agrees = false;
    expectFailure("Opération annulée ...");

    EXPECT_FALSE(CPceFile(user.base).CheckSoftwareUpdate(user.ask, "/proc/sys/", nullptr)); // read-only even for root
    EXPECT_EQ(user.TakeFailures(), "Le dossier du programme est en lecture seule : /proc/sys/");
    const WebServer unknown;
    for (const auto& [address, reason] : {std::pair(service.Http(), "https://"), {unknown.Https(), "certificat"}}) {
        profile().Write("Internet", {{"MiseAJour", address}});
        expectFailure("Connexion sur le site Impossible ...");
        EXPECT_TRUE(user.lines.last().contains(reason)) << qPrintable(user.lines.last());
    }
}
