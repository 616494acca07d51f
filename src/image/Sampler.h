#pragma once
#include "image/RasterImage.h"

/// The colours of a picture between its pixels, whose centres have whole coordinates, and around it. They are opaque
/// unless the picture has an alpha plane.
struct CImageSampler {
    const CRasterImage& image;
    Interpolation method = Interpolation::Bilinear; // which is also what an unknown number means
    Overflow overflow = Overflow::Repeat;
    QRgb replacement = qRgba(255, 255, 255, 0);

    QRgb SampleInterpolated(QPointF at) const;
    QRgb SampleArea(QPointF centre, QSizeF size) const; // the average
    QRgb GetPixelWithOverflow(int x, int y) const;
    QPointF WrapCoordinates(QPointF at) const;
};

/// The weight of a pixel at that signed distance.
double Kernel(Interpolation method, double distance);

/// A weighted sum of a channel as a byte. It is cut, not rounded; but white must not turn grey by an error of rounding.
inline int ChannelOfSum(double sum) { return int(std::clamp(sum + 0.002, 0.0, 255.0)); }
