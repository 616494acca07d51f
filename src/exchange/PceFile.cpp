#include "exchange/PceFile.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "data/OpenDatabase.h"
#include "exchange/Sections.h"
#include "exchange/ZipArchive.h"
#include <QFile>

// ---- Import

bool CPceFile::Import(const QString& path, bool quiet)
{
    const bool isRead = Read(path);
    if (log) log->stays = !isRead || !quiet;
    return isRead;
}

// By whoever has read the question; what came without anybody's choice never is.
bool CPceFile::IsTrusted(const QString& path) const
{
    return !isDownloaded &&
           (CBase::IsUpgradeFile(path) ||
               (mayChangeDatabase &&
                   mayChangeDatabase(
                       "Ce fichier contient des instructions qui modifient la base. Les exécuter ?", "Importation")));
}

bool CPceFile::Read(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        Notify("Le fichier d'Importation ne peut pas être ouvert ! ", "Information Importation", Icon::Error);
        return false;
    }
    if (file.peek(4) == "PK\x03\x04") return ImportArchive(path);
    const QString text = From1252(file.readAll());
    if (text.isEmpty()) { // as on a stick that was pulled out too early
        Log("Importation en cours ...").AddLine("Ce fichier est vide : copiez-le à nouveau.", ProgressLog::Failure);
        return false;
    }
    if (IsBackup(text)) return ImportBackup(text, true);
    isTrusted = NeedsTrust(text) && IsTrusted(path);
    return ImportText(text, path);
}

static QString TextOf(const ZipEntry& entry) { return From1252(entry.bytes); }

bool CPceFile::ImportArchive(const QString& path)
{
    const auto entries = ReadZip(path);
    isTrusted = std::ranges::any_of(entries.value_or(QList<ZipEntry>()), NeedsTrust, TextOf) && IsTrusted(path);
    Log("Importation Multiple (Format Sav) ...").AddLine("Traitement en cours ...");
    log->AddLine("Evénement Importés = 0");
    int done = 0;
    for (const ZipEntry& entry : entries.value_or(QList<ZipEntry>())) {
        const QString text = TextOf(entry);
        if (!(IsBackup(text) ? ImportBackup(text, false) : ImportText(text, entry.name))) continue;
        log->SetLastLine(QString("Evénement Importés = %1").arg(++done));
    }
    const bool isRead = entries && done == entries->size();
    log->AddLine("");
    log->AddLine(isRead ? "Importation Effectuée ..." : "*** Attention Problème Importation ***",
        isRead ? ProgressLog::Success : ProgressLog::Failure);
    return isRead;
}

bool CPceFile::ImportText(const QString& text, const QString& path)
{
    LineReader lines;
    lines.SetText(text);
    PceImport file{base, Log("Importation en cours ..."), lines, path};
    file.isDownloaded = isDownloaded;
    file.isTrusted = isTrusted;
    file.onCompetition = onCompetition;
    bool isRead = true;
    while (isRead && !lines.AtEnd()) isRead = file.ReadSection();
    isRead = file.End() && isRead;

    if (file.hasSkipped) log->AddLine("Les instructions qui modifient la base n'ont pas été exécutées.");
    log->AddLine("");
    if (isRead && !file.completed.isEmpty())
        log->AddLine("Données ajoutées à la course " + file.completed + ".", ProgressLog::Success);
    if (isRead) log->AddLine("Traitement Importation Achevée ...", ProgressLog::Success);
    else LogInterruption();
    return isRead;
}

// ---- Export

QString CPceFile::ExportedPath(const QString& path)
{
    return path.section('/', -1).contains(".pce", Qt::CaseInsensitive) ? path : path + ".pce";
}

bool CPceFile::Export(const QString& path, bool withPoints)
{
    const QString name = ExportedPath(path);
    Log("Exportation en cours ...");
    if (base.GetIdEvenement() < 0) {
        log->AddLine("Aucune Course Sélectionnée ! ", ProgressLog::Failure);
        return false;
    }
    const Reading reading(base.driver);
    base.InitCurrentEvent();

    LineWriter lines;
    log->AddLine("Exportation de l'En-tête ...");
    WriteHeader(lines, base);
    log->AddLine("Exportation des spécificités ...");
    WriteSettings(lines, base);
    log->AddLine("Exportation des resultats ...");
    WriteResults(lines, base, withPoints);
    if (base.GetCodeActivite() == "FRE") log->AddLine("Exportation des runs ...");
    WriteFreestyleRuns(lines, base);
    log->AddLine("Exportation des officiels ...");
    WriteOfficials(lines, base);
    WriteDetails(lines, base);
    // A lost connection must not replace a good file by half a competition.
    if (!reading.IsWhole()) {
        log->AddLine(DescribeFailure(base, "Rien n'a été exporté"), ProgressLog::Failure);
        return false;
    }
    if (!lines.Save(name)) {
        log->AddLine("Le fichier d'Exportation ne peut pas être créé ! " + name, ProgressLog::Failure);
        return false;
    }
    log->AddLine("Exportation terminée.", ProgressLog::Success);
    log->AddLine(" ");
    log->AddLine("Fichier P.C.E. '" + name + "' créé.", ProgressLog::Success);
    if (base.GetCodeActivite().startsWith("CHA"))
        log->AddLine("Les épreuves du challenge et leurs points n'y sont pas : seule la sauvegarde les contient.",
            ProgressLog::Warning);
    return true;
}
