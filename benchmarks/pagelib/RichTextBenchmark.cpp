// Two hundred pages of formatted text as a PDF, beside Qt's own document; and twice as many.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <QPdfWriter>
#include <QTemporaryDir>
#include <QTextDocument>

namespace {

constexpr int nbParagraphs = 2400;

QString Paragraphs(int count, const char* bold, const char* plain, const char* end)
{
    const QString sentence =
        QString("Le parcours comptait %1vingt-deux portes%2, dont six a remonter. ").arg(bold, plain);
    return (sentence.repeated(8) + end).repeated(count);
}

void WriteRichText(const QByteArray& rtf, const QString& path)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    TyxSetEmbedAllFonts(doc, 1); // as Qt does
    TyxSetSubsetAllFonts(doc, 1);
    TyxWriteRTF(doc, TYX_OUT_LEFT, TYX_OUT_TOP, TYX_OUT_RIGHT, TYX_FREE, rtf);
    Require(TyxGetPageCount(doc) > 180 && TyxWriteDoc(doc, qPrintable(path)) && TyxCloseDoc(doc), "writing the PDF");
}

}

void Measure()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.pdf"), html = "<p>" + Paragraphs(nbParagraphs, "<b>", "</b>", "</p><p>");
    const QByteArray rtf = Paragraphs(nbParagraphs, "{\\b ", "}", "\\par ").toLatin1(), twice = rtf + rtf;
    const auto ours = [&] { WriteRichText(rtf, path); };
    const auto withQt = [&] {
        QTextDocument document;
        document.setDefaultFont(QFont("Arial", 10));
        document.setDefaultStyleSheet("p { margin: 0 }");
        document.setHtml(html);
        QPdfWriter writer(path);
        document.print(&writer);
    };
    Compare("200 pages of rich text as a PDF", ours, withQt, Ratio(1 / 3.0));
    Compare("twice that text", [&] { WriteRichText(twice, path); }, ours, Ratio(2.2));
}
