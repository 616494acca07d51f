#include "Judges.h"
#include <gtest/gtest.h>
#include <tyx.h>

TEST(Gallery, ItsBarcodesAreReadFromThePrintedPages)
{
    const Judges judges;
    ASSERT_EQ(
        judges.Run("env -i \"HOME=$HOME\" '" EXAMPLES "/gallery' a.pdf && pdftoppm -r 300 -gray -l 3 a.pdf p").output,
        "");
    EXPECT_EQ(judges.FaultsOfPdf("a.pdf"), "");

    const std::string read = judges
                                 .Run("OMP_NUM_THREADS=1 zbarimg -q --nodbus -Supca.enable -Supce.enable -Sean2.enable "
                                      "-Sean5.enable p-*[12].pgm")
                                 .output;
    for (const std::string line : {"EAN-13:5901234123457",
             "EAN-13:4006381333931",
             "EAN-2:12",
             "EAN-13:3017620422003",
             "EAN-5:54321",
             "EAN-8:12345670",
             "EAN-8:96385074",
             "EAN-2:07",
             "EAN-8:55123457",
             "EAN-5:90000",
             "UPC-A:012345678905",
             "UPC-A:725272730706",
             "EAN-2:34",
             "UPC-A:036000291452",
             "EAN-5:52495",
             "UPC-E:01234505",
             "UPC-E:04252614",
             "EAN-2:56",
             "UPC-E:06543217",
             "EAN-5:12345",
             "EAN-13:9780306406157",
             "EAN-13:9780804429573",
             "EAN-5:51995",
             "EAN-2:42",
             "EAN-5:86104",
             "Codabar:A1234$B",
             "CODE-39:KAYAK8",
             "CODE-39:+A/A/Z4",
             "CODE-39:-1234562",
             "CODE-93:CANOE 93",
             "CODE-93:Slalom!",
             "CODE-128:Bib 123456",
             "CODE-128:GATE 1",
             "CODE-128:Gate 2",
             "CODE-128:123456789012",
             "CODE-128:1012\0352134",
             "CODE-128:10LOT",
             "CODE-128:10lot",
             "CODE-128:0105901234123457",
             "I2/5:12345670",
             "I2/5:123456789016",
             "I2/5:12345678901236"})
        EXPECT_TRUE(Contains(read, line + '\n')) << line;

    const auto symbolAt = [&](int x, int y) { // pixels
        const std::string place = " -x " + std::to_string(x) + " -y " + std::to_string(y);
        return judges
            .Run(
                "pdftoppm -r 300 -gray -f 3 -singlefile -W 900 -H 440" + place + " a.pdf s && ZXingReader -bytes s.pgm")
            .output;
    };
    const std::string text = "Coupe de France, dossard 123";
    EXPECT_EQ(symbolAt(150, 225), text);
    EXPECT_EQ(symbolAt(150, 815), text);
    EXPECT_EQ(symbolAt(1000, 815), text);
    EXPECT_EQ(symbolAt(150, 1420), "73700\035250\035001\035" + text);
}

TEST(Gallery, ShowsEveryChartWithItsTexts)
{
    const Judges judges;
    ASSERT_EQ(judges.Run("env -i \"HOME=$HOME\" '" EXAMPLES "/gallery'").output, "");
    const std::string text = judges.Run("pdftotext gallery.pdf -").output;
    EXPECT_EQ(CountOf(text, "Canoé"), 24);
    EXPECT_EQ(CountOf(text, "Embarcations"), 20);
    EXPECT_EQ(CountOf(text, "Kayak (58.5 %)"), 4);
}

TEST(Gallery, GivesTheSamePicturesFromItsNativeFile)
{
    const Judges judges;
    ASSERT_EQ(judges.Run("'" EXAMPLES "/gallery' a.pdf && '" EXAMPLES "/gallery' a.tyx").status, 0);
    const TyxHandle doc = TyxOpenDoc(nullptr, "Gallery", 0);
    EXPECT_TRUE(TyxReadDoc(doc, judges.Path("a.tyx").c_str()));
    EXPECT_TRUE(TyxWriteDoc(doc, judges.Path("b.pdf").c_str()));
    TyxCloseDoc(doc);
    const Judges::Verdict verdict = judges.Run("pdftoppm a.pdf > a.ppm && pdftoppm b.pdf | cmp - a.ppm");
    EXPECT_EQ(verdict.status, 0) << verdict.output;
}
