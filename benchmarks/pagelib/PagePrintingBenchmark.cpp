// A long table printed to a file, beside Qt's own writer.
#include "Bench.h"
#include "pagelib/tyx.h"
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>

namespace {

constexpr int pageCount = 1000, cellsOnAPage = 600;

QRectF PlaceOf(int cell) { return {2 + cell % 10 * 1.7, 2 + cell / 10 * 0.42, 1.7, 0.42}; } // cm

void PrintWithQt(const QString& path)
{
    QPdfWriter writer(path);
    writer.setResolution(2540);
    QPainter painter(&writer);
    painter.setFont(QFont("Arial", 8));
    for (int page = 0; page < pageCount; ++page) {
        if (page > 0) writer.newPage();
        for (int cell = 0; cell < cellsOnAPage; ++cell) {
            const QRectF place = QTransform::fromScale(1000, 1000).mapRect(PlaceOf(cell));
            painter.drawRect(place);
            painter.drawText(place.bottomLeft(), QString::number(page * cell));
        }
    }
}

}

void Measure()
{
    const QTemporaryDir folder;
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    TyxSetFont(doc, "Arial", 8);
    for (int page = 0; page < pageCount; ++page) {
        if (page > 0) TyxPageBreak(doc);
        for (int cell = 0; cell < cellsOnAPage; ++cell) {
            const QRectF place = PlaceOf(cell);
            TyxWriteBox(
                doc, place.left(), place.top(), place.right(), place.bottom(), std::to_string(page * cell).c_str());
        }
    }
    TyxSetDevToFile(doc, 1);
    TyxSetDevFileName(doc, qPrintable(folder.filePath("ours.pdf")));
    Compare(
        "1,000 pages of 600 framed cells printed to a file, beside QPdfWriter",
        [&] { Require(TyxPrintDoc(doc, 0), "printing"); },
        [&] { PrintWithQt(folder.filePath("qt.pdf")); },
        Ratio(1.5));
    TyxCloseDoc(doc);
}
