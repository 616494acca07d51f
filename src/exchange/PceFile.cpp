#include "exchange/PceFile.h"
#include "core/Notify.h"
#include "exchange/Sections.h"

bool CPceFile::Import(const QString& path, bool quiet)
{
    LineReader lines;
    if (!lines.Open(path)) {
        Notify("Le fichier d'Importation ne peut pas être ouvert ! ", "Information Importation", Icon::Error);
        return false;
    }
    (void)quiet;
    PceImport file{base, Log("Importation en cours ..."), lines, path};
    file.isDownloaded = isDownloaded;
    file.onCompetition = onCompetition;
    bool isRead = true;
    while (isRead && !lines.AtEnd()) isRead = file.ReadSection();
    base.driver.FlushTables();

    log->AddLine("");
    if (isRead) log->AddLine("Traitement Importation Achevée ...", ProgressLog::Success);
    else {
        log->AddLine("*** Attention Problème Importation ***", ProgressLog::Failure);
        log->AddLine("Traitement interrompu ! ", ProgressLog::Failure);
    }
    log->AddLine("");
    return isRead;
}

bool CPceFile::Export(const QString& path, bool isExchange, bool withPoints)
{
    (void)isExchange;
    QString name = path;
    const qsizetype folder = path.lastIndexOf('/') + 1;
    if (!path.mid(folder).contains(".pce", Qt::CaseInsensitive)) name += ".pce";
    Log("Exportation en cours ...");
    base.InitCurrentEvent();

    LineWriter lines;
    log->AddLine("Exportation de l'Entete ...");
    WriteHeader(lines, base);
    log->AddLine("Exportation des spécificités ...");
    WriteSettings(lines, base);
    log->AddLine("Exportation des resultats ...");
    WriteResults(lines, base, withPoints);
    WriteFreestyleRuns(lines, base);
    log->AddLine("Exportation des officiels ...");
    WriteOfficials(lines, base);
    if (!lines.Save(name)) {
        log->AddLine("Le fichier d'Exportation ne peut pas être créé ! " + name, ProgressLog::Failure);
        return false;
    }
    log->AddLine("Exportation terminée.", ProgressLog::Success);
    log->AddLine(" ");
    log->AddLine("Fichier P.C.E. '" + name + "' créé.", ProgressLog::Success);
    log->AddLine(" ");
    return true;
}
