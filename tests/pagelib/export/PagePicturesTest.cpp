#include "metafile/Metafile.h"
#include "pagelib/devices/Application.h"
#include "Pictures.h"
#include "Sample.h"
#include <csignal>
#include <gtest/gtest.h>
#include <QPainter>
#include <QtEndian>
#include <sys/resource.h>

namespace {

struct PageAsPicture : testing::Test, Pictures {
    using Judges::Run;
    HostDocument doc;

    int Export(const std::string& name, int page = 1) // the error
    {
        const bool done = TyxPictureExportPage(doc, Path(name).c_str(), page);
        EXPECT_EQ(done, TyxGetLastError(doc) == 0);
        return TyxGetLastError(doc);
    }

    void DrawQuarters() // over the page's first ten centimetres
    {
        TyxNoPen(doc);
        TyxSetBkgMode(doc, TYX_BKG_SOLID);
        for (int k = 0; const TyxColor color : {0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF}) {
            TyxSetBkgColor(doc, color);
            TyxBox(doc, k % 2 * 5, k / 2 * 5, -5, -5);
            ++k;
        }
    }

    QImage Seen(const std::string& name) const // by ImageMagick, or by the player at 100 dpi
    {
        const auto metafile = CMetafile::Read(QByteArray::fromStdString(Get(name)));
        if (!metafile) {
            EXPECT_EQ(Run("convert " + name + " -auto-orient seen.ppm").output, "");
            return QImage(Path("seen.ppm").c_str());
        }
        tyx::EnsureApplication();
        QImage image(metafile->GetSize() * 100 / metafile->GetXDPI(), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        EXPECT_TRUE(metafile->Play(painter, image.rect()));
        return image;
    }

    template <class T> std::vector<int> Numbers(const std::string& name, int from, int count) const
    {
        const std::string bytes = Get(name);
        std::vector<int> numbers;
        for (int k = 0; k < count; ++k) numbers.push_back(qFromLittleEndian<T>(&bytes.at(from + k * sizeof(T))));
        return numbers;
    }
};

std::string BytesOf(TyxStream stream)
{
    std::string bytes(TyxGetStreamSize(stream), '\0');
    TyxStreamSeek(stream, 0);
    TyxStreamRead(stream, bytes.data(), int(bytes.size()));
    return bytes;
}

}

TEST_F(PageAsPicture, MetafilesHaveTheirHeadersAndAreTheSameInAStream)
{
    DrawSample(doc);
    for (const auto& [name, type] : {std::pair{"a.wmf", TYX_PICTURE_WMF}, {"a.emf", TYX_PICTURE_EMF}}) {
        TyxSetPictureType(doc, type);
        const TyxStream stream = TyxCreateMemoryStream(doc, 0);
        EXPECT_EQ(Export(name), 0);
        EXPECT_TRUE(TyxPictureExportPageStream(doc, stream, 1));
        EXPECT_TRUE(BytesOf(stream) == Get(name));
    }
    EXPECT_EQ(
        Numbers<quint16>("a.wmf", 0, 11), (std::vector{0xCDD7, 0x9AC6, 0, 0, 0, 21000, 29700, 2540, 0, 0, 0x78F1}));
    EXPECT_EQ(Numbers<qint32>("a.emf", 0, 10), (std::vector{1, 108, 0, 0, 21000, 29700, 0, 0, 21000, 29700}));
    EXPECT_EQ(Numbers<qint32>("a.emf", 48, 1)[0], std::ssize(Get("a.emf")));
    EXPECT_EQ(Numbers<qint32>("a.emf", 72, 4), (std::vector{25400, 25400, 254, 254}));

    TyxSetPictureType(doc, TYX_PICTURE_BY_NAME);
    TyxGotoPage(doc, 1);
    TyxSetPageFormat(doc, TYX_PAPER_A3);
    TyxSetPageOrientation(doc, TYX_PORTRAIT);
    EXPECT_EQ(Export("a3.wmf"), 0);
    EXPECT_EQ(Numbers<quint16>("a3.wmf", 14, 1)[0], 1270);
}

TEST_F(PageAsPicture, AMetafileNamesTheFontsThatWereAskedFor)
{
    for (const auto& [font, name] : {std::pair("Arial", "Arial"),
             {"helvetica", "Arial"},
             {"Times", "Times New Roman"},
             {"Courier", "Courier New"},
             {"No Such Font", "No Such Font"}}) {
        const HostDocument other;
        TyxSetFont(other, font, 12);
        TyxSetBold(other, 1);
        TyxSetItalic(other, 1);
        TyxPrint(other, 2, 2, "a");
        EXPECT_TRUE(TyxPictureExportPage(other, Path("a.wmf").c_str(), 1));
        // weight, slant, underline, strike-out, then five bytes
        const std::string file = Get("a.wmf"), look("\xBC\x02\1\0\0", 5);
        const std::size_t at = file.find(std::string(name) + '\0');
        ASSERT_NE(at, file.npos) << font;
        EXPECT_EQ(file.substr(at - 10, 5), look) << font;
    }
}

TEST_F(PageAsPicture, AnEmfHoldsCharactersAndAWmfBytes)
{
    const std::tuple<const char*, int, const char*, QString> cases[] = {
        {"Arial CE", 238, "\xA3\xF3\x64\x9F \x80", "Łódź €"},
        {"Symbol", 2, "abg", "abg"},
        {"Wingdings", 1, "\xFC\xD8v", u"\u00FC\u00D8v"_qs}};
    for (const auto& [font, charset, bytes, characters] : cases) {
        const HostDocument other;
        TyxSetFontName(other, font);
        TyxSetCharset(other, charset);
        TyxPrint(other, 2, 2, bytes);
        for (const char* name : {"a.wmf", "a.emf"}) EXPECT_TRUE(TyxPictureExportPage(other, Path(name).c_str(), 1));
        const std::string utf16(reinterpret_cast<const char*>(characters.utf16()), 2 * characters.size());
        EXPECT_TRUE(Contains(Get("a.wmf"), bytes) && Contains(Get("a.emf"), utf16)) << font;
    }
}

TEST_F(PageAsPicture, MetafilesAndBitmapsShowWhatThePainterShows)
{
    DrawSample(doc);
    TyxPicture(doc, 2, 2, -4, -2, Make("q.png").c_str());
    TyxSetPictureDefaultDPI(doc, 100, 100);
    for (int page = 1; page <= TyxGetPageCount(doc); ++page) {
        const auto blurred = [&](const std::string& name) {
            EXPECT_EQ(Export(name, page), 0);
            return Seen(name).scaled(50, 50, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        };
        const QImage painted = blurred("a.png");
        for (const char* name : {"a.wmf", "a.emf"}) {
            const QImage played = blurred(name);
            int worst = 0;
            for (int k = 0; k < 50 * 50; ++k)
                for (const auto part : {tyx::RedOf, tyx::GreenOf, tyx::BlueOf})
                    worst = std::max(
                        worst, std::abs(part(played.pixel(k % 50, k / 50)) - part(painted.pixel(k % 50, k / 50))));
            EXPECT_LT(worst, 60) << name << ", page " << page;
        }
    }
}

TEST_F(PageAsPicture, APartOfAnyPageStartsAtTheCorner)
{
    TyxPageBreak(doc);
    TyxPicture(doc, -100, 0, 0, 0, nullptr);
    TyxLine(doc, 3, 3, 20000, 20000); // far beyond what a WMF can count
    DrawQuarters();
    TyxGotoPage(doc, 1);
    TyxSetPictureDefaultDPI(doc, 100, 100);
    for (const std::string name : {"a.png", "a.wmf", "a.emf"}) {
        EXPECT_TRUE(TyxPictureExport(doc, Path(name).c_str(), 99, 4, 3, -2, -4));
        const QImage image = Seen(name);
        EXPECT_NEAR(image.width(), 79, 1) << name;
        EXPECT_NEAR(image.height(), 157, 1) << name;
        EXPECT_EQ(Quarters(image, 100, {0, 0, 2, 4}), "RGBY") << name;
    }
    EXPECT_EQ(TyxGetCurrentPage(doc), 1);
}

TEST_F(PageAsPicture, EachFormatHoldsItsDepthsAndRefusesOthers)
{
    DrawQuarters();
    TyxSetPictureDefaultDPI(doc, 50, 50);
    const struct {
        const char* name;
        int depth, dither;
        const char* seen; // null: refused
    } cases[] = {{"a.bmp", 4, 0, "RGBY"},
        {"a.bmp", 16, 0, "RGBY"},
        {"a.jpg", 24, 0, "RGBY"},
        {"a.tif", 32, 3, "RGBY"},
        {"a.png", 24, 4, "RGBY"},
        {"a.gif", 24, 3, "RGBY"},
        {"a.gif", 8, 0, "RGBY"},
        {"a.ppm", 8, 0, "RGBY"},
        {"a.tga", 24, 0, "RGBY"},
        {"a.pgm", 8, 0, "KWKW"},
        {"a.pbm", 1, 0, ""},
        {"a.pbm", 24, 1, ""},
        {"a.png", 1, 0, ""},
        {"b.gif", 24, 0, nullptr},
        {"b.jpg", 32, 0, nullptr},
        {"b.png", 16, 0, nullptr},
        {"b.png", 7, 0, nullptr},
        {"b.pbm", 24, 0, nullptr},
        {"b.pcx", 24, 0, nullptr}};
    for (const auto& [name, depth, dither, seen] : cases) {
        SCOPED_TRACE(name + (' ' + std::to_string(depth)));
        TyxSetPictureExportColorDepth(doc, depth);
        TyxSetPictureExportDither(doc, dither);
        EXPECT_EQ(Export(name), seen ? 0 : 350);
        if (!seen) continue;
        const QImage image = Seen(name);
        EXPECT_EQ(image.size(), QSize(413, 584));
        EXPECT_GT(qGray(image.pixel(400, 500)), 245) << "the paper";
        if (*seen) {
            EXPECT_EQ(Quarters(image, 50, {0, 0, 10, 10}), seen);
        }
    }
    EXPECT_EQ(Run("ls -A | grep -v '^a\\|seen\\|output'").output, "");
}

TEST_F(PageAsPicture, TiffAndGifTakeFurtherPages)
{
    DrawQuarters();
    TyxSetPictureExportColorDepth(doc, 8);
    TyxSetTiffExportOptions(doc, TYX_EXPORT_APPEND);
    TyxSetGifExportOptions(doc, TYX_EXPORT_APPEND);
    for (const auto& [name, type] :
        {std::pair<std::string, int>{"a.tif", TYX_PICTURE_TIFF}, {"a.gif", TYX_PICTURE_GIF}}) {
        TyxSetPictureType(doc, type);
        const TyxStream stream = TyxCreateMemoryStream(doc, 0);
        for (const int dpi : {30, 20, 10}) {
            TyxSetPictureDefaultDPI(doc, dpi, dpi);
            EXPECT_EQ(Export(name), 0);
            EXPECT_TRUE(TyxPictureExportPageStream(doc, stream, 1));
        }
        Put("stream-" + name, BytesOf(stream));
        EXPECT_EQ(Run("identify -format '%w ' *" + name).output, "248 165 82 248 165 82 ");
        EXPECT_EQ(Quarters(Seen(name + "[0]"), 30, {0, 0, 10, 10}), "RGBY");
    }
    const std::string tiff = Get("a.tif");
    EXPECT_EQ(Export("a.tif"), 350) << "a GIF behind a TIFF";
    EXPECT_TRUE(Get("a.tif") == tiff);
    TyxSetGifExportOptions(doc, 0);
    EXPECT_EQ(Export("a.gif"), 0);
    EXPECT_EQ(TyxGetPicturePageCount(doc, Path("a.gif").c_str()), 1);
}

TEST_F(PageAsPicture, ATabLeavesNoMark)
{
    TyxPrint(doc, 1, 1, "\t\x01\t");
    for (const char* name : {"a.png", "a.wmf"}) {
        EXPECT_EQ(Export(name), 0);
        const QImage seen = Seen(name);
        QImage paper = seen;
        paper.fill(Qt::white);
        EXPECT_TRUE(seen == paper) << name;
    }
}

TEST_F(PageAsPicture, ABarcodeIsRead)
{
    TyxNoPen(doc);
    TyxBarcode(doc, 2, 2, -5, -2, TYX_BARCODE_EAN13, "590123412345", nullptr);
    EXPECT_EQ(Export("a.png"), 0);
    EXPECT_EQ(Run("zbarimg -q --nodbus a.png").output, "EAN-13:5901234123457\n");
}

TEST_F(PageAsPicture, AFailureIsToldAndLeavesTheOlderFile)
{
    DrawSample(doc);
    EXPECT_FALSE(TyxPictureExportPage(doc, "", 1));
    EXPECT_EQ(TyxGetLastError(doc), 1);
    EXPECT_FALSE(TyxPictureExportPageStream(doc, TyxCreateMemoryStream(doc, 0), 1)) << "no type, and no name";
    EXPECT_EQ(Export("a.txt"), 1);
    EXPECT_EQ(Export("none/a.png"), 202);

    for (const char* name : {"a.png", "a.emf"}) Put(name, "older");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{1000, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const std::vector errors{Export("a.png"), Export("a.emf")};
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(errors, (std::vector{350, 202}));
    TyxSetPictureDefaultDPI(doc, 9999, 9999);
    EXPECT_EQ(Export("a.png"), 350);
    EXPECT_EQ(Run("ls -A | grep -v output; cat a.*").output, "a.emf\na.png\nolderolder");
}
