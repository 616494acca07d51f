#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "report/Pages.h"

class Rdi : public ReportTest {
protected:
    PageRect LastPlace() const
    {
        return {RdiGet(doc, LEFT), RdiGet(doc, TOP), RdiGet(doc, RIGHT), RdiGet(doc, BOTTOM)};
    }
};

TEST_F(Rdi, ConvertsInItsOwnWay)
{
    RdiWrite(doc, 254, 254, FREE, FREE, "Texte");
    EXPECT_EQ(Last().GetRect().left, 97);
    document.WriteText("Texte", FREE, FREE, 254, 254);
    EXPECT_EQ(Last().GetRect().left, 96);

    // Arial 9 is 12 pixels, and its digits are 1139 of 2048 wide: ten of them are 67 pixels on a line of 14.
    EXPECT_EQ(RdiRenderWrite(doc, "0123456789"), QSize(67 * 274 / 96, 14 * 274 / 96));
    EXPECT_EQ(RdiRenderWriteBox(doc, "0123456789\n1\n"), QSize(191 + 16, 79 + 16));
    EXPECT_EQ(RdiGet(doc, RENDERHEIGHT), 95);
    EXPECT_EQ(document.RenderText("0123456789"), QSize(67 * 254 / 96, 14 * 254 / 96));
}

TEST_F(Rdi, TextsFollowEachOther)
{
    EXPECT_EQ(RdiWrite(doc, LEFTMARGIN, BOTTOM, FREE, FREE, "0123456789"), 150 + 39);
    EXPECT_EQ(LastPlace(), (PageRect{150, 150, 341, 189}));
    RdiWrite(doc, RIGHT, TOP, Sized(102), Sized(100), "1"); // in the middle of its height
    EXPECT_EQ(LastPlace(), (PageRect{341, 181, 443, 250}));
    RdiWrite(doc, RIGHT, 150, RIGHTMARGIN, 250, "[N TOP]1");
    EXPECT_EQ(LastPlace(), (PageRect{443, 150, 1950, 250}));
    EXPECT_EQ(RdiWrite(doc, LEFTMARGIN, BOTTOM, FREE, FREE, ""), 250);

    EXPECT_EQ(RdiWriteBox(doc, 300, 400, Sized(500), Sized(50), "Cadre"), 450);
    EXPECT_EQ(LastPlace(), (PageRect{300, 400, 800, 450}));
    EXPECT_EQ(document.GetObjectAt(4)->GetRect(), (PageRect{114, 152, 303, 171}));
    EXPECT_EQ(Last().GetRect(), (PageRect{117, 155, 300, 168}));
    RdiLine(doc, RIGHT, FREE, 100, FREE);
    EXPECT_EQ(Last<CReportEntityLine>().GetRect(), (PageRect{303, 152, 38, 152}));
}

TEST_F(Rdi, OnlyAScriptsNumbersAreCodes)
{
    RdiRenderWrite(doc, "0123456789");
    RdiWrite(doc, 0, 0, Position::FromScript(-102), FREE, "[N TOP]0123456789");
    EXPECT_EQ(RdiGet(doc, RIGHT), 191);
    RdiWrite(doc, 0, 0, -102, FREE, "0123456789");
    EXPECT_EQ(RdiGet(doc, RIGHT), 102);
    EXPECT_EQ(RdiGet(doc, WIDTH), -100);
    EXPECT_EQ(RdiGet(doc, Position::FromScript(int(0x80000060))), 150);
}

TEST_F(Rdi, AStyleStaysUnlessItIsForOneText)
{
    const auto written = [&](const StyledText& text) {
        RdiWrite(doc, 0, 0, FREE, FREE, text);
        return std::tuple(Last().GetText(), Last().font.name, Last().font.bold, Last().alignment);
    };
    EXPECT_EQ(written("[B 'Arial' S 12]a"), std::tuple("a", "Arial", true, 0));
    EXPECT_EQ(written("[N R'Arial Narrow' S 8]b"), std::tuple("b", "Arial Narrow", false, 2));
    EXPECT_EQ(written("c"), std::tuple("c", "Arial", true, 0));
    EXPECT_EQ(written({"N CE", "[CK] Lyon"}), std::tuple("[CK] Lyon", "Arial", true, 1));
    EXPECT_EQ(written("[R sans fin"), std::tuple("[R sans fin", "Arial", true, 0));

    for (const char* section : {"Header", "Trailer"}) {
        RdiSetSection(doc, section);
        RdiSaveContext(doc, "clé");
    }
    RdiSetSection(doc, "Row");
    RdiRestoreContext(doc, "autre");
    EXPECT_EQ(RdiGetSection(doc), "Row");
    RdiRestoreContext(doc, "clé");
    RdiBox(doc, 0, 0, 10, 10);
    EXPECT_EQ(Last<CReportEntityBox>().section, "Trailer");
}

TEST_F(Rdi, AMarginIsForItsPageAndTheOutRectForThoseToCome)
{
    RdiSetPageFormat(doc, -12);
    RdiSetPageOrientation(doc, 2);
    RdiSetOutRect(doc, 100, 200, 4000, 2500);
    RdiSet(doc, BOTTOMMARGIN, 2000);
    EXPECT_EQ(document.GetPage(1).margins, (PageMargins{150, 150, 150, 970}));
    EXPECT_TRUE(RdiPageBreak(doc));
    EXPECT_EQ(document.GetPage(2).margins, (PageMargins{100, 200, 200, 470}));
    EXPECT_EQ(LastPlace(), (PageRect{100, 200, 100, 200}));

    for (const PositionCode edge : {LEFT, TOP, RIGHT, BOTTOM}) RdiSet(doc, edge, -1);
    EXPECT_EQ(LastPlace(), (PageRect{100, 200, 4000, int(FREE)}));
    EXPECT_FALSE(RdiGotoPage(doc, 3));
    EXPECT_TRUE(RdiGotoPage(doc, 1));
    EXPECT_EQ(RdiGet(doc, BOTTOMMARGIN), 2000);
}

TEST_F(Rdi, BoxesAndPicturesTakeTheStyle)
{
    RdiSetPen(doc, 8, Stroke::Dot, 0xFF);
    RdiBox(doc, 0, 0, 10, 10);
    EXPECT_EQ(Last<CReportEntityBox>().border, (Stroke{true, 3, Stroke::Dot, 0xFF}));
    EXPECT_FALSE(Last<CReportEntityBox>().fill.on);
    RdiSetBkgColor(doc, 0xFFFFFE);
    RdiBox(doc, 0, 0, 10, 10);
    EXPECT_EQ(Last<CReportEntityBox>().fill, (ShapeFill{true, 0xFFFFFE}));

    EXPECT_EQ(RdiPicture(doc, 100, 100, Sized(600), FREE, Path("absent.bmp")), 200);
    EXPECT_FALSE(Last<CReportEntityPicture>().dockable);
    RdiSetSection(doc, "LOGO");
    EXPECT_EQ(RdiPicture(doc, 100, 100, Sized(600), FREE, MakePicture("logo.bmp")), 400);
    EXPECT_TRUE(Last<CReportEntityPicture>().dockable);
    EXPECT_EQ(LastPlace(), (PageRect{0, 0, 10, 10}));
}

TEST_F(Rdi, NoDocumentIsHarmless)
{
    RdiSetFont(nullptr, "Times", 12);
    RdiSetSection(nullptr, "Header");
    RdiLine(nullptr, 0, 0, 1, 1);
    RdiPrintDoc(nullptr, false);
    EXPECT_EQ(
        RdiWrite(nullptr, 1, 1, 5, 5, "a") + RdiPageBreak(nullptr) + RdiGet(nullptr, 7) + RdiSetAlign(nullptr, 2), 0);
    EXPECT_EQ(RdiGetSection(nullptr), "");
    EXPECT_FALSE(RdiWritePdfDoc(nullptr, Path("a.pdf")));
}
