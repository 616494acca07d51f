#include "report/output/DocumentFiles.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "report/drawing/PictureFile.h"
#include "report/output/ArvReportEnv.h"
#include "report/output/DocumentTable.h"
#include "report/output/PdfWriter.h"
#include "report/output/XhtmlWriter.h"
#include "report/ReportDocument.h"

static bool Store(const QString& path, const std::optional<QByteArray>& bytes, const QString& whyNone = {})
{
    if (bytes && SaveFile(path, *bytes)) return true;
    Notify("Création du fichier " + path + " Impossible ! " + (bytes ? "" : '\n' + whyNone), "Erreur", Icon::Error);
    return false;
}

static QString WhyMissing(const QString& picture)
{
    return "Le fichier " + picture +
           (FindFile(picture).isEmpty()           ? " n'existe pas !"
               : PictureFile::IsTooLarge(picture) ? " est une image trop grande !"
                                                  : " n'est pas une image lisible !");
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

static bool StoreSpreadsheet(const QString& path, const TextRows& rows, const RowAlignments& alignments)
{
    return Store(path, Spreadsheet(rows, alignments), "Le document a trop de lignes ou de colonnes pour ce format.");
}

bool WriteXls(const ReportDocument& document, const QString& path)
{
    RowAlignments alignments;
    const TextRows rows = DocumentTable(document, {}, &alignments);
    return StoreSpreadsheet(path, rows, alignments);
}

bool SaveDocument(const ReportDocument& document, const QString& path)
{
    for (const char* page : {".html", ".htm"})
        if (path.endsWith(page, Qt::CaseInsensitive)) return WriteXhtml(document, path);
    if (path.endsWith(".xls", Qt::CaseInsensitive)) return WriteXls(document, path);
    return WritePdf(document, path);
}

// ---- Exports

static QByteArray SeparatedText(const TextRows& rows, QChar separator)
{
    QString text;
    for (QStringList cells : rows) {
        for (QString& cell : cells)
            if (cell.contains(separator) || cell.contains('"')) cell = '"' + cell.replace('"', "\"\"") + '"';
        text += cells.join(separator) + "\r\n";
    }
    return To1252(text);
}

// Where the page broke a cell into lines is nothing to the reader of a table.
static TextRows ExportedRows(const ReportDocument& document, const QStringList& sections, RowAlignments& alignments)
{
    static const QRegularExpression lineBreak(R"( *[\r\n]+ *)");
    const auto isWanted = [&](const QString& section) {
        return sections.isEmpty() || sections.contains(section, Qt::CaseInsensitive);
    };
    TextRows rows = DocumentTable(document, isWanted, &alignments);
    for (QStringList& cells : rows)
        for (QString& cell : cells) cell = cell.replace(lineBreak, " ").trimmed();
    return rows;
}

bool ExportDocument(const ReportDocument& document, const CArvReportEnv& environment)
{
    const QString& path = environment.outputFile;
    RowAlignments alignments;
    const TextRows rows = ExportedRows(document, environment.sections, alignments);
    if (rows.isEmpty()) {
        Notify("Aucune ligne à exporter : le fichier " + path + " n'a pas été écrit.", "Edition", Icon::Warning);
        return false;
    }
    const bool isWritten = environment.outputKind == CArvReportEnv::Excel ? StoreSpreadsheet(path, rows, alignments)
                           : environment.outputKind == CArvReportEnv::Html
                               ? Store(path, MakeXhtmlTable(rows, document.title))
                               : Store(path, SeparatedText(rows, environment.separator));
    if (isWritten) Notify("Fichier créé : " + path, "Edition");
    return isWritten;
}
