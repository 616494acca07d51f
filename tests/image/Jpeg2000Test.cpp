#include "image/Judge.h"
#include <QBuffer>

using enum ImageType;

static const char cannotLoad[] = "error: cannot load image data";

static CRasterImage OfQuality(CRasterImage image, int quality)
{
    image.SetJpegQuality(quality);
    return image;
}

static QByteArray Hex(const char* digits) { return QByteArray::fromHex(digits); }

static QByteArray Sun(int bits, int coding, const char* data) // 3 x 1
{
    return Hex("59a66a95 00000003 00000001 000000") + char(bits) + Hex("00000000 000000") + char(coding) +
           QByteArray(8, 0) + Hex(data);
}

TEST(Jpeg2000, ReadsWhatOthersWrite)
{
    const std::tuple<const char*, ImageType, int> cases[] = {
        {"JP2", Jp2, 0},
        {"alpha JP2", Jp2, 0},
        {"-colorspace Gray JP2", Jp2, 0},
        {"-depth 16 JP2", Jp2, 1},
        {"-depth 12 -colorspace Gray J2K", Jpc, 1},
        {"-define jp2:rate=8 J2K", Jpc, 0},
        {"-colorspace Gray -depth 8 PGX", Pgx, 0},
        {"-colorspace Gray -depth 16 PGX", Pgx, 1},
        {"-compress None PBM", Pnm, 0},
        {"-compress None PGM", Pnm, 0},
        {"-compress None PPM", Pnm, 0},
        {"PBM", Pnm, 0},
        {"-depth 4 PGM", Pnm, 0},
        {"-set comment 12 PPM", Pnm, 0},
        {"-depth 16 PPM", Pnm, 1},
        {"SUN", Ras, 0},
        {"alpha SUN", Ras, 0},
        {"-colors 100 SUN", Ras, 0},
        {"-monochrome SUN", Ras, 0},
    };
    for (const auto& [recipe, type, tolerance] : cases) EXPECT_TRUE(WeRead(recipe, type, tolerance));
}

TEST(Jpeg2000, OthersReadWhatItWrites)
{
    const std::pair<ImageType, const char*> formats[] = {{Jp2, "JP2"}, {Jpc, "J2K"}, {Pnm, "PNM"}, {Ras, "SUN"}};
    for (const auto& [type, format] : formats)
        for (const CRasterImage& image : {Sample(), GraySample(), Sample(24, {1, 2})})
            EXPECT_TRUE(TheyRead(OfQuality(image, 100), type, format)) << format;
    EXPECT_TRUE(TheyRead(GraySample(), Pgx, "PGX"));
}

TEST(Jpeg2000, TheQualityIsAShareOfThePlainSize)
{
    const CRasterImage image = OfQuality(Decoded(Made("-resize 200x200! -seed 1 +noise Gaussian PPM")), 10);
    EXPECT_NEAR(Encoded(image, Jp2).size(), 200 * 200 * 3 / 10, 600);
    EXPECT_TRUE(TheyRead(Sample(), Jp2, "JP2", 2));
}

TEST(Jpeg2000, LumaAndChromaBecomeColours)
{
    QByteArray file = Made("-colorspace YCbCr -set colorspace sRGB JP2");
    file[file.indexOf("colr") + 10] = 18;
    EXPECT_TRUE(LookAlike(Decoded(file).ToBitmap(), Sample().ToBitmap(), 4));
}

TEST(Jpeg2000, OtherComponentsAreFrames)
{
    QBuffer file;
    file.setData(Made("alpha -colorspace Gray JP2"));
    file.open(QIODevice::ReadOnly);
    CRasterImage image;
    image.SetFrame(2);
    EXPECT_FALSE(image.Decode(file, Pnm));
    EXPECT_EQ(image.GetLastError(), "wrong frame!");
    image.SetFrame(1);
    ASSERT_TRUE(image.Decode(file, Pnm));
    EXPECT_EQ(image.GetNumFrames(), 2);
    EXPECT_EQ(image.GetPixelIndex(10, 3), WithAlpha(Sample()).AlphaGet(10, 3));
}

TEST(Jpeg2000, ReadsTheRarerFormsOfItsFamily)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {"P1#a\n3 1 01#b\n0", "ffffffff ff000000 ffffffff"},
        {"P2 3 1 10 0 5 99", "ff000000 ff888888 ffffffff"},
        {"PG LM -12 3 1\n" + Hex("00f8 0000 ff07"), "ff000000 ff808080 ffffffff"},
        {Sun(8, 2, "8000 800107 00"), "ff808080 ff070707 ff070707"},
        {Sun(32, 1, "00010203 00040506 00070809"), "ff030201 ff060504 ff090807"},
    };
    for (const auto& [file, pixels] : cases) EXPECT_EQ(PixelsOf(Decoded(file)), pixels);
}

TEST(Jpeg2000, SaysWhatItRefuses)
{
    const QByteArray stream = Encoded(GraySample(), Jpc);
    const auto sized = [&](const char* side) { // the picture and its one tile
        return QByteArray(stream).replace(8, 8, Hex(side) + Hex(side)).replace(24, 8, Hex(side) + Hex(side));
    };
    const std::pair<QByteArray, const char*> cases[] = {
        {"P6 60000 60000 255 ", cannotLoad},
        {"P2 2 1 255 1 x", cannotLoad},
        {Sun(16, 1, "000000000000"), cannotLoad},
        {stream.chopped(20), cannotLoad},
        {QByteArray(stream).replace(41, 1, "A"), "error: too much components"},
        {sized("0000ffff"), "CRasterImage::Create can't allocate memory"},
        {sized("00001f00").replace(55, 2, Hex("0000")), cannotLoad}, // in four million blocks
    };
    for (const auto& [file, text] : cases) EXPECT_EQ(Decoded(file, Jp2).GetLastError(), text);

    const std::tuple<CRasterImage, ImageType, const char*> pictures[] = {
        {Sample(), Pgx, "PGX can save only GrayScale images"},
        {Sample(8), Jp2, "Can save only RGB or GrayScale images"},
    };
    for (const auto& [image, type, text] : pictures) {
        EXPECT_EQ(Encoded(image, type), "");
        EXPECT_EQ(image.GetLastError(), text);
    }
}
