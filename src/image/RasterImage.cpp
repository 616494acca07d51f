#include "image/RasterImage.h"
#include <algorithm>

static const QRgb black = qRgb(0, 0, 0);
static const char noMemory[] = "CRasterImage::Create can't allocate memory";

static bool Allocate(std::vector<uchar>& bytes, qint64 count, uchar value)
{
    try {
        bytes = std::vector<uchar>(count, value);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

bool CRasterImage::Fail(const QString& text) const
{
    lastError = text.left(255);
    return false;
}

bool CRasterImage::GoesOn(qint64 done, qint64 all) const
{
    return !settings.goesOn || settings.goesOn(100 * done / all) || Fail(cancelled);
}

bool CRasterImage::Create(qint64 newWidth, qint64 newHeight, int newBits, ImageType newType)
{
    if (newWidth < 1 || newHeight < 1) return Fail("CRasterImage::Create : width and height must be greater than zero");
    newBits = newBits <= 1 ? 1 : newBits <= 4 ? 4 : newBits <= 8 ? 8 : 24;
    if (IsTooLarge(newWidth, newHeight) || !Allocate(pixels, PaddedRowBytes(newWidth, newBits) * newHeight, 0))
        return Fail(noMemory);

    width = newWidth, height = newHeight, bits = newBits, type = newType;
    rowBytes = PaddedRowBytes(width, bits);
    palette.assign(bits == 24 ? 0 : 1 << bits, black);
    info.importantColors = 0;
    AlphaDelete();
    SelectionDelete();
    return true;
}

void CRasterImage::Destroy()
{
    width = height = bits = rowBytes = 0;
    pixels = std::vector<uchar>();
    palette.clear();
    AlphaDelete();
    SelectionDelete();
}

void CRasterImage::Clear(uchar value)
{
    std::ranges::fill(pixels, uchar(bits == 1 ? (value ? 255 : 0) : bits == 4 ? (value & 15) * 17 : value));
    shown.reset();
}

qint64 CRasterImage::GetSize() const { return IsValid() ? 40 + 4 * palette.size() + pixels.size() : 0; }

quint32 CRasterImage::GetCodecOption(ImageType of) const
{
    const size_t code = size_t(of == ImageType::Unknown ? type : of);
    return code < settings.codecOptions.size() ? settings.codecOptions[code] : 0;
}

bool CRasterImage::SetCodecOption(quint32 value, ImageType of)
{
    const size_t code = size_t(of == ImageType::Unknown ? type : of);
    if (code >= settings.codecOptions.size()) return false;
    settings.codecOptions[code] = value;
    return true;
}

int CRasterImage::JpegScaleFor(QSize size, int enough)
{
    int divisor = 1;
    while (divisor < 8 && std::max(size.width(), size.height()) / (2 * divisor) >= enough) divisor *= 2;
    return divisor;
}

void CRasterImage::SetAlphaMax(uchar opacity)
{
    settings.alphaMax = opacity;
    shown.reset();
}

// The upper bound keeps pixels per metre within 32 bits.
static int SoundDpi(double dpi) { return dpi >= 1 && dpi <= 50'000'000 ? int(dpi) : 96; }
void CRasterImage::SetXDPI(double dpi) { info.xDpi = SoundDpi(dpi); }
void CRasterImage::SetYDPI(double dpi) { info.yDpi = SoundDpi(dpi); }

// ---- Pixels

uchar* CRasterImage::GetBits(int y)
{
    shown.reset();
    return const_cast<uchar*>(std::as_const(*this).GetBits(y));
}

int CRasterImage::GetPixelIndex(int x, int y) const
{
    if (!IsIndexed()) return 0;
    if (!IsInside(x, y)) return IsTransparent() ? info.transIndex : GetPixelIndex(0, 0);
    return PackedIndex(GetBits(y), x, bits);
}

void CRasterImage::SetPixelIndex(int x, int y, int index)
{
    if (!IsIndexed() || !IsInside(x, y)) return;
    const qint64 bit = qint64(x) * bits;
    const int shift = 8 - bits - bit % 8, mask = ((1 << bits) - 1) << shift;
    uchar& byte = GetBits(y)[bit / 8];
    byte = (byte & ~mask) | (index << shift & mask);
}

QRgb CRasterImage::GetPixelColor(int x, int y) const
{
    if (!IsInside(x, y)) return IsTransparent() || !IsValid() ? GetTransColor() : GetPixelColor(0, 0);
    const QRgb color = IsIndexed() ? palette[PackedIndex(GetBits(y), x, bits)] : FromBgr(GetBits(y) + 3 * x);
    return AlphaIsValid() ? qRgba(qRed(color), qGreen(color), qBlue(color), AlphaGet(x, y)) : color;
}

void CRasterImage::SetPixelColor(int x, int y, QRgb color, bool withAlpha)
{
    if (!IsInside(x, y)) return;
    if (IsIndexed()) SetPixelIndex(x, y, NearestPaletteIndex(color));
    else ToBgr(color, GetBits(y) + 3 * x);
    if (withAlpha) AlphaSet(x, y, qAlpha(color));
}

// ---- Palette

QRgb CRasterImage::GetPaletteColor(int index) const { return size_t(index) < palette.size() ? palette[index] : black; }

void CRasterImage::SetPaletteColor(int index, QRgb color)
{
    if (size_t(index) < palette.size()) palette[index] = color;
    shown.reset();
}

void CRasterImage::SetPalette(std::span<const QRgb> colors)
{
    std::copy_n(colors.begin(), std::min(colors.size(), palette.size()), palette.begin());
    shown.reset();
}

void CRasterImage::SetGrayPalette()
{
    for (int i = 0; i < GetNumColors(); ++i) {
        const int gray = i * (255 / (GetNumColors() - 1));
        SetPaletteColor(i, qRgb(gray, gray, gray));
    }
}

bool CRasterImage::IsGrayScale() const
{
    for (int i = 0; i < GetNumColors(); ++i)
        if ((palette[i] | black) != qRgb(i, i, i)) return false;
    return IsIndexed();
}

void CRasterImage::SwapIndex(int a, int b)
{
    if (size_t(a) >= palette.size() || size_t(b) >= palette.size()) return;
    const auto swapped = [=](int index) { return index == a ? b : index == b ? a : index; };
    std::swap(palette[a], palette[b]);
    SetTransIndex(swapped(info.transIndex));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) SetPixelIndex(x, y, swapped(GetPixelIndex(x, y)));
}

int CRasterImage::NearestPaletteIndex(QRgb color) const
{
    const int count = info.importantColors > 0 ? std::min(info.importantColors, GetNumColors()) : GetNumColors();
    int nearest = 0, least = INT_MAX;
    for (int i = 0; i < count && least > 0; ++i) {
        const int red = qRed(palette[i]) - qRed(color), green = qGreen(palette[i]) - qGreen(color),
                  blue = qBlue(palette[i]) - qBlue(color);
        const int distance = red * red + green * green + blue * blue;
        if (distance < least) nearest = i, least = distance;
    }
    return nearest;
}

// ---- Transparency

void CRasterImage::SetTransIndex(int index)
{
    info.transIndex = index;
    shown.reset();
}

QRgb CRasterImage::GetTransColor() const
{
    return IsIndexed() && IsTransparent() ? GetPaletteColor(info.transIndex) : info.transColor;
}

void CRasterImage::SetTransColor(QRgb color)
{
    info.transColor = color | black;
    shown.reset();
}

bool CRasterImage::IsTransparent(int x, int y) const
{
    if (!IsTransparent()) return false;
    return IsIndexed() ? GetPixelIndex(x, y) == info.transIndex : (GetPixelColor(x, y) | black) == info.transColor;
}

bool CRasterImage::AlphaPaletteIsValid() const
{
    return std::ranges::any_of(palette, [](QRgb color) { return qAlpha(color) != 255; });
}

bool CRasterImage::AlphaCreate()
{
    if (AlphaIsValid()) return true;
    shown.reset();
    return Allocate(alpha, qint64(width) * height, 255) || Fail(noMemory);
}

void CRasterImage::AlphaDelete()
{
    alpha = std::vector<uchar>();
    shown.reset();
}

const uchar* CRasterImage::AlphaGetPointer(int x, int y) const
{
    return AlphaIsValid() && IsInside(x, y) ? &alpha[qint64(y) * width + x] : nullptr;
}

uchar* CRasterImage::AlphaGetPointer(int x, int y)
{
    shown.reset();
    return const_cast<uchar*>(std::as_const(*this).AlphaGetPointer(x, y));
}

int CRasterImage::AlphaGet(int x, int y) const
{
    const uchar* opacity = AlphaGetPointer(x, y);
    return opacity ? *opacity : 0;
}

void CRasterImage::AlphaSet(int x, int y, uchar opacity)
{
    if (uchar* stored = AlphaGetPointer(x, y)) *stored = opacity;
}

bool CRasterImage::AlphaCopy(const CRasterImage& source)
{
    if (!source.AlphaIsValid() || source.GetDimensions() != GetDimensions() || !AlphaCreate()) return false;
    alpha = source.alpha;
    SetAlphaMax(source.GetAlphaMax());
    return true;
}

bool CRasterImage::AlphaFromGray(const CRasterImage& source)
{
    if (!source.IsGrayScale() || source.GetDimensions() != GetDimensions() || !AlphaCreate()) return false;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) AlphaSet(x, y, source.GetPixelIndex(x, y));
    return true;
}

bool CRasterImage::AlphaMirror()
{
    if (!AlphaIsValid()) return false;
    for (int y = 0; y < height; ++y) std::ranges::reverse(std::span(AlphaGetPointer(0, y), width));
    return true;
}

bool CRasterImage::AlphaFlip()
{
    std::ranges::reverse(alpha); // half a turn
    return AlphaMirror();
}

// ---- Selection

void CRasterImage::SelectionAdd(const QRegion& area)
{
    selection = (selection.value_or(QRegion()) | area) & QRect(0, 0, width, height);
}

bool CRasterImage::SelectionIsInside(int x, int y) const
{
    return IsInside(x, y) && (!selection || selection->contains(QPoint(x, y)));
}

bool CRasterImage::SelectionCopy(const CRasterImage& source)
{
    if (source.GetDimensions() != GetDimensions()) return false;
    selection = source.selection;
    return true;
}
