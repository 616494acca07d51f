#include "image/Judge.h"

// Of 3 x 2 pixels.
static QByteArray Targa(int kind, int bits, int descriptor, const char* data, const char* map = "0000 0000 00")
{
    const QByteArray mapFields = QByteArray::fromHex(map);
    return QByteArray(1, 0) + char(mapFields[4] != 0) + char(kind) + mapFields +
           QByteArray::fromHex("00000000 0300 0200") + char(bits) + char(descriptor) + QByteArray::fromHex(data);
}

TEST(Tga, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"TGA",
             "-compress RLE TGA",
             "alpha TGA",
             "alpha -compress RLE TGA",
             "-colors 50 -type Palette TGA",
             "-colorspace Gray TGA",
             "-colorspace Gray -compress RLE TGA",
             "-orient TopLeft TGA"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Tga));
}

TEST(Tga, OthersReadWhatItWrites)
{
    for (const CRasterImage& image : {Sample(8), Sample(), WithAlpha(Sample())})
        EXPECT_TRUE(TheyRead(image, ImageType::Tga, "TGA"));
    const CRasterImage small = Sample(4);
    EXPECT_EQ(Encoded(small, ImageType::Tga), "");
    EXPECT_EQ(small.GetLastError(), "Bit depth must be 8 or 24");
}

TEST(Tga, FollowsPacketsDirectionsAndTheSizeOfColours)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {Targa(11, 8, 0, "0101 02 8203 0004"), "ff030303 ff030303 ff040404 ff010101 ff020202 ff030303"},
        {Targa(11, 8, 0x30, "8001 0302030405 8006"), "ff030303 ff020202 ff010101 ff060606 ff050505 ff040404"},
        {Targa(10, 32, 0x20, "82000000ff 8200000000"), "ff000000 ff000000 ff000000 0 0 0"},
        {Targa(10, 16, 0, "82007c 821f00"), "ff0000f8 ff0000f8 ff0000f8 fff80000 fff80000 fff80000"},
        {Targa(9, 8, 0, "007c e003 8200 8201", "0000 0200 10"),
            "ff00f800 ff00f800 ff00f800 fff80000 fff80000 fff80000"},
        {Targa(9, 8, 0, "01020300 04050600 8205 8206", "0500 0200 20"),
            "ff060504 ff060504 ff060504 ff030201 ff030201 ff030201"},
    };
    for (const auto& [file, fromTheTop] : cases) EXPECT_EQ(PixelsOf(Decoded(file)), fromTheTop);
}

TEST(Tga, SaysWhatItRefuses)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {"short", "Not a TGA"},
        {Targa(4, 8, 0, "010203040506"), "Unknown TGA image type"},
        {Targa(3, 7, 0, "010203040506"), "bad TGA header"},
        {Targa(1, 8, 0, "010203040506", "0000 0101 18"), "bad TGA header"},
        {Targa(3, 8, 0, "0102030405"), "corrupted TGA"},
        {Targa(11, 8, 0, "0501"), "corrupted TGA"},
    };
    for (const auto& [file, text] : cases) EXPECT_EQ(Decoded(file, ImageType::Tga).GetLastError(), text);
}
