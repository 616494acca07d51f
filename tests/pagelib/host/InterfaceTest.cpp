#include "Judges.h"
#include <gtest/gtest.h>
#include <tyx.h>

TEST(PageLibrary, ExportsWhatItsHeaderDeclaresAndNothingElse)
{
    const Judges judges;
    const std::string declared = judges.Run(R"(sed -nE 's/^\w+ (Tyx\w+)\(.*/\1/p' ')" HEADER "' | sort").output;
    EXPECT_TRUE(Contains(declared, "TyxOpenDoc\n"));
    EXPECT_EQ(judges.Run("nm -D --defined-only -j '" LIBRARY "' | sort").output, declared);
}

TEST(PageLibrary, StillServesAHostThatIsEnding)
{
    static TyxHandle doc;
    const auto host = [] {
        std::atexit([] {
            TyxSetCharset(doc, 161);
            TyxSetFont(doc, "Courier New", 9);
            TyxPrint(doc, 2, 4, "last");
            TyxSetDocExportType(doc, TYX_TYPE_PDF);
            std::_Exit(TyxWriteDocStream(doc, TyxCreateMemoryStream(doc, 0)) ? 7 : 1);
        });
        doc = TyxOpenDoc(nullptr, nullptr, 0);
        TyxPrint(doc, 2, 2, "first");
        std::exit(0);
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process of its own, in which the library is still unused
    EXPECT_EXIT(host(), testing::ExitedWithCode(7), "");
}

TEST(PageLibrary, TheExampleWritesItsPdfWithoutAnySetting)
{
    const Judges judges;
    ASSERT_EQ(
        judges.Run("env -i \"HOME=$HOME\" '" EXAMPLES "/hello'").output, "hello.pdf: the text ends at 5.515 cm\n");
    EXPECT_EQ(judges.FaultsOfPdf("hello.pdf"), "");

    const std::string pdf = judges.Get("hello.pdf");
    const std::string start = "0.0283465 0 0 0.0283465 1 1 cm\n1 j 1 J\n50 w\n[] 0 d\n1 0 0 RG\n";
    EXPECT_TRUE(pdf.starts_with("%PDF-1.3"));
    EXPECT_EQ(CountOf(judges.Run("pdfinfo -l 9 hello.pdf").output, "595 x 842 pts"), 2);
    EXPECT_TRUE(Contains(
        pdf, start + "2000 27700 5999 -1999 re\ns \n/F1 423 Tf\n0 0 0 rg\nBT\n2000 24299 Td\n[(Bonjour)] TJ\nET\n"))
        << pdf;
    EXPECT_TRUE(Contains(pdf, start + "2000 27700 m\n10000 27700 l\nS \n")) << pdf;
}

TEST(PageLibrary, ThePreviewExampleWaitsForNobodyWithoutADisplay)
{
    const Judges::Verdict verdict = Judges().Run("env -i timeout 100 '" EXAMPLES "/preview'");
    EXPECT_TRUE(Contains(verdict.output, "no preview: error 1\n")) << verdict.output;
    EXPECT_EQ(verdict.status, 1);
}

namespace {

void WriteReports(const Judges& judges, const std::string& targets)
{
    const std::string pictures =
        "convert -size 60x30 xc:none -fill red -draw 'circle 30,15 30,2' logo.png && convert rose: photo.jpg";
    const std::string reports = "for target in " + targets +
                                "; do env -i \"HOME=$HOME\" '" EXAMPLES "/report' logo.png photo.jpg $target; done";
    ASSERT_EQ(judges.Run(pictures + " && " + reports + " && rm logo.png photo.jpg").output, "");
}

}

TEST(PageLibrary, TheReportExampleFlowsOverItsPages)
{
    const Judges judges;
    WriteReports(judges, "report.pdf");
    EXPECT_EQ(judges.FaultsOfPdf("report.pdf"), "");
    const std::string text = judges.Run("pdftotext report.pdf -").output;
    EXPECT_EQ(CountOf(text, "Canoë"), 16);
    EXPECT_TRUE(Contains(text, "Compte rendu, page 3"));
    EXPECT_EQ(judges.Run("pdfimages -list report.pdf | awk 'NR > 2 { print $4, $5, $9 }'").output,
        "60 30 image\n70 46 jpeg\n");
}

TEST(PageLibrary, TheReportOutlivesItsPicturesInANativeFile)
{
    const Judges judges;
    WriteReports(judges, "report.pdf report.tyx");
    const auto looksOf = [&](const std::string& name) {
        return judges.Run("pdftoppm -r 30 -l 3 " + name + " | md5sum").output;
    };
    const auto expectSamePages = [&](TyxHandle doc) {
        for (const auto set : {TyxSetEmbedAllFonts, TyxSetSubsetAllFonts, TyxSetEncryption, TyxSetFastWebView})
            set(doc, 1);
        EXPECT_TRUE(TyxWriteDoc(doc, judges.Path("again.pdf").c_str()));
        EXPECT_TRUE(TyxCloseDoc(doc));
        EXPECT_EQ(judges.FaultsOfPdf("again.pdf"), "");
        EXPECT_EQ(looksOf("again.pdf"), looksOf("report.pdf"));
    };
    TyxHandle doc = TyxOpenDoc(nullptr, "", 0);
    EXPECT_TRUE(TyxReadDoc(doc, judges.Path("report.tyx").c_str()));
    expectSamePages(doc);

    const auto onFile = [&] { return TyxOpenDocFile(nullptr, judges.Path("built.tyx").c_str(), "", 0); };
    doc = onFile();
    EXPECT_TRUE(TyxReadDoc(doc, judges.Path("report.tyx").c_str()));
    TyxRemovePage(doc); // the empty first one
    EXPECT_TRUE(TyxCloseDoc(doc));
    judges.Run("convert rose: more.bmp");
    doc = onFile();
    TyxPageBreak(doc);
    TyxPicture(doc, 2, 2, TYX_FREE, TYX_FREE, "more.bmp");
    EXPECT_TRUE(TyxCloseDoc(doc));
    judges.Run("rm more.bmp report.tyx");
    expectSamePages(onFile());
    EXPECT_EQ(judges.Run("pdfimages -list again.pdf | awk 'NR > 2 { print $4 }'").output, "60\n70\n70\n");
}
