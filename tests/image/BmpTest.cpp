#include "image/codecs/bitmap/Dib.h"
#include "image/Judge.h"

// Without a file header, which is allowed.
static QByteArray Bitmap(const DibHeader& header, const char* hex)
{
    CByteWriter out;
    header.Write(out);
    return out.bytes + QByteArray::fromHex(hex);
}

static QString Indexes(const CRasterImage& image)
{
    QStringList rows(image.GetHeight());
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < image.GetWidth(); ++x) rows[y] += QString::number(image.GetPixelIndex(x, y));
    return rows.join(' ');
}

TEST(Bmp, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"BMP3",
             "BMP",
             "BMP2",
             "-colorspace Gray -threshold 50% -colors 2 BMP3",
             "-colors 16 BMP3",
             "-colors 16 BMP2",
             "-colors 200 -compress None BMP3",
             "-colors 200 -compress RLE BMP3",
             "-colors 2 BMP",
             "-colors 200 BMP",
             "-colors 200 -compress RLE BMP",
             "alpha BMP"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Bmp));
}

TEST(Bmp, OthersReadWhatItWrites)
{
    for (const int bits : {1, 4, 8, 24}) EXPECT_TRUE(TheyRead(Sample(bits), ImageType::Bmp, "BMP"));
    CRasterImage image = Sample();
    image.SetXDPI(300);
    const CRasterImage again = Decoded(Encoded(image, ImageType::Bmp));
    EXPECT_EQ(QSize(again.GetXDPI(), again.GetYDPI()), QSize(300, 96));
}

TEST(Bmp, WidePixelsBecomeThreeBytes)
{
    const struct {
        DibHeader header;
        const char* data;
        QList<QRgb> fromTheTop;
    } cases[] = {
        {{.width = 1, .height = -3, .bits = 16, .compression = DibHeader::BitFields},
            "00f80000 e0070000 1f000000  00f80000 e0070000 1f000000",
            {qRgb(248, 0, 0), qRgb(0, 252, 0), qRgb(0, 0, 248)}},
        {{.width = 1, .height = 2, .bits = 16}, "007c0000 e003", {qRgb(0, 248, 0), qRgb(248, 0, 0)}},
        {{.width = 1, .height = 1, .bits = 32}, "01020300", {qRgb(3, 2, 1)}},
        {{.width = 1, .height = 1, .bits = 32, .compression = DibHeader::BitFields},
            "ff000000 00ff0000 0000ff00  01020300",
            {qRgb(1, 2, 3)}},
        {{.width = 1, .height = 1, .bits = 32, .compression = DibHeader::BitFields}, // eleven, eleven and ten bits
            "0000e0ff 00fc1f00 ff030000  ffff1fe0",
            {qRgb(224, 255, 255)}},
        {{.size = 56, .width = 1, .height = 2, .bits = 16, .compression = DibHeader::BitFields},
            "000f0000 f0000000 0f000000 00f00000  0f800000 f0ff0000",
            {qRgb(240, 240, 0), qRgba(0, 0, 240, 136)}},
        {{.size = 56, .width = 1, .height = 1, .bits = 16, .compression = DibHeader::BitFields}, // a mask, but no alpha
            "000f0000 f0000000 0f000000 00f00000  0f000000",
            {qRgb(0, 0, 240)}},
    };
    for (const auto& [header, data, fromTheTop] : cases) {
        const QImage image = Decoded(Bitmap(header, data)).ToBitmap();
        QList<QRgb> colors;
        for (int y = 0; y < image.height(); ++y) colors << image.pixel(0, y);
        EXPECT_EQ(colors, fromTheTop) << data;
    }
}

TEST(Bmp, RunsThatLeaveThePictureAreDropped)
{
    const DibHeader header{.width = 5, .height = 3, .bits = 4, .compression = DibHeader::Rle4, .colors = 1};
    // A run too long, a new line; a move, three single pixels; a move far out, a run.
    EXPECT_EQ(Indexes(Decoded(Bitmap(header, "00000000  0912 0000  00020101 00033450  0002ff00 0477 0001"))),
        "12121 00000 03450");
}

TEST(Bmp, SaysWhatItRefuses)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {"BM", "Not a BMP"},
        {Bitmap({.size = 200, .width = 1, .height = 1, .bits = 24}, QByteArray(400, '0')), "Error reading BMP info"},
        {Bitmap({.width = 1, .height = 1, .bits = 7}, "00000000"), "Error reading BMP info"},
        {Bitmap({.width = 1, .height = 1, .bits = 8, .compression = 4}, ""), "compression type not supported"},
        {Bitmap({.width = 1, .height = 1, .bits = 24, .compression = 1}, ""), "unknown compression"},
        {Bitmap({.width = 65535, .height = 65535, .bits = 24}, ""), "corrupted BMP"},
        {Bitmap({.width = 65535, .height = 65535, .bits = 8, .compression = DibHeader::Rle8}, ""),
            "CRasterImage::Create can't allocate memory"},
    };
    for (const auto& [file, text] : cases) EXPECT_EQ(Decoded(file, ImageType::Bmp).GetLastError(), text);
}
