#include "Judges.h"
#include "pagelib/api/Call.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/export/PageLoop.h"
#include "Sample.h"
#include <gtest/gtest.h>
#include <QImage>
#include <QPainter>

namespace tyx {
namespace {

constexpr int dpi = 144;

QImage Painted(DocData& document, const TyxPage& page, QSize size)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(dpi / 72, -dpi / 72); // a PDF's pages begin one point inside
    DalWin device(painter);
    device.SetDpi(dpi, dpi);
    WYSIWYG context(&document, device, {});
    for (const auto& object : page.objects) object->Draw(context, nullptr);
    return image;
}

/// The largest difference in a colour, from 0 to 255, between squares of 4 mm.
int Difference(const QImage& a, const QImage& b)
{
    const auto coarse = [](const QImage& image) {
        return image.scaled(image.size() / 23, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_RGB32);
    };
    const QImage first = coarse(a), second = coarse(b);
    int largest = 0;
    for (qsizetype i = 0; i < first.sizeInBytes(); ++i)
        largest = std::max(largest, std::abs(first.bits()[i] - second.bits()[i]));
    return largest;
}

TEST(Sample, IsPaintedAsItsPdfLooks)
{
    ASSERT_TRUE(EnsureApplication());
    Judges judges;
    const TyxHandle doc = TyxOpenDoc(nullptr, "Sample", 0);
    DrawSample(doc);
    TyxSetEmbedAllFonts(doc, 1);
    ASSERT_TRUE(TyxWriteDoc(doc, judges.Path("a.pdf").c_str()));
    ASSERT_EQ(judges.Run("pdftoppm -r " + std::to_string(dpi) + " a.pdf page").output, "");

    int number = 0;
    OnDocument(doc, [&](DocData& document) {
        return ForEachPage(document, {}, [&](const TyxPage& page, bool) {
            const QImage printed(QString::fromStdString(judges.Path("page-" + std::to_string(++number) + ".ppm")));
            EXPECT_LT(Difference(Painted(document, page, printed.size()), printed), 45) << "page " << number;
            return TyxError::None;
        });
    });
    EXPECT_EQ(number, 3);
    TyxCloseDoc(doc);
}

}
}
