#include "image/Judge.h"

// One line, with the colours 1, 2, 3 and then black in its header.
static QByteArray Pcx(int width, int bits, int planes, int lineBytes, const char* data)
{
    QByteArray header =
        QByteArray::fromHex("0a050100 00000000 00000000 2c016000 000001 000002 000003").leftJustified(128, 0);
    header[3] = bits, header[8] = width - 1, header[65] = planes, header[66] = lineBytes;
    return header + QByteArray::fromHex(data);
}

TEST(Pcx, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"PCX", "alpha PCX", "-colors 200 PCX", "-colors 12 PCX"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Pcx));
}

TEST(Pcx, OthersReadWhatItWrites)
{
    for (const CRasterImage& image : {Sample(4), Sample(8), Sample(), Sample(24, {200, 3}), WithAlpha(Sample())})
        EXPECT_TRUE(TheyRead(image, ImageType::Pcx, "PCX"));
}

TEST(Pcx, ASetBitIsWhite)
{
    CRasterImage image = Sample(1);
    const QByteArray file = Encoded(image, ImageType::Pcx);
    EXPECT_TRUE(LookAlike(image.ToBitmap(), Decoded(file).ToBitmap()));
    EXPECT_TRUE(
        LookAlike(image.ToBitmap(), Seen(file, "PCX", "-negate"))); // it takes it for black, whatever the header says
    image.SwapIndex(0, 1);
    EXPECT_EQ(Encoded(image, ImageType::Pcx), file);
}

TEST(Pcx, EachPlaneFillsItsBytesOfALine)
{
    CRasterImage colors(3, 1, 24), bits(3, 1, 1);
    colors.SetPixelColor(0, 0, qRgb(200, 7, 0));
    bits.SetGrayPalette();
    bits.SetPixelIndex(2, 0, 1);
    EXPECT_EQ(Encoded(colors, ImageType::Pcx).mid(128).toHex(' '), "c1 c8 c2 00 00 07 c2 00 00 c3 00 00");
    EXPECT_EQ(Encoded(bits, ImageType::Pcx).mid(128).toHex(' '), "20 00");
}

TEST(Pcx, UnpacksSmallIndexes)
{
    for (const QByteArray& file : {Pcx(3, 2, 1, 2, "1800"), Pcx(3, 4, 1, 2, "0120"), Pcx(3, 1, 2, 2, "4000 2000")}) {
        const CRasterImage image = Decoded(file);
        EXPECT_EQ(PixelsOf(image), "ff000001 ff000002 ff000003");
        EXPECT_EQ(image.GetXDPI(), 300);
    }
}

TEST(Pcx, SaysWhatItRefuses)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {"\x0A", "Can't read PCX image"},
        {QByteArray(128, 1), "Error: Not a PCX file"},
        {QByteArray(128, 10), "PCX file has unknown encoding scheme"},
        {Pcx(2, 1, 5, 2, "ca00"), "Can't handle image with more than 4 planes"},
        {Pcx(2, 8, 2, 2, "c400"), "Can't handle more than 1 bit per pixel"},
        {Pcx(3, 8, 3, 2, "c600"), "corrupted PCX"},
        {Pcx(2, 8, 3, 2, "c500"), "corrupted PCX"},
        {Pcx(2, 8, 3, 2, "c700"), "repeat count spans end of image"},
        {Pcx(2, 8, 1, 2, "c200 0b"), "bad color map signature"},
    };
    for (const auto& [file, text] : cases) EXPECT_EQ(Decoded(file, ImageType::Pcx).GetLastError(), text);
}
