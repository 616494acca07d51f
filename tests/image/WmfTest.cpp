#include "Fixture.h"
#include "image/codecs/RasterImageWMF.h"
#include "image/Judge.h"
#include "metafile/Recording.h"

static QByteArray Placeable(QSize size, int dpi = 96)
{
    return Wmf(size, {}).replace(14, 8, Packed({dpi, 0, 0, 0x5711 ^ size.width() ^ size.height() ^ dpi}, 2));
}

TEST(Wmf, ALogoIsDetectedAndDrawn)
{
    for (const char* name : {"metafile/logo.wmf", "metafile/logo.emf"}) {
        CRasterImage logo;
        ASSERT_TRUE(logo.Load(TestFile(name), ImageType::Jpeg)) << name;
        EXPECT_EQ(logo.GetType(), ImageType::Wmf);
        EXPECT_EQ(CRasterImage::ReadSize(TestFile(name)), logo.GetDimensions());
        EXPECT_EQ(logo.ToBitmap().pixel(logo.GetWidth() / 2, logo.GetHeight() / 4), 0xFFFFC000);
    }
}

TEST(Wmf, IsDrawnOnWhiteAtTheResolutionOfAScreen)
{
    const std::pair<QByteArray, QSize> cases[] = {
        {Placeable({2540, 1270}, 2540), {96, 48}},
        {Placeable({8000, 2000}), {4000, 1000}},
        {Emf({80, 16000}, {}), {20, 4000}},
        {Emf({INT_MAX / 10, 1}, {}), {4000, 1}},
    };
    for (const auto& [file, size] : cases) {
        const CRasterImage image = Decoded(file);
        EXPECT_EQ(image.GetDimensions(), size);
        EXPECT_EQ(image.GetPixelColor(0, 0), 0xFFFFFFFF);
    }
    CByteReader in(Placeable({10, 10}));
    EXPECT_EQ(CRasterImageWMF({50, 20}).ReadSize(in), QSize(50, 20));
}

TEST(Wmf, SaysWhatItRefuses)
{
    const std::pair<QByteArray, const char*> cases[] = {
        {Wmf({10, 10}, {}), "corrupted WMF"}, // without its checksum
        {Placeable({10, 10}, 0), "corrupted WMF"},
        {Placeable({100, 100}, 2541), "corrupted WMF"},
        {Placeable({10, 10}).replace(28, 1, "\x40"), "corrupted WMF"},
        {Emf({10, 10}, {}).chopped(4), "corrupted WMF"},
        {Placeable({10, 0}), "empty WMF"},
    };
    for (const auto& [file, text] : cases) EXPECT_EQ(Decoded(file, ImageType::Wmf).GetLastError(), text);
    const CRasterImage image = Sample();
    EXPECT_EQ(Encoded(image, ImageType::Wmf), "");
    EXPECT_EQ(image.GetLastError(), "Save WMF not supported");
}
