#include "report/output/DocumentFiles.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "report/output/DocumentTable.h"
#include "report/output/PdfWriter.h"
#include "report/output/XhtmlWriter.h"

static bool Store(const QString& path, const std::optional<QByteArray>& bytes, const QString& whyNone = {})
{
    if (bytes && SaveFile(path, *bytes)) return true;
    Notify("Création du fichier " + path + " Impossible ! " + (bytes ? "" : '\n' + whyNone), "Erreur", Icon::Error);
    return false;
}

static QString WhyMissing(const QString& picture)
{
    return "Le fichier " + picture +
           (FindFile(picture).isEmpty() ? " n'existe pas !" : " n'est pas une image lisible !");
}

bool WritePdf(const ReportDocument& document, const QString& path)
{
    const PdfResult pdf = MakePdf(document);
    if (!Store(path, pdf.bytes, pdf.error)) return false;
    QStringList lacks;
    for (const QString& picture : pdf.missingPictures) lacks << WhyMissing(picture);
    if (!lacks.isEmpty()) Notify(lacks.mid(0, 10).join('\n'), "Erreur Génération PDF", Icon::Warning);
    return true;
}

bool WriteXhtml(const ReportDocument& document, const QString& path) { return Store(path, MakeXhtml(document, path)); }

bool WriteXls(const ReportDocument& document, const QString& path)
{
    return Store(
        path, Spreadsheet(DocumentTable(document)), "Le document a trop de lignes ou de colonnes pour ce format.");
}

bool SaveDocument(const ReportDocument& document, const QString& path)
{
    if (path.endsWith(".html", Qt::CaseInsensitive)) return WriteXhtml(document, path);
    if (path.endsWith(".xls", Qt::CaseInsensitive)) return WriteXls(document, path);
    return WritePdf(document, path);
}
