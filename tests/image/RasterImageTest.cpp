#include "image/Judge.h"
#include <QBuffer>
#include <QPainter>
#include <QTemporaryDir>

static const QRgb red = qRgb(255, 0, 0), white = qRgb(255, 255, 255), black = qRgb(0, 0, 0);

TEST(RasterImage, HasOneOfFourDepthsAndPaddedRows)
{
    const struct {
        int width, asked, bits, colors, rowBytes;
    } cases[] = {{10, 1, 1, 2, 4}, {10, 2, 4, 16, 8}, {10, 8, 8, 256, 12}, {3, 16, 24, 0, 12}, {3, 32, 24, 0, 12}};
    for (const auto& [width, asked, bits, colors, rowBytes] : cases) {
        const CRasterImage image(width, 2, asked);
        EXPECT_EQ(std::tuple(image.GetBpp(), image.GetNumColors(), image.GetRowBytes(), image.GetSize()),
            std::tuple(bits, colors, rowBytes, 40 + 4 * colors + 2 * rowBytes));
        EXPECT_EQ(image.GetPixelColor(1, 1), black);
    }
}

TEST(RasterImage, RefusesSizesThatMakeNoSenseAndStaysAsItWas)
{
    CRasterImage image = Sample();
    EXPECT_FALSE(image.Create(0, 10, 8));
    EXPECT_EQ(image.GetLastError(), "CRasterImage::Create : width and height must be greater than zero");
    for (const qint64 side : {14'143LL, 65'536LL, 1LL << 32, 1LL << 62}) {
        EXPECT_FALSE(image.Create(side, side, 8) || image.Create(side, side, 1) || image.Create(side, 14'143, 24));
        EXPECT_EQ(image.GetLastError(), "CRasterImage::Create can't allocate memory");
    }
    EXPECT_TRUE(LookAlike(image.ToBitmap(), Sample().ToBitmap()));
    image.Destroy();
    EXPECT_EQ(image.GetSize(), 0);
    EXPECT_TRUE(image.Create(7016, 9933, 24) && image.AlphaCreate()) << "a poster of A1, for print";
}

TEST(RasterImage, PalettePixelsTakeTheNearestColour)
{
    CRasterImage image(3, 1, 4);
    image.Clear(7);
    image.SetPaletteColor(5, qRgb(200, 20, 20));
    image.SetPixelColor(1, 0, red);
    EXPECT_EQ(QByteArray(reinterpret_cast<const char*>(image.GetBits()), 2).toHex(), "7577");
    EXPECT_EQ(image.GetPixelIndex(-1, 0), 7);
    image.SetTransIndex(5);
    EXPECT_EQ(image.GetPixelIndex(-1, 0), 5);
    image.SetImportantColors(5);
    EXPECT_EQ(image.NearestPaletteIndex(red), 0);
}

TEST(RasterImage, AnAlphaPlaneIsTakenFromAnotherPictureAndTurnedAlone)
{
    CRasterImage image = Sample(), gray = GraySample(), copy = Sample(4);
    EXPECT_FALSE(image.AlphaFlip() || image.AlphaCopy(gray) || image.AlphaFromGray(Sample(8)));
    ASSERT_TRUE(image.AlphaFromGray(gray) && image.AlphaFlip() && copy.AlphaCopy(image) && copy.AlphaMirror());
    EXPECT_EQ(image.AlphaGet(0, 0), gray.GetPixelIndex(0, 20));
    EXPECT_EQ(copy.AlphaGet(0, 0), gray.GetPixelIndex(36, 20));
    EXPECT_FALSE(Sample(24, {5, 5}).AlphaCopy(image));
}

TEST(RasterImage, LongWorkTellsItsProgressAndCanBeCancelled)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("banner");
    const CRasterImage before = Sample(24, {300, 200});
    ASSERT_TRUE(Sample(24, {900, 900}).Save(path, ImageType::Jpeg)); // which a cut alone does not make fail
    const std::function<bool(CRasterImage&)> works[] = {[&](auto& image) { return image.Load(path); },
        [&](auto& image) { return image.Load(path, ImageType::Jpeg); },
        [](auto& image) { return image.Resample({30, 20}, Interpolation::Bilinear, Overflow::Repeat); },
        [](auto& image) { return image.RotateLeft(); }};
    for (const auto& work : works) {
        CRasterImage image = before, unwatched = before;
        image.SetProgressHandler([](int percent) { return percent < 10; });
        EXPECT_FALSE(work(image));
        EXPECT_EQ(image.GetLastError(), "Cancelled");
        EXPECT_EQ(image.ToBitmap(), before.ToBitmap());
        image.SetProgressHandler([](int percent) { return percent <= 100; });
        EXPECT_TRUE(work(image) && work(unwatched));
        EXPECT_EQ(image.ToBitmap(), unwatched.ToBitmap());
    }
}

// ---- Files

TEST(ImageFiles, AnotherTypeThanAskedIsReadAndAFailureChangesNothing)
{
    const QTemporaryDir folder;
    const QString picture = folder.filePath("logo.jpg"), text = folder.filePath("notes.gif");
    ASSERT_TRUE(Sample().Save(picture, ImageType::Png));
    QFile notes(text);
    ASSERT_TRUE(notes.open(QIODevice::WriteOnly) && notes.write("Les portes 4 et 12 se remontent.\n") && notes.flush());

    CRasterImage image;
    ASSERT_TRUE(image.Load(picture, ImageType::Jpeg));
    EXPECT_EQ(image.GetType(), ImageType::Png);
    EXPECT_FALSE(image.Load(text, ImageType::Gif));
    EXPECT_EQ(image.GetLastError(), "Not a GIF");
    EXPECT_FALSE(image.Load(text));
    EXPECT_EQ(image.GetLastError(), "Decode: Unknown or wrong format");
    EXPECT_FALSE(image.Load(folder.filePath("missing.png")));
    EXPECT_FALSE(image.Load(folder.path()));
    EXPECT_TRUE(LookAlike(image.ToBitmap(), Sample().ToBitmap()));
    EXPECT_EQ(CRasterImage::ReadSize(text), QSize(0, 0));
}

TEST(ImageFiles, ARefusedSaveLeavesTheOldFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("logo");
    ASSERT_TRUE(Sample().Save(path, ImageType::Bmp));
    const std::tuple<CRasterImage, ImageType, const char*> cases[] = {
        {Sample(), ImageType(16), "Encode: Unknown format"},
        {CRasterImage(), ImageType::Png, "null image!!!"},
        {Sample(8), ImageType::Jpeg, "JPEG can save only RGB or GreyScale images"},
        {Sample(8, {256, 256}), ImageType::Ico, "Can't save this image as icon"},
    };
    for (const auto& [image, type, text] : cases) {
        EXPECT_FALSE(image.Save(path, type));
        EXPECT_EQ(image.GetLastError(), text);
        EXPECT_EQ(CRasterImage::ReadSize(path), Sample().GetDimensions());
    }
}

TEST(ImageFiles, AFullDiskIsAFailure)
{
    QFile full("/dev/full");
    ASSERT_TRUE(full.open(QIODevice::WriteOnly));
    const CRasterImage image = Sample(4);
    EXPECT_FALSE(image.Encode(full, ImageType::Gif));
    EXPECT_EQ(image.GetLastError(), "Write Error in GIF file");
}

TEST(ImageFiles, APictureIsReadFromWhereTheStreamStandsAndKeepsNothingOfTheLast)
{
    for (const ImageType type : {ImageType::Bmp, ImageType::Ico, ImageType::Gif, ImageType::Png, ImageType::Tiff}) {
        QBuffer stream;
        stream.setData("before" + Encoded(Sample(8), type));
        ASSERT_TRUE(stream.open(QIODevice::ReadOnly) && stream.seek(6));
        CRasterImage image = WithAlpha(Sample(8));
        image.SetTransIndex(0);
        EXPECT_TRUE(image.Decode(stream));
        EXPECT_TRUE(LookAlike(image.ToBitmap(), Sample(8).ToBitmap())) << int(type);
    }
}

// ---- Drawing

static QImage OverRed(const CRasterImage& image, QRect place, QRect clip = {})
{
    QImage canvas(8, 4, QImage::Format_RGB32);
    canvas.fill(red);
    QPainter painter(&canvas);
    image.DrawInRect(painter, place, clip);
    EXPECT_FALSE(painter.hasClipping());
    return canvas;
}

static QString TopRow(const QImage& canvas)
{
    QString row;
    for (int x = 0; x < canvas.width(); ++x)
        row += QHash<QRgb, QChar>{{red, '.'}, {white, 'W'}, {black, 'B'}}.value(canvas.pixel(x, 0), '?');
    return row;
}

TEST(Drawing, StretchesClipsAndLeavesOutWhatIsTransparent)
{
    for (const int bits : {1, 4, 8, 24}) {
        CRasterImage image(2, 2, bits);
        image.SetPaletteColor(1, white);
        image.SetPixelColor(1, 1, white);
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, -1, -1})), ".BW.....");
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4})), ".BBBWWW.");
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4}, {3, 0, 2, 4})), "...BW...");
        image.SetTransColor(white);
        image.SetTransIndex(1);
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4})), ".BBB....");
        image.SetAlphaMax(0);
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4})), "........");
        image.SetTransIndex(-1);
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4})), ".BBBWWW.");
        image.Enable(false);
        EXPECT_EQ(TopRow(OverRed(image, {1, 0, 6, 4})), "........");
    }
}

TEST(Drawing, BlendsAndConvertsAgainOnlyAfterAChange)
{
    CRasterImage image(1, 1, 24);
    image.AlphaCreate();
    image.AlphaSet(0, 0, 128);
    EXPECT_NEAR(qRed(OverRed(image, {0, 0, 1, 1}).pixel(0, 0)), 126, 2);
    const qint64 converted = image.ToBitmap().cacheKey();
    OverRed(image, {0, 0, 5, 3});
    EXPECT_EQ(image.ToBitmap().cacheKey(), converted);
    image.SetPixelColor(0, 0, white, true);
    EXPECT_EQ(TopRow(OverRed(image, {0, 0, 1, 1})), "W.......");
}

TEST(Drawing, BitmapsAndIconsComeBack)
{
    CRasterImage image;
    for (const int bits : {1, 4, 8, 24}) {
        EXPECT_TRUE(image.FromBitmap(Sample(bits).ToBitmap()));
        EXPECT_TRUE(LookAlike(image.ToBitmap(), Sample(bits).ToBitmap()));
    }
    EXPECT_TRUE(image.FromIcon(WithAlpha(Sample()).ToBitmap()));
    EXPECT_FALSE(image.FromIcon({}));
    EXPECT_TRUE(LookAlike(image.ToBitmap(), WithAlpha(Sample()).ToBitmap()));
}
