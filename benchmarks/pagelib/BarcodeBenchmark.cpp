// The encoders beside libzint, and a PDF of labels beside libzint with Qt's own writer.
#include "Bench.h"
#include "pagelib/barcode/linear/Symbologies.h"
#include "pagelib/barcode/symbols/AztecEncoder.h"
#include "pagelib/barcode/symbols/DataMatrixEcc200.h"
#include "pagelib/barcode/symbols/Pdf417Encoder.h"
#include "pagelib/tyx.h"
#include <QFileInfo>
#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <zint.h>

namespace {

constexpr int labels = 10000, labelsOnAPage = 20;

class Zint {
public:
    explicit Zint(int symbology) { symbol->symbology = symbology; }

    bool Encode(const std::string& text)
    {
        ZBarcode_Clear(symbol.get());
        symbol->option_1 = -1;
        symbol->option_2 = 0;
        return ZBarcode_Encode(symbol.get(), reinterpret_cast<const unsigned char*>(text.data()), int(text.size())) <
               ZINT_ERROR;
    }

    /// A rectangle for each run of dark modules.
    void Paint(QPainter& painter, const QRect& area) const
    {
        const int width = area.width() / symbol->width, height = area.height() / symbol->rows;
        for (int row = 0; row < symbol->rows; ++row)
            for (int column = 0; column < symbol->width; ++column) {
                const int first = column;
                while (column < symbol->width && symbol->encoded_data[row][column / 8] >> column % 8 & 1) ++column;
                if (column > first)
                    painter.fillRect(
                        area.x() + first * width, area.y() + row * height, (column - first) * width, height, Qt::black);
            }
    }

private:
    std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol{ZBarcode_Create(), ZBarcode_Delete};
};

std::string TextOfLength(std::size_t length)
{
    std::string text;
    for (int bib = 101; text.size() < length; ++bib)
        text += "Bib " + std::to_string(bib) + " DUPONT Camille, K1D 1:" + std::to_string(bib * 7919 % 6000) + "; ";
    return text.substr(0, length);
}

void CompareEncoder(const QString& name, int symbology, std::size_t nearCapacity, auto encode)
{
    Zint zint(symbology);
    for (const std::size_t length : {std::size_t(20), nearCapacity}) {
        const std::string text = TextOfLength(length);
        const int rounds = length < 100 ? 2000 : 50;
        const auto repeated = [=](auto once) {
            return [=] {
                for (int i = 0; i < rounds; ++i) Require(bool(once()), "encoding");
            };
        };
        Compare(QString("%1 x %2 of %3 characters, beside libzint").arg(rounds).arg(name).arg(length),
            repeated([&] { return encode(text); }),
            repeated([&] { return zint.Encode(text); }),
            Ratio(1));
    }
}

std::string CodeOf(int label) { return "FR-" + std::to_string(20240000 + 37 * label); }
std::string ContentOf(int label) { return CodeOf(label) + " DUPONT Camille K1D"; }
QPoint PlaceOf(int label) { return {1500 + label % 2 * 9500, 1500 + label % labelsOnAPage / 2 * 2600}; } // 1/100 mm

void WriteLabels(const QString& path)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    TyxNoPen(doc);
    TyxSetBarcodeMainTextParms(doc, TYX_BARTEXT_NONE);
    for (int label = 0; label < labels; ++label) {
        if (label > 0 && label % labelsOnAPage == 0) TyxPageBreak(doc);
        const QPointF place = QPointF(PlaceOf(label)) / 1000;
        TyxBarcode(doc, place.x(), place.y(), -5, -2, TYX_BARCODE_CODE128, CodeOf(label).c_str(), nullptr);
        TyxDataMatrix(doc, place.x() + 6, place.y(), -2, -2, ContentOf(label).c_str());
    }
    Require(TyxWriteDoc(doc, qPrintable(path)) && TyxCloseDoc(doc), "writing the PDF");
}

void WriteLabelsWithQt(const QString& path)
{
    QPdfWriter writer(path);
    writer.setResolution(2540);
    QPainter painter(&writer);
    Zint code(BARCODE_CODE128), matrix(BARCODE_DATAMATRIX);
    for (int label = 0; label < labels; ++label) {
        if (label > 0 && label % labelsOnAPage == 0) writer.newPage();
        Require(code.Encode(CodeOf(label)) && matrix.Encode(ContentOf(label)), "encoding");
        code.Paint(painter, {PlaceOf(label), QSize(5000, 2000)});
        matrix.Paint(painter, {PlaceOf(label) + QPoint(6000, 0), QSize(2000, 2000)});
    }
}

}

void Measure()
{
    using namespace tyx;
    using Text = const std::string&;
    CompareEncoder(
        "Code 128", BARCODE_CODE128, 56, [](Text text) { return EncodeBars({text, BarcodeSymbology::Code128}); });
    CompareEncoder("Data Matrix", BARCODE_DATAMATRIX, 1600, [](Text text) { return EncodeDataMatrixEcc200(text); });
    CompareEncoder("PDF417", BARCODE_PDF417, 1000, [](Text text) { return EncodePDF417(text); });
    CompareEncoder("Aztec", BARCODE_AZTEC, 2300, [](Text text) { return EncodeAztec(text); });

    const QTemporaryDir folder;
    const QString ours = folder.filePath("ours.pdf"), theirs = folder.filePath("qt.pdf");
    Compare(
        "10,000 labels as PDF, beside libzint with QPdfWriter",
        [&] { WriteLabels(ours); },
        [&] { WriteLabelsWithQt(theirs); },
        Ratio(1));
    Report({"10,000 labels, the size of the PDF", QFileInfo(ours).size() / 1e6, QFileInfo(theirs).size() / 1e6, "MB"},
        Ratio(1));
}
