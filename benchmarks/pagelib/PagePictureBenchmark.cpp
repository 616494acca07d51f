// A page of framed cells as a PNG, beside poppler's of its PDF.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <QProcess>
#include <QTemporaryDir>

void Measure()
{
    const QTemporaryDir folder;
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    TyxSetFont(doc, "Arial", 8);
    TyxSetEmbedAllFonts(doc, 1);
    for (int cell = 0; cell < 600; ++cell)
        TyxWriteBox(doc, 2 + cell % 10 * 1.7, 2 + cell / 10 * 0.42, -1.7, -0.42, std::to_string(cell * 7919).c_str());
    TyxSetPictureDefaultDPI(doc, 300, 300);
    Require(TyxWriteDoc(doc, qPrintable(folder.filePath("a.pdf"))), "writing the PDF");

    const QStringList arguments{"-png", "-r", "300", folder.filePath("a.pdf"), folder.filePath("poppler")};
    Compare(
        "an A4 page as PNG at 300 dpi, beside pdftoppm",
        [&] { Require(TyxPictureExportPage(doc, qPrintable(folder.filePath("a.png")), 1), "writing the picture"); },
        [&] { Require(QProcess::execute("pdftoppm", arguments) == 0, "pdftoppm"); },
        Ratio(1));
    TyxCloseDoc(doc);
}
