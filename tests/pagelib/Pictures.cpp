#include "Pictures.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/pictures/OffscreenDib.h"
#include <gtest/gtest.h>

using namespace tyx;

std::string Pictures::Make(const std::string& target, const std::string& options) const
{
    const Verdict made = Run(
        "MAGICK_THREAD_LIMIT=1 convert -size 32x16 \\( xc:red xc:lime +append \\) \\( xc:blue xc:yellow +append \\) "
        "-append +repage -depth 8 " +
        options + ' ' + target);
    EXPECT_EQ(made.status, 0) << target << made.output;
    return Path(target.substr(target.find(':') + 1));
}

QImage Pictures::PdfPage(TyxHandle doc, int dpi, int page) const
{
    std::remove(Path("a.pdf").c_str()); // replacing a file waits for the disk
    EXPECT_TRUE(TyxWriteDoc(doc, Path("a.pdf").c_str()));
    EXPECT_EQ(FaultsOfPdf("a.pdf"), "");
    EXPECT_EQ(
        Run("pdftoppm -singlefile -f " + std::to_string(page) + " -r " + std::to_string(dpi) + " a.pdf page").output,
        "");
    return QImage::fromData(QByteArray::fromStdString(Get("page.ppm")));
}

QImage PaintedPage(const HostDocument& doc, int dpi, bool printing)
{
    const TyxPage& page = doc.Data().layout.GetPage();
    const Size size{Rescaled(page.size.width, dpi, unitsPerInch), Rescaled(page.size.height, dpi, unitsPerInch)};
    const auto paint = [&](DalWin& device) {
        WYSIWYG context(&doc.Data(), device, {.printing = printing});
        for (const auto& object : page.objects) object->Draw(context);
    };
    return PaintOffscreenDib(size, dpi, dpi, 24, paint).ToImage();
}

std::string Quarters(const QImage& page, int dpi, const QRectF& area)
{
    std::string letters;
    for (const double y : {0.25, 0.75})
        for (const double x : {0.25, 0.75}) {
            const QPointF place = area.topLeft() + QPointF(x * area.width(), y * area.height());
            const QRgb color = page.pixel((place * dpi / 2.54).toPoint());
            int index = 0;
            for (const int part : {qBlue(color), qGreen(color), qRed(color)})
                index = index * 2 + (part > 160 ? 1 : part < 96 ? 0 : 8);
            letters += index < 8 ? "KRGYBMCW"[index] : '?';
        }
    return letters;
}

std::string PackedDib(const std::string& bmpFile) { return bmpFile.substr(14); }

TyxStream StreamOf(TyxHandle doc, std::string_view bytes)
{
    const TyxStream stream = TyxCreateMemoryStream(doc, 0);
    TyxStreamWrite(stream, bytes.data(), int(bytes.size()));
    return stream;
}
