// What CPceFile does over the network.
#include "core/Folders.h"
#include "core/Profile.h"
#include "core/Version.h"
#include "exchange/online/FtpClient.h"
#include "exchange/online/HttpDownloadHelper.h"
#include "exchange/online/SoftwareUpdate.h"
#include "exchange/online/Unpack.h"
#include "exchange/PceFile.h"
#include <QDir>
#include <QElapsedTimer>
#include <QLibrary>
#include <QSaveFile>
#include <QScopedValueRollback>
#include <QScopeGuard>
#include <QTemporaryFile>
#include <QUrl>

static constexpr const char *cancelled = "Opération annulée ...", *transferFailed = "Erreur Transfert Fichier !!!",
                            *unpackingFailed = "Erreur lors de la décompression des fichiers ...",
                            *questionCaption = "Information Téléchargement";

// Ends the log: the reason, when one is known, and one line in the error colours.
static bool Fail(ProgressLog& log, const QString& line, const QString& reason = {})
{
    if (!reason.isEmpty()) log.AddLine(reason);
    log.AddLine(line, ProgressLog::Failure);
    return false;
}

// ---- Settings

static bool HasSetting(ProgressLog& log, const QString& what, const QString& section, const QString& key)
{
    return !profile().Text(section, key).isEmpty() ||
           Fail(log, what + " manque dans " + profile().Path() + " : section [" + section + "], clé " + key + '.');
}

// With its scheme, and ready to take a path.
static QString SiteAddress(const QString& key, const QString& usualScheme)
{
    QString address = profile().Text("Internet", key);
    while (address.endsWith('/')) address.chop(1);
    return address.contains("://") ? address : usualScheme + "://" + address;
}

static HttpDownloadHelper Downloader(Patience patience)
{
    return {.agent = profile().Text("Internet", "Agent", "ONDALIS"), .patience = patience};
}

// Says each setting that is missing.
static std::optional<FtpLogon> LogonFor(const QString& activity, ProgressLog& log)
{
    const FtpLogon logon{.host = profile().Text("FTP", "Serveur"),
        .port = profile().Number("FTP", "Port", 21),
        .user = profile().Text("FTP", "Compte" + activity),
        .password = profile().Text("FTP", "MotDePasse" + activity)};
    const bool isRanked = QStringList{"SLA", "DES", "MAR", "MER", "FRE"}.contains(activity);
    if (!isRanked || logon.user.isEmpty() || logon.password.isEmpty()) Fail(log, "Identification impossible !");
    if (!isRanked) return {};
    bool isComplete = HasSetting(log, "Le compte", "FTP", "Compte" + activity);
    isComplete &= HasSetting(log, "Le mot de passe", "FTP", "MotDePasse" + activity);
    isComplete &= HasSetting(log, "L'adresse du serveur", "FTP", "Serveur");
    return isComplete ? std::optional(logon) : std::nullopt;
}

// ---- Results

static QString StampedName(const QFileInfo& file, const QDateTime& now)
{
    const QString stem = file.completeBaseName();
    return stem + now.toString("_yyyyMMdd_HH'h'mm") + file.fileName().mid(stem.size());
}

bool CPceFile::TransferResultsFtp(const QString& path, const QStringList& documents, const Clock& clock)
{
    static bool isRunning = false;
    if (isRunning) return false;
    const QScopedValueRollback running(isRunning, true);

    const QString activity = base.GetCodeActivite(); // the base may go with its window during a wait
    Log("Exportation en cours ...").AddLine("Début du Transfert F.T.P. ...");
    log->AddLine("Connection à Internet ....");
    const QString remoteName = StampedName(QFileInfo(path), clock());
    const auto logon = LogonFor(activity, *log);
    if (!logon) return false;
    FtpClient ftp(patience);
    if (!ftp.LogOn(*logon)) return Fail(*log, ftp.GetReplyText());
    log->AddLine(" ");
    log->AddLine("Connecté à Internet");

    bool isWhole = true;
    const auto send = [&](const QString& file, const QString& name, bool standsApart) {
        log->AddLine("Début de transfert du fichier : " + name + " vers le site de la O.R.P.A.");
        const bool isSent = ftp.TransferFile(name, file, FtpClient::Active, FtpClient::Upload);
        isWhole = isWhole && isSent;
        if (standsApart) log->AddLine(" ");
        log->AddLine(
            ">> " + name + " (" + ftp.GetReplyText() + ')', isSent ? ProgressLog::Plain : ProgressLog::Failure);
        if (standsApart) log->AddLine(" ");
    };
    send(path, remoteName, true);
    for (const QString& document : documents) send(document, QFileInfo(document).fileName(), false);
    ftp.Quit();
    log->AddLine(" ");
    if (!isWhole) return Fail(*log, transferFailed);
    log->AddLine("TRANSFERT FTP OK ...", ProgressLog::Success);
    log->AddLine(" ");
    return true;
}

// ---- The federation's base

static bool MayHoldBase(const QList<ZipEntry>& entries)
{
    constexpr int most = 100; // while they are written, no impulse is read
    return entries.size() <= most && CanUnpack(entries) &&
           !std::ranges::all_of(entries, &QByteArray::isEmpty, &ZipEntry::bytes);
}

// The earlier archive stays unless the new one can be unpacked.
static std::optional<QList<ZipEntry>> FetchArchive(HttpDownloadHelper& http, const QString& url, const QString& path)
{
    QTemporaryFile fetched(path);
    if (!fetched.open() || !http.DownloadToFile(url, fetched, largestArchive) || !fetched.flush()) return {};
    auto entries = ReadZip(fetched.fileName());
    if (!entries || !MayHoldBase(*entries)) {
        http.failure = "Le fichier reçu n'est pas une archive utilisable";
        return {};
    }
    return fetched.seek(0) && SaveFile(path, fetched.readAll()) ? entries : std::nullopt;
}

// The path of the file to import; empty after a failure, which was said.
static QString FetchBase(ProgressLog& log, HttpDownloadHelper http)
{
    const QString name = "ondalis-sla.pce.zip", folder = HomeFolder() + "Import/";
    log.AddLine("Transfert du fichier " + name + " en local ...");
    QDir().mkpath(folder);
    const QString url = SiteAddress("Federation", "http") + "/eau_vive/slalom/classement/" + name;
    const auto entries = FetchArchive(http, url, folder + name);
    if (!entries) {
        Fail(log, transferFailed, http.failure);
        return {};
    }
    log.AddLine("Transfert du Fichier " + folder + name + " ok ...");
    log.AddLine("Décompression du Fichier ...");
    auto files = Unpack(*entries, folder);
    if (!files) {
        Fail(log, unpackingFailed);
        return {};
    }
    files->removeIf([](const QString& path) { return path.endsWith('/'); });
    log.AddLine("Décompression du Fichier " + folder + files->last() + " Ok ...");
    return folder + files->last();
}

bool CPceFile::DownloadFederationBase(const Question& ask)
{
    static bool isRunning = false;
    if (isRunning) return false;
    const QScopedValueRollback running(isRunning, true);

    Log("Téléchargement de la base ORPA depuis Internet ...");
    if (!HasSetting(*log, "L'adresse de la fédération", "Internet", "Federation")) return false;
    if (!ask("Confirmation du Téléchargement de la base ?", questionCaption)) return Fail(*log, cancelled);
    const QString path = FetchBase(*log, Downloader(patience));
    const QScopedValueRollback downloaded(isDownloaded, true);
    return !path.isEmpty() && Import(path);
}

// ---- A newer program

static QString Encoded(const QString& value) { return QUrl::toPercentEncoding(value); }

// Into the temporary folder.
static bool FetchUpdate(ProgressLog& log, HttpDownloadHelper& http, const QString& service, const UpdateOffer& offer)
{
    QString ignored;
    http.DownloadToText(service + "Download.php?app=ONDALIS&version=" + Encoded(offer.version) +
                            "&mail=" + Encoded(profile().Text("Internet", "Mail")) + "&origin=ORPA",
        ignored);

    QSaveFile file(TemporaryFolder() + offer.file);
    log.AddLine("Transfert du Fichier " + file.fileName() + " en cours ...");
    const QString failed = "Erreur Transfert Fichier : " + offer.file + " !";
    if (!file.open(QIODevice::WriteOnly)) return Fail(log, failed, file.errorString());
    const bool isFetched = http.DownloadToFile(service + "Data/" + Encoded(offer.file), file, *offer.size);
    if (file.pos() > offer.size || (isFetched && file.pos() < offer.size))
        return Fail(log, "Erreur Transfert Fichier (taille incorrecte !) : " + offer.file + " !");
    if (!isFetched || !file.flush() || !file.commit()) return Fail(log, failed, http.failure);
    log.AddLine("Transfert du Fichier " + file.fileName() + " Ok ...", ProgressLog::Success);
    return true;
}

bool CPceFile::CheckSoftwareUpdate(const Question& ask, const QString& programFolder, QWidget* owner)
{
    static bool isRunning = false;
    if (isRunning) return false;
    const QScopedValueRollback running(isRunning, true);

    Log("Mise à Jour Automatique ...");
    if (!HasSetting(*log, "L'adresse des mises à jour", "Internet", "MiseAJour")) return false;
    if (!QFileInfo(programFolder).isWritable())
        return Fail(*log, "Le dossier du programme est en lecture seule : " + programFolder);
    const QString service = SiteAddress("MiseAJour", "https") + "/autoUpdate/";
    const QString unreachable = "Connexion sur le site Impossible ...", unfit = "Erreur Connexion sur le site ...";
    if (!service.startsWith("https://", Qt::CaseInsensitive)) // what comes from there is run
        return Fail(*log, unreachable, "Une mise à jour ne se télécharge que par une adresse https://");

    HttpDownloadHelper http = Downloader(patience);
    QString reply;
    if (!http.DownloadToText(service + "Version.php?app=ONDALIS", reply)) return Fail(*log, unreachable, http.failure);
    const auto offer = ReadUpdateOffer(reply);
    if (!offer) return Fail(*log, unfit);
    if (!IsNewerVersion(offer->version, ProgramVersion())) {
        log->AddLine("Version " + ProgramVersion() + " à jour ...", ProgressLog::Success);
        log->AddLine("Il n'y a pas de version plus récente disponible ...", ProgressLog::Success);
        return false;
    }
    if (offer->file.isEmpty() || !offer->size) return Fail(*log, unfit);
    if (!ask("La version " + offer->version + " plus récente est en ligne !\nVoulez vous l'installer ?",
            questionCaption))
        return Fail(*log, cancelled);
    return FetchUpdate(*log, http, service, *offer) &&
           InstallUpdate(TemporaryFolder() + offer->file, programFolder, owner);
}

bool CPceFile::InstallUpdate(const QString& archive, const QString& programFolder, QWidget* owner)
{
    log->AddLine("Décompression du Fichier " + archive + " en cours ...");
    const auto entries = ReadZip(archive);
    if (!entries || !CanUnpack(*entries)) return Fail(*log, "Erreur ouverture fichier de mise à jour ...");

    QElapsedTimer sinceStart;
    sinceStart.start();
    const QString folder = TemporaryFolder() + "autoUpdate" + QString::number(sinceStart.msecsSinceReference());
    const auto removal = qScopeGuard([&] { DeleteFolderTree(folder); });
    const auto names = Unpack(*entries, folder);
    if (!names) return Fail(*log, unpackingFailed);
    RunUpdateLibrary(folder, owner); // the update goes on whatever it answers
    if (!ApplyUpdate(folder + '/', *names, programFolder)) return Fail(*log, unpackingFailed);
    log->AddLine("Téléchargement effectué avec succès ...", ProgressLog::Success);
    return true;
}

bool CPceFile::RunUpdateLibrary(const QString& folder, QWidget* owner)
{
    const QFileInfoList found = QDir(folder).entryInfoList({updateLibrary}, QDir::Files); // in any letter case
    if (found.isEmpty()) return false;
    QLibrary library(found.first().filePath());
    const auto run = reinterpret_cast<int (*)(const char*, QWidget*)>(library.resolve("autoUpdate"));
    const bool hasRun = run && run(QFile::encodeName(folder).constData(), owner) == 0;
    library.unload();
    return hasRun;
}
