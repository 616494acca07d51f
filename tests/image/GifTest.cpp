#include "image/codecs/gif/GifCoding.h"
#include "image/codecs/gif/RasterImageGIF.h"
#include "image/Judge.h"
#include <random>

TEST(Gif, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"-colors 256 GIF",
             "-colors 256 GIF87",
             "alpha -colors 255 GIF",
             "-colorspace Gray -threshold 50% -colors 2 GIF",
             "-colors 16 -interlace GIF GIF",
             "-resize 37x3! -interlace GIF GIF",
             "-resize 400x300! -seed 1 +noise Random -colors 256 GIF"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Gif));
}

// Noise fills the table of strings, then come runs of every length, then one that outgrows the table of runs.
static CRasterImage NoiseAndRuns(int bits)
{
    CRasterImage image = Sample(bits, {400, 300});
    std::mt19937 random(bits);
    for (int i = 0, index = 0; i < 400 * 250; ++i) {
        if (i < 400 * 80 || random() % (i < 400 * 150 ? 9 : 300) == 0) index = random() % (i < 400 * 80 ? 256 : 3);
        image.SetPixelIndex(i % 400, i / 400, index);
    }
    return image;
}

TEST(Gif, OthersReadEachCompression)
{
    for (const int bits : {1, 4, 8}) {
        CRasterImage image = NoiseAndRuns(bits), blank(400, 300, bits);
        image.SetTransIndex(1);
        for (const auto compression : {GifCompression::Lzw, GifCompression::Plain, GifCompression::RunLength}) {
            image.SetCodecOption(quint32(compression), ImageType::Gif);
            blank.SetCodecOption(quint32(compression), ImageType::Gif);
            EXPECT_TRUE(TheyRead(image, ImageType::Gif, "GIF")) << int(compression);
            EXPECT_EQ(Encoded(blank, ImageType::Gif).size() < 2000, compression != GifCompression::Plain);
        }
    }
    EXPECT_EQ(Encoded(Sample(4), ImageType::Gif).left(11).toHex(' '), "47 49 46 38 39 61 25 00 15 00 e3");
}

TEST(Gif, TrueColoursAreWrittenAsTiles)
{
    for (const auto& [size, tiles] : {std::pair(QSize(40, 20), 6), {{40, 10}, 3}, {{10, 20}, 2}, {{5, 5}, 1}}) {
        CRasterImage image = Sample(24, size);
        image.SetTransColor(image.GetPixelColor(2, 2));
        image.SetTransIndex(0);
        const QByteArray file = Encoded(image, ImageType::Gif);
        EXPECT_EQ(Decoded(file).GetNumFrames(), tiles);
        EXPECT_TRUE(LookAlike(Decoded(file).ToBitmap(), image.ToBitmap()));
        EXPECT_TRUE(LookAlike(Seen(file, "GIF", "-background none -flatten"), image.ToBitmap()));
    }
}

TEST(Gif, FramesAreComposedAsAViewerDoes)
{
    for (const QString disposal : {"None", "Background", "Previous"}) {
        const QByteArray file = Made("alpha ( +clone -crop 20x9+9+5 +level-colors navy,gold ) "
                                     "( -size 6x6 xc:red -repage +2+12 ) ( -clone 0 -flop ) "
                                     "-colors 200 -set delay 7 -set dispose " +
                                     disposal + " GIF");
        for (int frame = 0; frame < 4; ++frame) {
            const CRasterImage image = Decoded(file, ImageType::Gif, frame);
            const QImage theirs = Seen(file, "GIF", QString("-coalesce ( -clone %1 ) -delete 0-3").arg(frame));
            EXPECT_TRUE(LookAlike(image.ToBitmap(), theirs)) << qPrintable(disposal) << ", frame " << frame;
            EXPECT_EQ(image.GetFrameDelay(), 7);
        }
        const CRasterImage missing = Decoded(file, ImageType::Gif, 4);
        EXPECT_FALSE(missing.IsValid());
        EXPECT_EQ(missing.GetNumFrames(), 4);
    }
}

TEST(Gif, NoFrameIsAFailureButACutOneIsShown)
{
    const QByteArray file = Encoded(Sample(1), ImageType::Gif);
    const int descriptor = file.indexOf(',');
    EXPECT_FALSE(Decoded(file.left(descriptor) + ';').IsValid());
    EXPECT_FALSE(Decoded(file.left(descriptor + 11)).IsValid());
    EXPECT_FALSE(Decoded(QByteArray(file).replace(descriptor + 1, 1, "\x01")).IsValid()); // beyond the screen
    EXPECT_TRUE(Decoded(file.chopped(20)).IsValid());
    EXPECT_TRUE(Decoded(QByteArray(file).insert(descriptor, QByteArray("x,;\0", 4))).IsValid());
}

TEST(Gif, FramesThatWouldTakeMinutesAreRefused)
{
    const QByteArray screen = "GIF89a" + QByteArray::fromHex("E803 E903 000000"); // 1000 x 1001
    const QByteArray frame = ',' + QByteArray::fromHex("00000000 E803 E803 80 000000FFFFFF 02 02 4401 00");
    EXPECT_TRUE(Decoded(screen + frame.repeated(10) + ';').IsValid());
    EXPECT_FALSE(Decoded(screen + frame.repeated(1000) + ';').IsValid());
}

TEST(Gif, TheCodecKeepsTheComment)
{
    CRasterImageGIF codec;
    CRasterImage image;
    CByteReader in(Made("-colors 4 +clone -loop 3 -set comment Slalom GIF"));
    CByteWriter out;
    ASSERT_TRUE(codec.Decode(in, image) && codec.Encode(image, out));
    EXPECT_GE(codec.loops, 2); // writers differ on whether the first time counts
    EXPECT_EQ(Output("identify -format %c GIF:FILE", out.bytes), "Slalom");
}
