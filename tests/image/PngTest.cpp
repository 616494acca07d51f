#include "image/codecs/RasterImagePNG.h"
#include "image/Judge.h"

TEST(Png, ReadsEveryKindWithItsTransparency)
{
    const QString gray = "-grayscale Rec601Luma -define png:color-type=", onOff = "-channel A -threshold 50% +channel ";
    const QString recipes[] = {"PNG24",
        "PNG48",
        "alpha PNG32",
        "alpha PNG64",
        "alpha " + onOff + "PNG24",
        "alpha PNG8",
        "alpha -colors 60 PNG",
        "-colors 3 PNG",
        "-colors 14 PNG",
        "-monochrome PNG",
        gray + "0 -depth 2 PNG",
        gray + "0 -depth 4 PNG",
        gray + "0 -define png:bit-depth=16 PNG",
        gray + "0 -fill black -draw \"rectangle 0,0 5,5\" -transparent black PNG",
        "alpha " + gray + "4 PNG",
        "alpha " + gray + "4 -define png:bit-depth=16 PNG"};
    for (QString recipe : recipes) {
        const int tolerance = recipe.contains("=16"); // the low byte is dropped, not rounded
        EXPECT_TRUE(WeRead(recipe, ImageType::Png, tolerance));
        EXPECT_TRUE(WeRead(recipe.insert(recipe.lastIndexOf("PNG"), "-interlace PNG "), ImageType::Png, tolerance));
    }
    EXPECT_TRUE(WeRead("-resize 2x1! -interlace PNG PNG24", ImageType::Png));
}

TEST(Png, OthersReadWhatItWrites)
{
    CRasterImage byIndex = Sample(8), byColor = Sample(), byPalette = Sample(4);
    byIndex.SetTransIndex(5);
    byColor.SetTransColor(byColor.GetPixelColor(3, 3)), byColor.SetTransIndex(0);
    byPalette.SetPaletteColor(3, qRgba(10, 20, 30, 128));
    for (CRasterImage image :
        {Sample(1), Sample(), WithAlpha(Sample()), WithAlpha(byIndex), byIndex, byColor, byPalette})
        for (const quint32 option : {0u, CRasterImagePNG::Interlaced}) {
            image.SetCodecOption(option, ImageType::Png);
            EXPECT_TRUE(TheyRead(image, ImageType::Png, "PNG"));
            EXPECT_EQ(Decoded(Encoded(image, ImageType::Png)).GetCodecOption(), option);
        }
    const CRasterImage again = Decoded(Encoded(byIndex, ImageType::Png));
    EXPECT_EQ(std::pair(again.GetTransIndex(), again.AlphaPaletteIsValid()), std::pair(0, false));
}

TEST(Png, KeepsItsResolutionAndFailsWhenCut)
{
    const QByteArray file = Encoded(Decoded(Made("-units PixelsPerInch -density 300x72 PNG")), ImageType::Png);
    EXPECT_EQ(Output("exiftool -s3 -PixelsPerUnitX -PixelsPerUnitY FILE", file), "11811\n2835\n");
    EXPECT_EQ(Decoded(file.chopped(30), ImageType::Png).GetLastError(), "Read Error");
}
