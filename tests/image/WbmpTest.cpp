#include "image/Judge.h"

TEST(Wbmp, AgreesWithOthers)
{
    EXPECT_TRUE(WeRead("-monochrome WBMP", ImageType::Wbmp));
    EXPECT_TRUE(WeRead("-resize 300x130! -monochrome WBMP", ImageType::Wbmp));
    CRasterImage wide = Sample(1, {200, 9});
    EXPECT_TRUE(TheyRead(wide, ImageType::Wbmp, "WBMP"));
    EXPECT_EQ(Encoded(wide, ImageType::Wbmp).left(5).toHex(' '), "00 00 81 48 09");
    wide.SwapIndex(0, 1);
    EXPECT_TRUE(TheyRead(wide, ImageType::Wbmp, "WBMP"));
}

TEST(Wbmp, SaysWhatItRefuses)
{
    const std::pair<const char*, const char*> cases[] = {
        {"000001", "Not a WBMP"},
        {"01000101 00", "Unsupported WBMP type"},
        {"00000001 00", "Corrupted WBMP"},
        {"0000 ffff7f ffff7f 00", "Corrupted WBMP"},
    };
    for (const auto& [file, text] : cases)
        EXPECT_EQ(Decoded(QByteArray::fromHex(file), ImageType::Wbmp).GetLastError(), text);
    for (const CRasterImage& image : {Sample(1, {300, 2}), Sample(8)}) {
        EXPECT_EQ(Encoded(image, ImageType::Wbmp), "");
        EXPECT_EQ(image.GetLastError(), "Can't save this image as WBMP");
    }
}
