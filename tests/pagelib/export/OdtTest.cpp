#include "Pictures.h"
#include "Sample.h"
#include <gtest/gtest.h>
#include <regex>

namespace {

struct PageOdt : testing::Test, Pictures {
    using Pictures::Run;

    void Write()
    {
        ASSERT_TRUE(TyxWriteDoc(doc, Path("a.odt").c_str())) << TyxGetLastError(doc);
        ASSERT_EQ(Run("unzip -qo a.odt && xmllint --noout *.xml META-INF/manifest.xml").output, "");
    }

    /// The values of an attribute in a part, each followed by a bar.
    std::string Values(const std::string& attribute, const char* part = "content.xml") const
    {
        return Run("grep -o ' " + attribute + "=\"[^\"]*' " + part + " | cut -d '\"' -f 2 | tr '\\n' '|'").output;
    }

    /// What the text boxes hold, without the names of styles and the prefix of elements.
    std::string Paragraphs() const
    {
        const std::string boxes = Run("grep -Po '<draw:text-box[^>]*>\\K.*?(?=</draw:text-box)' content.xml").output;
        return std::regex_replace(boxes, std::regex(" text:style-name=\"\\w*\"|text:"), "");
    }

    void OpenInWordProcessor() // as a.pdf
    {
        Write();
        ASSERT_EQ(
            Run("soffice -env:UserInstallation=file://$PWD/profile --headless --convert-to pdf a.odt; ls a.pdf").status,
            0);
    }

    const HostDocument doc;
};

}

TEST_F(PageOdt, ThePackageHasItsPicturesAndThenFiveParts)
{
    const std::string jpeg = Make("a.jpg"), gone = Make("gone.png"), tiff = Make("a.tif", "\\( +clone -flop \\)");
    for (const std::string& file : {jpeg, jpeg, gone, Make("a.bmp"), tiff}) TyxPicture(doc, 1, 1, -2, -2, file.c_str());
    TyxSetPicturePage(doc, 2);
    TyxPicture(doc, 1, 1, -2, -2, tiff.c_str());
    std::remove(gone.c_str());
    testing::internal::CaptureStdout();
    Write();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");

    EXPECT_EQ(Run("unzip -Z1 a.odt | tr '\\n' ' '").output,
        "Pictures/1.jpg Pictures/2.png Pictures/3.tif Pictures/4.png meta.xml settings.xml styles.xml content.xml "
        "META-INF/manifest.xml ");
    EXPECT_EQ(Values("xlink:href"), "Pictures/1.jpg|Pictures/1.jpg|Pictures/2.png|Pictures/3.tif|Pictures/4.png|");
    EXPECT_EQ(Get("Pictures/1.jpg"), Get("a.jpg"));
    EXPECT_EQ(Quarters(QImage(QString::fromStdString(Path("Pictures/4.png"))), 254, {0, 0, 0.64, 0.32}), "GRYB");
    EXPECT_EQ(Values("manifest:full-path", "META-INF/manifest.xml"), "/|content.xml|meta.xml|styles.xml|settings.xml|");

    Put("stream.odt", doc.Bytes(TYX_TYPE_ODT));
    EXPECT_EQ(Run("unzip -p stream.odt content.xml").output, Get("content.xml"));
}

TEST_F(PageOdt, ShapesShareStylesThatAreNamedAfterTheFirstOfThem)
{
    TyxLine(doc, 1, 3, 4, 1);
    TyxLine(doc, 1, 1, 2, 2);
    TyxPrint(doc, 1, 1, "[N PAO]takes no number");
    TyxAddBookmark(doc, nullptr, "takes one");
    TyxSetPenColor(doc, 0xFF);
    const TyxHandle line = TyxPolyLine(doc, 5), polygon = TyxPolygon(doc, 5);
    for (const auto& [x, y] : {std::pair{0, 0}, {1, 1}, {-1, -1}, {2, 0}, {3, 1}}) {
        TyxAddPolyPoint(doc, line, x, y);
        TyxAddPolygonPoint(doc, polygon, x, y);
    }
    TyxPie(doc, 1, 1, 3, 3, 0, 900);
    TyxPie(doc, 1, 1, 3, 3, 0, 1800);
    TyxPie(doc, 1, 1, 3, 3, 100, 105);
    Write();
    EXPECT_EQ(
        Values("style:name").substr(Values("style:name").find("Standard")), "Standard|Pen1|Pen4|Polygon5|Frame6|");
    EXPECT_EQ(Values("draw:z-index"), "1|2|4|4|4|5|5|6|7|8|");
    EXPECT_TRUE(Contains(Get("content.xml"), R"(svg:x1="1.000cm" svg:x2="4.000cm" svg:y1="3.000cm" svg:y2="1.000cm")"));
    EXPECT_EQ(CountOf(Values("draw:points"), "0,0 1000,1000 |"), 4);
    EXPECT_EQ(Values("draw:modifiers"), "0 -90|90 -90|-79.5 -80.0|");
}

TEST_F(PageOdt, ARenderedObjectTakesNothingFromTheDrawingState)
{
    TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
    TyxSetBkgGradientTriColor(doc, 1);
    TyxSetBkgGradientStartColor(doc, 0xFF);
    for (const int rotation : {0, 1800, 0}) {
        TyxSetBkgGradientRotation(doc, rotation);
        TyxBox(doc, 1, 1, 2, 2);
    }
    TyxDataMatrix(doc, 1, 5, -2, -2, "a");
    TyxSetBkgGradientRotation(doc, 900);
    TyxSetShadowed(doc, 1);
    TyxSetPrintable(doc, 0);
    Write();
    EXPECT_EQ(Values("draw:fill-image-name"), "Pic1|Pic2|");
    EXPECT_EQ(Values("style:shadow"), "");
    const QImage down(QString::fromStdString(Path("Pictures/1.png"))),
        up(QString::fromStdString(Path("Pictures/2.png")));
    EXPECT_GT(qRed(down.pixel(60, 2)), 240);
    EXPECT_LT(qRed(up.pixel(60, 2)), 20);
}

TEST_F(PageOdt, TextsKeepTheirBlanksAndLinesAndRichOnesTheirTabs)
{
    TyxSetFontName(doc, "Cano\xEB & <b>");
    for (const char* text : {"Hello\n  World\n", "a     b\t c\x0B\xE9", "   "}) TyxWrite(doc, 1, 1, -9, -5, text);
    for (const std::string rtf : {"Hi", "a\\line b\\par\\tab\\par", "one two six{\\b  four} abcdefghijklm"})
        TyxWriteRTF(doc, 1, 1, -2.4, -0.5, ("{\\rtf1{\\fonttbl{\\f0 Courier;}}\\f0\\fs20 " + rtf + '}').c_str());
    Write();
    EXPECT_EQ(Paragraphs(),
        "<p>Hello</p><p><s c=\"2\"/>World</p>\n"
        "<p>a <s c=\"4\"/>b <s c=\"1\"/>cé</p>\n"
        "<p><s c=\"3\"/></p>\n"
        "<p><span>Hi</span></p>\n"
        "<p><span>a</span><line-break/><span>b</span></p><p><tab/><span></span></p>\n"
        "<p><span>one two six </span><span>four </span><span>abcdefghijklm</span></p>\n");
    for (const char* part : {"content.xml", "styles.xml"})
        EXPECT_TRUE(Values("svg:font-family", part).ends_with("|Tahoma|Canoë &#x26; &#x3c;b&#x3e;|Courier|"));
}

TEST_F(PageOdt, FollowsItsOptions)
{
    TyxWrite(doc, 1, 1, -9, -5, "a");
    const auto values = [&] {
        Write();
        std::string all;
        for (const char* name :
            {"fo:font-size", "style:text-scale", "fo:line-height", "fo:min-height", "svg:height", "style:protect"})
            all += Values(name) + ' ';
        return all;
    };
    EXPECT_EQ(values(), "9.8Pt| 100&#x25;| 100&#x25;| 5.000cm|  position| ");
    TyxSetOdtTextPtSizeScale(doc, 1.2);
    TyxSetOdtTextWidthScale(doc, 0.5);
    TyxSetOdtLineHeight(doc, 1.5);
    TyxSetOdtAutoTextboxHeight(doc, 0);
    TyxSetOdtPositionProtect(doc, 0);
    EXPECT_EQ(values(), "12.0Pt| 50&#x25;| 150&#x25;|  5.000cm|  ");
}

TEST_F(PageOdt, AWordProcessorShowsThePagesWithEverythingInItsPlace)
{
    TyxNoPen(doc);
    TyxPrint(doc, 5, 5, "Bonjour");
    TyxWrite(doc, 5, 28, 9, 35, "[N ANL]Beyond");
    TyxPrint(doc, 10, 29, "[N ANL]Half\nof\nthese\nlines");
    TyxSetBkgMode(doc, TYX_BKG_SOLID);
    TyxSetBkgColor(doc, 0xFF);
    TyxPie(doc, 2, 10, -4, -4, 0, 900);
    TyxPie(doc, 8, 10, -4, -4, 0, 1800);
    TyxSetBkgMode(doc, TYX_BKG_GRADIENT_LINE);
    TyxSetBkgGradientRotation(doc, 900); // from white at the right to black
    TyxBox(doc, 2, 20, -10, -2);
    TyxPageBreak(doc);
    TyxPageBreak(doc);
    TyxSetPageOrientation(doc, TYX_LANDSCAPE);
    TyxPrint(doc, 2, 28, "[N ANL]A footer for upright pages");
    OpenInWordProcessor();
    EXPECT_EQ(Values("text:style-name"), "Standard|String1|String1|String1|String1|String1|String1|Standard|STMPPL3|");

    EXPECT_EQ(Run("pdfinfo -l 9 a.pdf | awk '/^Page .* size/ { printf \"%.0fx%.0f \", $4, $6 }'").output,
        "595x842 595x842 842x595 ");
    const std::string words = Run("pdftotext -l 1 -bbox a.pdf -").output;
    EXPECT_TRUE(Contains(words, "Beyond") && Contains(words, "Half"));
    std::smatch place;
    ASSERT_TRUE(std::regex_search(words, place, std::regex("xMin=\"(\\S*)\" yMin=\"(\\S*)\".*Bonjour")));
    EXPECT_NEAR(std::stod(place[1]), 141.7, 1);
    EXPECT_NEAR(std::stod(place[2]), 141.7, 1);

    Run("pdftoppm -singlefile -r 254 -W 1300 a.pdf page");
    const QImage page(QString::fromStdString(Path("page.ppm")));
    EXPECT_EQ(Quarters(page, 254, {2, 10, 4, 4}) + Quarters(page, 254, {8, 10, 4, 4}), "WRWWWRWR");
    EXPECT_LT(qGray(page.pixel(300, 2100)), qGray(page.pixel(1100, 2100)));
}

TEST_F(PageOdt, AWordProcessorShowsEveryWordOfTheSampleOnItsPage)
{
    DrawSample(doc);
    TyxSetDocExportPictureResolution(doc, 30);
    OpenInWordProcessor();
    ASSERT_TRUE(TyxWriteDoc(doc, Path("own.pdf").c_str()));
    const auto wordsOf = [&](const std::string& file, int page) {
        const std::string number = std::to_string(page);
        return Run(
            "pdftotext -raw -f " + number + " -l " + number + ' ' + file + " - | tr -s ' \\n\\f' '\\n' | sort -u")
            .output;
    };
    for (const int page : {1, 2, 3}) EXPECT_EQ(wordsOf("a.pdf", page), wordsOf("own.pdf", page)) << page;
    EXPECT_EQ(Run("pdfinfo a.pdf | grep -c '^Pages: *3$'").output, "1\n");
    EXPECT_EQ(CountOf(Run("pdftotext -raw a.pdf -").output, "rouleau"), 12) << "four stand on their heads, as pictures";
}
