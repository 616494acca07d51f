#include "image/Judge.h"

TEST(Ico, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"ICO",
             "alpha ICO",
             "-monochrome ICO",
             "-colors 14 ICO",
             "alpha -channel A -threshold 50% +channel -colors 99 ICO"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Ico));
    EXPECT_FALSE(Decoded(Made("-resize 256x256! ICO")).IsValid());
}

TEST(Ico, OthersReadWhatItWrites)
{
    for (const int bits : {1, 4, 8, 24}) EXPECT_TRUE(TheyRead(Sample(bits), ImageType::Ico, "ICO"));
    EXPECT_TRUE(TheyRead(WithAlpha(Sample(24, {255, 255})), ImageType::Ico, "ICO"));
}

TEST(Ico, TheMaskBecomesTheSimplestTransparencyThatSaysTheSame)
{
    CRasterImage fewColors = Sample(8), allColors = Sample(4), oneColor = Sample();
    fewColors.SetTransIndex(0), allColors.SetTransIndex(0), oneColor.SetTransIndex(0);
    oneColor.SetTransColor(oneColor.GetPixelColor(3, 3));
    for (const auto& [image, needsAlpha] : {std::pair(fewColors, false), {allColors, true}, {oneColor, false}}) {
        EXPECT_TRUE(TheyRead(image, ImageType::Ico, "ICO"));
        EXPECT_EQ(Decoded(Encoded(image, ImageType::Ico)).AlphaIsValid(), needsAlpha);
    }

    QByteArray black = Encoded(CRasterImage(2, 1, 24), ImageType::Ico);
    black[black.size() - 4] = '\x80'; // hides one of two pixels of the same colour
    const QImage shown = Decoded(black).ToBitmap();
    EXPECT_EQ(std::pair(qAlpha(shown.pixel(0, 0)), qAlpha(shown.pixel(1, 0))), std::pair(0, 255));
}

TEST(Ico, EachEntryIsAFrame)
{
    const QByteArray file = Made("-define icon:auto-resize=48,32,16 ICO");
    EXPECT_EQ(Decoded(file, ImageType::Unknown, 2).GetWidth(), 16);
    const CRasterImage missing = Decoded(file, ImageType::Ico, 3);
    EXPECT_FALSE(missing.IsValid());
    EXPECT_EQ(missing.GetNumFrames(), 3);
}
