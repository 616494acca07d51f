#pragma once
#include "image/RasterImage.h"
#include <gtest/gtest.h>

/// ImageMagick judges the codecs, in both directions. A recipe is what its command line would say after the picture,
/// with the format as the last word: "-colors 16 -compress RLE BMP3".

/// A picture in which no two corners are alike, with a palette of colours below 24 bits. Its odd size needs padding.
CRasterImage Sample(int bits = 24, QSize size = {37, 21});
CRasterImage GraySample();
CRasterImage WithAlpha(CRasterImage image); // transparent on the left, opaque on the right

/// The file that ImageMagick makes of Sample(), or of WithAlpha(Sample()) when the recipe begins with "alpha".
QByteArray Made(const QString& recipe);
QImage Seen(const QByteArray& file, const QString& format, const QString& options = {}); // by ImageMagick

/// What a tool prints, given that file as its standard input and under the name "FILE".
QByteArray Output(const QString& command, const QByteArray& file);

/// Empty on failure.
CRasterImage Decoded(const QByteArray& file, ImageType type = ImageType::Unknown, int frame = 0);
QByteArray Encoded(const CRasterImage& image, ImageType type);

QByteArray PixelsOf(const CRasterImage& image); // from the top: "ffff0000 0" is a red one, then a transparent one

/// No channel differs by more than the tolerance. The colour of what is fully transparent does not count.
testing::AssertionResult LookAlike(const QImage& ours, const QImage& theirs, int tolerance = 0);

/// The file is detected as that type, ReadSize knows its size, and its pixels are those that ImageMagick sees.
testing::AssertionResult WeRead(const QString& recipe, ImageType type, int tolerance = 0);

/// ImageMagick sees the picture in the file that we write, and so do we.
testing::AssertionResult TheyRead(const CRasterImage& image, ImageType type, const QString& format, int tolerance = 0);
