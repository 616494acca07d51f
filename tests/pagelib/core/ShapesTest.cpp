#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalBaseImpl.h"
#include <gtest/gtest.h>

using namespace tyx;

namespace {

constexpr Color red = 0x0000FF, blue = 0xFF0000, shadow = 0xC0C0C0;

/// The first page as an independent reader of its PDF shows it.
class Picture {
public:
    explicit Picture(const HostDocument& doc)
    {
        const Judges judges;
        judges.Put("a.pdf", doc.Bytes(TYX_TYPE_PDF));
        judges.Run("pdftoppm -r 127 -W 500 -H 500 -singlefile a.pdf a");
        pixels = judges.Get("a.ppm");
        pixels.erase(0, pixels.size() - 500 * 500 * 3);
    }

    Color At(double x, double y) const // centimetres
    {
        const char* pixel = &pixels.at(3 * (int(y * 50) * 500 + int(x * 50)));
        return Rgb(pixel[0], pixel[1], pixel[2]);
    }

private:
    std::string pixels;
};

void FillWith(TyxHandle doc, Color color)
{
    TyxSetBkgMode(doc, TYX_BKG_SOLID);
    TyxSetBkgColor(doc, color);
}

}

TEST(PageShapes, ALineKeepsItsDirection)
{
    const HostDocument doc;
    TyxLine(doc, 9, 1, 1, 5);
    EXPECT_EQ(doc.Last<Line>().from, (Point{900000, 100000}));
    EXPECT_EQ(doc.Last().rect, (Rect{100000, 100000, 900000, 500000}));
}

TEST(PageShapes, TheSelectionFrameIsAnOutlineWithItsDiagonals)
{
    struct Lines : DalBaseImpl {
        void MoveTo(Point point) override { drawn << 'M' << point.x << ',' << point.y; }
        void LineTo(Point point) override { drawn << ' ' << point.x << ',' << point.y; }
        std::ostringstream drawn;
    } device;
    const HostDocument doc;
    TyxSetUnitTransformation(doc, 100);
    TyxEllipse(doc, 1, 2, 5, 7);
    WYSIWYG context(&doc.Data(), device, {});
    doc.Last().DrawSelectionFrame(context);
    EXPECT_EQ(device.drawn.str(), "M1,2 5,2 5,7 1,7 1,2 6,8M5,2 0,8");
}

TEST(PageShapes, APieGivesItsAnglesBackAndTurnsClockwise)
{
    for (const int angle : {0, 1, 450, 900, 1799, 1800, 2700, 3333}) {
        const HostDocument doc;
        TyxPie(doc, 1, 1, 9, 5, angle, 900);
        EXPECT_EQ(doc.Last<VPie>().GetAngles().begin, angle);
    }
    const HostDocument doc;
    FillWith(doc, red);
    TyxPie(doc, 1, 1, 9, 9, 0, 900);
    const Picture page(doc);
    EXPECT_EQ(page.At(6, 4), red);
    for (const Point other : {Point{4, 4}, {4, 6}, {6, 6}}) EXPECT_EQ(page.At(other.x, other.y), white);
}

TEST(PageShapes, SeparatorsSplitAPolygonAndTheCapacityEndsIt)
{
    const HostDocument doc;
    FillWith(doc, red);
    const TyxHandle polygon = TyxPolygon(doc, 7);
    for (const Point point : {Point{-1, 0}, {1, 1}, {4, 1}, {1, 4}, {-1, 0}, {-1, 0}, {9, 9}, {6, 9}, {9, 6}, {20, 20}})
        TyxAddPolygonPoint(doc, polygon, point.x, point.y);
    TyxSetBkgColor(polygon, blue);
    EXPECT_EQ(doc.Last().rect, (Rect{100000, 100000, 900000, 900000}));
    const Picture page(doc);
    EXPECT_EQ(page.At(2, 2), blue);
    EXPECT_EQ(page.At(8, 8), blue);
    EXPECT_EQ(page.At(5, 5), white);
}

TEST(PageShapes, AShadowShowsBesideItsBoxOnly)
{
    const HostDocument doc;
    TyxSetShadowed(doc, 1);
    TyxBox(doc, 1, 1, 4, 4);
    TyxNoPen(doc);
    TyxBox(doc, 5, 1, 8, 4); // of which nothing shows
    const Picture page(doc);
    EXPECT_EQ(page.At(4.1, 3), shadow);
    EXPECT_EQ(page.At(3, 3), white);
    EXPECT_EQ(page.At(8.1, 3), white);
}

TEST(PageShapes, AGradientIsPrintedSolidOnlyInModeTwo)
{
    const HostDocument doc;
    TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
    TyxSetBkgGradientStartColor(doc, red);
    TyxSetBkgGradientEndColor(doc, blue);
    TyxBox(doc, 1, 1, 4, 9);
    TyxEllipse(doc, 5, 1, 9, 9);
    TyxSetBkgGradientPrint(doc, 1);
    const Picture graded(doc);
    TyxSetBkgGradientPrint(doc, 2);
    const Picture solid(doc);
    for (const double x : {2, 7}) {
        EXPECT_GT(RedOf(graded.At(x, 1.5)), 200);
        EXPECT_GT(BlueOf(graded.At(x, 8.5)), 200);
        EXPECT_EQ(solid.At(x, 5), 0xE6E6E6u);
    }
}

TEST(PageShapes, TheTwoHalvesOfAGradientShowNoSeam)
{
    for (const int rotation : {0, 900, 1800, 2700}) {
        const HostDocument doc;
        TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
        TyxSetBkgGradientTriColor(doc, 1);
        TyxSetBkgGradientRotation(doc, rotation);
        for (const auto set : {TyxSetBkgGradientStartColor, TyxSetBkgGradientMiddleColor, TyxSetBkgGradientEndColor})
            set(doc, red);
        TyxBox(doc, 1, 1, 9, 9);
        const Picture page(doc);
        for (double place = 1.5; place < 8.5; place += 0.02)
            EXPECT_EQ(page.At(place, place), red) << rotation << " at " << place;
    }
}

TEST(PageShapes, FlagsHideFromTheScreenOrFromExports)
{
    const HostDocument doc;
    FillWith(doc, red);
    TyxSetPrintable(doc, 0);
    TyxBox(doc, 1, 1, 3, 3);
    DalBaseImpl screen;
    const WYSIWYG preview(&doc.Data(), screen, {});
    EXPECT_TRUE(doc.Last().IsVisible(preview));
    TyxSetPrintable(doc, 1);
    TyxSetViewable(doc, 0);
    TyxBox(doc, 4, 1, 6, 3);
    EXPECT_FALSE(doc.Last().IsVisible(preview));

    const Picture page(doc);
    EXPECT_EQ(page.At(2, 2), white);
    EXPECT_EQ(page.At(5, 2), red);
    TyxSetExportNonPrintableObjects(doc, 1);
    EXPECT_EQ(Picture(doc).At(2, 2), red);
}
