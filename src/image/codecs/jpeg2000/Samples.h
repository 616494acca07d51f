#pragma once
#include "image/RasterImage.h"
#include <bit>

/// What the formats of this family share: samples of any precision, from 0 to a maximum.

inline constexpr char cannotLoad[] = "error: cannot load image data";

inline int Scaled(qint64 sample, qint64 maximum, int newMaximum = 255)
{
    sample = std::clamp(sample, 0LL, maximum);
    return maximum == newMaximum ? sample : (sample * newMaximum + maximum / 2) / maximum;
}

/// A picture for one component: its indexes are the samples, scaled to the palette.
inline bool CreateGray(CRasterImage& image, QSize size, qint64 maximum, ImageType type)
{
    if (!image.Create(size.width(), size.height(), std::min<int>(std::bit_width(quint64(maximum)), 8), type))
        return false;
    image.SetGrayPalette();
    image.SetNumFrames(1);
    return true;
}

inline void SetGray(CRasterImage& image, int x, int fromTop, qint64 sample, qint64 maximum)
{
    image.SetPixelIndex(x, image.GetHeight() - 1 - fromTop, Scaled(sample, maximum, image.GetNumColors() - 1));
}

// Of a picture that is written: grey, or red, green and blue.
inline int ComponentsOf(const CRasterImage& image) { return image.IsIndexed() ? 1 : 3; }
inline int SampleOf(const CRasterImage& image, int x, int fromTop, int component)
{
    return image.IsIndexed() ? PackedIndex(image.GetLine(fromTop), x, image.GetBpp())
                             : image.GetLine(fromTop)[3 * x + 2 - component];
}
