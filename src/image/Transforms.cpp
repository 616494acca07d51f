// What makes a new picture out of a CRasterImage.
#include "image/RasterImage.h"

// Like this picture in all but its pixels; empty when there is no memory for it.
CRasterImage CRasterImage::Blank(QSize size, int newBits) const
{
    CRasterImage blank;
    if (!IsValid()) return blank;
    if (!blank.Create(size.width(), size.height(), newBits, type) || (AlphaIsValid() && !blank.AlphaCreate())) {
        Fail(blank.lastError);
        return {};
    }
    blank.settings = settings;
    blank.info = info;
    blank.SetPalette(palette);
    return blank;
}

// Each new pixel is the old one at source(x, y).
template <class Source> bool CRasterImage::Rearrange(QSize size, Source source)
{
    CRasterImage moved = Blank(size, bits);
    if (!moved.IsValid()) return false;
    const int band = 64; // columns at a time: a quarter turn then reads rows that are still in the cache
    for (int left = 0; left < moved.width; left += band) {
        if (!GoesOn(left, moved.width)) return false;
        for (int y = 0; y < moved.height; ++y)
            for (int x = left; x < std::min(left + band, moved.width); ++x) {
                const QPoint from = source(x, y);
                if (IsIndexed()) moved.SetPixelIndex(x, y, GetPixelIndex(from.x(), from.y()));
                else memcpy(moved.GetBits(y) + 3 * x, GetBits(from.y()) + 3 * from.x(), 3);
                if (AlphaIsValid()) moved.AlphaSet(x, y, AlphaGet(from.x(), from.y()));
            }
    }
    *this = std::move(moved);
    return true;
}

bool CRasterImage::Flip()
{
    return Rearrange({width, height}, [this](int x, int y) { return QPoint(x, height - 1 - y); });
}

bool CRasterImage::Mirror()
{
    return Rearrange({width, height}, [this](int x, int y) { return QPoint(width - 1 - x, y); });
}

bool CRasterImage::RotateLeft()
{
    if (!Rearrange({height, width}, [this](int x, int y) { return QPoint(y, height - 1 - x); })) return false;
    std::swap(info.xDpi, info.yDpi);
    return true;
}

bool CRasterImage::RotateRight()
{
    if (!Rearrange({height, width}, [this](int x, int y) { return QPoint(width - 1 - y, x); })) return false;
    std::swap(info.xDpi, info.yDpi);
    return true;
}

bool CRasterImage::ToGrayScale()
{
    CRasterImage gray = Blank({width, height}, 8);
    if (!gray.IsValid() || (AlphaPaletteIsValid() && !gray.AlphaCreate())) return false;
    gray.SetGrayPalette();
    gray.SetImportantColors(0);
    gray.selection = selection;
    if (IsTransparent()) gray.SetTransIndex(Luminance(GetTransColor()));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const QRgb color = GetPixelColor(x, y);
            gray.GetBits(y)[x] = Luminance(color);
            gray.AlphaSet(x, y, qAlpha(color));
        }
    *this = std::move(gray);
    return true;
}

bool CRasterImage::Invert()
{
    shown.reset();
    if (IsIndexed() && !IsGrayScale()) {
        for (QRgb& color : palette) color ^= RGB_MASK;
        return true;
    }
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            if (!SelectionIsInside(x, y)) continue;
            if (IsIndexed()) SetPixelIndex(x, y, ~GetPixelIndex(x, y) & 255);
            else SetPixelColor(x, y, ~GetPixelColor(x, y));
        }
    if (IsIndexed() && IsTransparent()) info.transIndex ^= GetNumColors() - 1;
    info.transColor ^= RGB_MASK;
    return IsValid();
}
