#include "Judges.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalWin.h"
#include "Sample.h"
#include <gtest/gtest.h>
#include <QPainter>
#include <random>

using namespace tyx;

namespace {

constexpr int dpi = 254; // ten pixels are a millimetre

QImage Painted(TyxHandle doc, QSize size)
{
    auto& document = dynamic_cast<DocData&>(*HandleTarget::Find(doc).target);
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // A PDF's page is a whole number of points high, and begins one point from its lower left corner.
    const double height = document.layout.GetPage().size.height * 72.0 / unitsPerInch;
    painter.translate(qRound(dpi / 72.0), qRound((std::round(height) - height - 1) * dpi / 72));
    DalWin device(painter);
    WYSIWYG context(&document, device, {.printing = true});
    context.SetScale(1, dpi, dpi);
    for (const auto& object : document.layout.GetPage().objects) object->Draw(context);
    return image;
}

/// The greatest difference in colour between the same two square millimetres, and where it is.
std::pair<int, std::string> WorstDifference(const QImage& a, const QImage& b)
{
    const auto blurred = [](const QImage& image) {
        return image.scaled(image.size() / 20, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    };
    const QImage left = blurred(a), right = blurred(b);
    std::pair<int, std::string> worst;
    for (int y = 0; y < left.height(); ++y)
        for (int x = 0; x < left.width(); ++x)
            for (const auto part : {RedOf, GreenOf, BlueOf})
                if (const int difference = std::abs(part(left.pixel(x, y)) - part(right.pixel(x, y)));
                    difference > worst.first)
                    worst = {difference, std::to_string(2 * x) + " mm, " + std::to_string(2 * y) + " mm"};
    return worst;
}

void DrawUnusualTexts(TyxHandle doc)
{
    TyxPageBreak(doc);
    TyxSetCharset(doc, 1);
    for (const char* text : {"[N 'Symbol' S 20]abg \xA5 \xD6x",
             "[N 'ZapfDingbats' S 20]3 4 H n",
             "[N 'Times New Roman' S 40 I U]Surf",
             "[N 'DejaVu Sans' S 16 B ST]Barr\xE9",
             "[N 'Arial' S 20 Rot 900 U]90",
             "[N 'Courier New' S 20 Rot 1800 HSC HC Red TO BC Yellow SH]180"})
        TyxPrintBox(doc, 2, TYX_LAST_BOTTOM, text);
    TyxSetCharPlacement(doc, 0.8);
    TyxWriteBox(doc, 2, TYX_LAST_BOTTOM, -6, TYX_FREE, "[R]Dossard 117 : 98.76");
    TyxWriteBoxRTF(doc,
        2,
        TYX_LAST_BOTTOM,
        -7,
        TYX_FREE,
        R"({\f2\fs32\qj\li400 Un {\ul texte {\b riche}\tab} avec 14 m{\super 3} {\cb14\cf22 en couleur} et {\strike rien} de plus\par})");
}

void DrawCharts(TyxHandle doc)
{
    TyxPageBreak(doc);
    TyxSetPageOrientation(doc, TYX_PORTRAIT);
    TyxSetPageFormat(doc, TYX_PAPER_A4);
    const TyxHandle data = TyxChartDataCreate(doc, 2, 3);
    for (int i = 0; i < 6; ++i) TyxChartDataAddValue(doc, data, i % 2, i * 7 % 5 + 1);
    for (const char* legend : {"Kayak", "Cano\xE9"}) TyxChartDataAddLegend(doc, data, legend);
    TyxChartDataSetYAxisTitle(doc, data, "Bateaux");
    TyxSetChartGridType(doc, TYX_GRID_NONE); // each device has a thinnest line of its own
    for (int type = TYX_CHART_POINT; type <= TYX_CHART_AREA_PERCENT; ++type) {
        TyxSetChartGridRotation(doc, type % 2 * 900);
        TyxChart(doc, 1 + type % 3 * 6.5, 3 + type / 3 * 6, -6, -5.5, data, type);
    }
}

}

TEST(PagesAgree, OnThePainterAndInThePdf)
{
    const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    DrawSample(doc);
    DrawUnusualTexts(doc);
    DrawCharts(doc);
    TyxSetEmbedAllFonts(doc, 1);
    Judges judges;
    ASSERT_TRUE(TyxWriteDoc(doc, judges.Path("a.pdf").c_str()));
    ASSERT_EQ(judges.Run("pdftoppm -r " + std::to_string(dpi) + " a.pdf page").output, "");

    for (int page = 1; page <= TyxGetPageCount(doc); ++page) {
        const QImage fromPdf(judges.Path("page-" + std::to_string(page) + ".ppm").c_str());
        ASSERT_FALSE(fromPdf.isNull());
        TyxGotoPage(doc, page);
        const QImage painted = Painted(doc, fromPdf.size());
        const auto [difference, place] = WorstDifference(painted, fromPdf);
        // The standard fonts only resemble their stand-ins, and charts are laid out in each device's whole units.
        EXPECT_LT(difference, page == TyxGetPageCount(doc) ? 110 : 45) << "page " << page << " at " << place;
    }
    TyxCloseDoc(doc);
}

TEST(PagesAgree, AbsurdLengthsAndSizesBreakNeitherDevice)
{
    std::mt19937 random(7);
    const auto length = [&] {
        const double lengths[] = {0, 0.001, 1, 2, 5, -3, 21000, -21000, 1e300, -1e300, NAN, TYX_FREE, TYX_FREE};
        return lengths[random() % std::size(lengths)];
    };
    const auto number = [&] {
        const int numbers[] = {0, 1, 2, 3, 4, 12, -12, 900, 32767, -32768, INT32_MAX};
        return numbers[random() % std::size(numbers)];
    };
    Judges judges;
    for (int round = 0; round < 100; ++round) {
        const TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
        TyxSetFont(doc, round % 2 ? "Arial" : "Times", number());
        TyxSetFontAttr(doc, number(), number(), number(), number(), number());
        for (const auto set : {TyxSetRotation,
                 TyxSetCharset,
                 TyxSetAutoBreak,
                 TyxSetPenStyle,
                 TyxSetBkgMode,
                 TyxSetHatchStyle,
                 TyxSetShadowed})
            set(doc, number());
        for (const auto set : {TyxSetPenSize, TyxSetCornerRadius, TyxSetCharPlacement})
            if (random() % 2) set(doc, length());
        for (const auto place : {TyxLine, TyxEllipse}) place(doc, length(), length(), length(), length());
        TyxDefineFooter(doc, length(), length(), length(), length(), "@PAGE");
        TyxWriteBox(doc, length(), length(), length(), length(), "un deux\ntrois");
        EXPECT_LE(TyxGetPageCount(doc), 15) << round;
        EXPECT_TRUE(TyxWriteDoc(doc, judges.Path("a.pdf").c_str())) << round;
        Painted(doc, {600, 600});
        TyxCloseDoc(doc);
    }
}
