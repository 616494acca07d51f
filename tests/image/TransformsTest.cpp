#include "image/Judge.h"
#include "image/Sampler.h"

using enum Interpolation;

static CRasterImage Grays(QSize size, const QList<int>& fromTheBottom)
{
    CRasterImage image(size.width(), size.height(), 24);
    for (int i = 0; const int gray : fromTheBottom) {
        image.SetPixelColor(i % size.width(), i / size.width(), qRgb(gray, gray, gray));
        ++i;
    }
    return image;
}

TEST(Transforms, DoWhatImageMagickDoes)
{
    const std::pair<bool (CRasterImage::*)(), const char*> cases[] = {{&CRasterImage::Flip, "-flip"},
        {&CRasterImage::Mirror, "-flop"},
        {&CRasterImage::RotateRight, "-rotate 90"},
        {&CRasterImage::RotateLeft, "-rotate -90"},
        {&CRasterImage::Invert, "-channel RGB -negate"},
        {&CRasterImage::ToGrayScale, "-grayscale Rec601Luma"}};
    for (const auto& [transform, options] : cases) {
        for (CRasterImage image : {Sample(1), Sample(4), GraySample(), WithAlpha(Sample(24, {70, 21}))}) {
            const QImage theirs = Seen(Encoded(image, ImageType::Png), "PNG", options);
            EXPECT_TRUE((image.*transform)());
            EXPECT_TRUE(LookAlike(image.ToBitmap(), theirs, 1)) << options << ", " << image.GetBpp();
        }
        EXPECT_FALSE((CRasterImage().*transform)());
    }
}

TEST(Transforms, InvertKeepsToTheSelection)
{
    CRasterImage image = Grays({3, 1}, {10, 20, 30});
    image.SelectionAdd(QRect(1, 0, 9, 9));
    EXPECT_EQ(image.GetSelectionBox(), QRect(1, 0, 2, 1));
    EXPECT_TRUE(image.ToGrayScale() && image.Invert());
    EXPECT_EQ(PixelsOf(image), "ff0a0a0a ffebebeb ffe1e1e1");
    EXPECT_TRUE(image.Mirror() && image.Invert()); // a picture that has moved has none
    EXPECT_EQ(PixelsOf(image), "ff1e1e1e ff141414 fff5f5f5");
}

TEST(Sampler, KernelsHaveTheirValues)
{
    const struct {
        Interpolation method;
        double atZero, atHalf, atOneAndAHalf;
    } cases[] = {{BSpline, 0.66667, 0.47917, 0.02083},
        {Bicubic, 1, 0.625, -0.125},
        {GeneralisedBicubic, 1, 0.5625, -0.0625},
        {Lanczos, 1, 0.62937, -0.19105},
        {Box, 1, 0, 0},
        {Hermite, 1, 0.5, 0},
        {Hamming, 1, 0.54, 0},
        {Sinc, 1, 0.63662, -0.21221},
        {Blackman, 1, 0.34, 0.34},
        {Bessel, 0.7854, 0.56682, -0.09389},
        {Gaussian, 0.79788, 0.48394, 0.00886},
        {Quadratic, 0.75, 0.5, 0},
        {Mitchell, 0.88889, 0.53472, -0.03472},
        {CatmullRom, 1, 0.5625, -0.0625}};
    for (const auto& [method, atZero, atHalf, atOneAndAHalf] : cases) {
        EXPECT_NEAR(Kernel(method, 0), atZero, 1e-4) << int(method);
        EXPECT_NEAR(Kernel(method, 0.5), atHalf, 1e-4) << int(method);
        EXPECT_NEAR(Kernel(method, -1.5), atOneAndAHalf, 1e-4) << int(method);
    }
}

TEST(Sampler, FindsColoursBetweenAndAroundPixels)
{
    const CRasterImage image = Grays({4, 2}, {10, 20, 100, 200, 50, 80, 100, 200});
    const struct {
        Interpolation method;
        Overflow overflow;
        QPointF at;
        int gray;
    } cases[] = {{Bilinear, Overflow::Repeat, {0.5, 0.5}, 40},
        {Interpolation(99), Overflow::Repeat, {0.5, 0.5}, 40},
        {NearestNeighbour, Overflow::Repeat, {1.6, 0.4}, 100},
        {CatmullRom, Overflow::Repeat, {1.5, 0}, 54},
        {Lanczos, Overflow::Repeat, {2, 1}, 100},
        {Bilinear, Overflow::Repeat, {-0.5, 0}, 10},
        {Bilinear, Overflow::Repeat, {1e12, 0}, 200},
        {Bilinear, Overflow::Wrap, {-1, 0}, 200},
        {Bilinear, Overflow::Mirror, {-1, 0}, 20},
        {Bilinear, Overflow::Mirror, {5, 0}, 100},
        {Bilinear, Overflow::Color, {-3, 0}, 250},
        {Bilinear, Overflow::Color, {-0.5, 0}, 130},
        {Bicubic, Overflow::Background, {0, 9}, 250}};
    for (const auto& [method, overflow, at, gray] : cases)
        EXPECT_EQ(qRed(CImageSampler{image, method, overflow, qRgb(250, 250, 250)}.SampleInterpolated(at)), gray)
            << int(method) << ", " << int(overflow) << " at " << at.x();
}

TEST(Resample, AveragesWhatShrinksUnlessThatIsDisabled)
{
    const CRasterImage stripes = Grays({3, 3}, {0, 90, 0, 0, 90, 0, 0, 90, 0});
    const std::tuple<QSize, bool, int> cases[] = {{{1, 1}, false, 30}, {{1, 6}, false, 30}, {{1, 1}, true, 90}};
    for (const auto& [size, disableAveraging, gray] : cases) {
        CRasterImage image = stripes;
        EXPECT_TRUE(image.Resample(size, GeneralisedBicubic, Overflow::Repeat, disableAveraging));
        EXPECT_EQ(qRed(image.GetPixelColor(0, 0)), gray);
    }
    EXPECT_FALSE(CRasterImage(stripes).Resample({0, 3}, Bilinear, Overflow::Repeat));
}

TEST(Resample, TheFastWayGivesTheAverageOfEachArea)
{
    const CRasterImage before = WithAlpha(Sample());
    CRasterImage image = before, expected = WithAlpha(CRasterImage(16, 5, 24));
    const QSizeF area(37. / 16, 21. / 5);
    for (int y = 0; y < 5; ++y)
        for (int x = 0; x < 16; ++x) {
            const QPointF centre((x + 0.5) * area.width() - 0.5, (y + 0.5) * area.height() - 0.5);
            expected.SetPixelColor(x, y, CImageSampler{before}.SampleArea(centre, area), true);
        }
    EXPECT_TRUE(image.Resample({16, 5}, GeneralisedBicubic, Overflow::Repeat));
    EXPECT_TRUE(LookAlike(image.ToBitmap(), expected.ToBitmap(), 1));
}

TEST(Resample, WhiteStaysWhite)
{
    for (const int bits : {8, 24})
        for (const QSize size : {QSize(7, 11), QSize(16, 300), QSize(301, 203)}) {
            CRasterImage image(300, 200, bits), white(size.width(), size.height(), 24);
            image.SetGrayPalette();
            image.Clear(255), white.Clear(255);
            EXPECT_TRUE(image.Resample(size, GeneralisedBicubic, Overflow::Repeat));
            EXPECT_TRUE(LookAlike(image.ToBitmap(), white.ToBitmap()));
        }
}

TEST(Resample, TheBandsOfALargePictureLeaveNoGap)
{
    CRasterImage image(1500, 700, 24), expected(30, 13, 24);
    image.Clear(77), expected.Clear(77);
    EXPECT_TRUE(image.Resample({30, 13}, Bilinear, Overflow::Repeat));
    EXPECT_TRUE(LookAlike(image.ToBitmap(), expected.ToBitmap()));
}
