#include "pagelib/devices/pictures/Bitmap.h"
#include "image/RasterImage.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pictures/Dib.h"
#include "pagelib/devices/pictures/FreeImageMemory.h"
#include "pagelib/devices/pictures/PictureReader.h"
#include "pagelib/devices/WaitCursor.h"
#include <cmath>
#include <cstring>
#include <mutex>
#include <QImage>
#include <span>
#include <tiffio.h>

namespace tyx {

namespace {

enum Dither { FloydSteinberg = 1, NeuQuant = 3, Wu };

Size SizeOf(FIBITMAP* dib) { return {Saturated(FreeImage_GetWidth(dib)), Saturated(FreeImage_GetHeight(dib))}; }

template <class Pixel> std::span<Pixel> RowOf(FIBITMAP* dib, int fromBottom)
{
    return {reinterpret_cast<Pixel*>(FreeImage_GetScanLine(dib, fromBottom)), FreeImage_GetWidth(dib)};
}

constinit std::mutex tiffLock;

/// Left alone, the TIFF library writes dozens of lines to the host's error output for each sound file.
class QuietTiff {
public:
    ~QuietTiff()
    {
        TIFFSetErrorHandler(onError);
        TIFFSetWarningHandler(onWarning);
    }

private:
    std::lock_guard<std::mutex> lock{tiffLock};
    TIFFErrorHandler onError = TIFFSetErrorHandler(nullptr), onWarning = TIFFSetWarningHandler(nullptr);
};

/// Bytes as FreeImage reads them. Some of its readers would ask for ever at the end of a file that was cut: they are
/// stopped by what they throw themselves.
class Input : public RfwStaticMemoryStream {
public:
    using RfwStaticMemoryStream::RfwStaticMemoryStream;

    FreeImageIO io{ReadItems, nullptr, Seek, [](fi_handle input) { return long(Of(input).Tell()); }};

private:
    static Input& Of(fi_handle input) { return *static_cast<Input*>(input); }

    static unsigned ReadItems(void* items, unsigned size, unsigned count, fi_handle input)
    {
        if (Of(input).BytesLeft() == 0 && --Of(input).patience == 0) throw "the picture is cut";
        return unsigned(Of(input).Read(items, std::size_t(size) * count) / std::max(size, 1u));
    }

    static int Seek(fi_handle handle, long offset, int origin)
    {
        Input& input = Of(handle);
        const std::int64_t from = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? input.Tell() : input.GetSize();
        if (offset < -from) return -1;
        input.SeekSet(from + std::min(offset, input.GetSize() - from));
        return 0;
    }

    int patience = 10000;
};

std::string BytesOf(const FreeImageMemory& memory)
{
    BYTE* bytes = nullptr;
    DWORD size = 0;
    FreeImage_AcquireMemory(memory.get(), &bytes, &size);
    return {bytes, bytes + size};
}

FIBITMAP* Decode(FREE_IMAGE_FORMAT format, std::string_view bytes, int flags)
try {
    const QuietTiff quiet;
    Input input(bytes);
    return FreeImage_LoadFromHandle(format, &input.io, &input, flags);
} catch (...) { // some of its readers let a text or a number escape
    return nullptr;
}

/// A Photo CD always begins with its top row; FreeImage takes it so only for one value of this byte.
bool IsReadUpsideDown(std::string_view photoCd) { return photoCd.size() <= 72 || (photoCd[72] & 63) != 8; }

RGBQUAD OnWhite(QRgb color, int alpha)
{
    const auto mixed = [alpha](int channel) { return BYTE((channel * alpha + 127) / 255 + 255 - alpha); };
    return {mixed(qBlue(color)), mixed(qGreen(color)), mixed(qRed(color)), 255};
}

bool HasAnyAlpha(FIBITMAP* dib)
{
    for (int y = 0; y < SizeOf(dib).height; ++y)
        if (std::ranges::any_of(RowOf<RGBQUAD>(dib, y), &RGBQUAD::rgbReserved)) return true;
    return false;
}

/// Amounts of light, as a screen wants them. What is brighter than white is white.
FIBITMAP* FromLight(FIBITMAP* light)
{
    const auto byte = [](double share) { return BYTE(std::clamp(Truncated(share * 255 + 0.5), 0, 255)); };
    const auto shown = [&](float amount) { return byte(std::pow(amount, 1 / 2.2)); };
    const auto [width, height] = SizeOf(light);
    FIBITMAP* dib = light ? FreeImage_Allocate(width, height, 32) : nullptr;
    for (int y = 0; dib && y < height; ++y)
        std::ranges::transform(RowOf<FIRGBAF>(light, y), RowOf<RGBQUAD>(dib, y).begin(), [&](FIRGBAF pixel) {
            return RGBQUAD{shown(pixel.blue), shown(pixel.green), shown(pixel.red), byte(pixel.alpha)};
        });
    return dib;
}

QList<QRgb> FixedPalette(int bitCount)
{
    if (bitCount == 1) return {qRgb(0, 0, 0), qRgb(255, 255, 255)};
    QList<QRgb> colors;
    for (const int level : {128, 255})
        for (int i = 0; i < 8; ++i) colors << qRgb(i & 1 ? level : 0, i & 2 ? level : 0, i & 4 ? level : 0);
    colors[8] = qRgb(192, 192, 192);
    if (bitCount == 4) return colors;
    for (int i = 1; i < 240; ++i) colors << qRgb(i % 8 * 32, i / 8 % 8 * 32, i / 64 * 64);
    return colors << qRgb(255, 255, 255);
}

FIBITMAP* InFixedPalette(const QImage& image, int bitCount)
{
    const QList<QRgb> colors = FixedPalette(bitCount);
    const QImage indexes = image.convertToFormat(QImage::Format_Indexed8, colors);
    FIBITMAP* dib = indexes.isNull() ? nullptr : FreeImage_Allocate(image.width(), image.height(), bitCount);
    if (!dib) return nullptr;
    std::ranges::transform(colors, FreeImage_GetPalette(dib), [](QRgb color) {
        return RGBQUAD{BYTE(qBlue(color)), BYTE(qGreen(color)), BYTE(qRed(color)), 0};
    });
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) {
            BYTE index = indexes.constScanLine(y)[x];
            FreeImage_SetPixelIndex(dib, x, image.height() - 1 - y, &index);
        }
    return dib;
}

}

Bitmap::Bitmap(FIBITMAP* made)
{
    if (made) dib.reset(made, FreeImage_Unload);
}

Bitmap Bitmap::Load(PictureType type, std::string_view bytes, int page)
{
    if (PictureReader::Knows(type)) return FromPicture(PictureReader::Read(type, bytes, page));
    const auto format = FREE_IMAGE_FORMAT(FreeImageFormatOf(type));
    if (format == FIF_UNKNOWN || bytes.empty()) return {};
    if (FreeImage_FIFSupportsNoPixels(format) &&
        !FitsMemory(Bitmap(Decode(format, bytes, FIF_LOAD_NOPIXELS)).GetSize()))
        return {};

    const Bitmap bitmap(Decode(format, bytes, 0));
    if (!FreeImage_HasPixels(bitmap.dib.get())) return {};
    if (type == PictureType::PhotoCd && IsReadUpsideDown(bytes)) FreeImage_FlipVertical(bitmap.dib.get());
    return bitmap.InStandardChannels().OverWhite();
}

// Both keep their rows from the bottom, padded to four bytes, in blue, green and red.
Bitmap Bitmap::FromPicture(const CRasterImage& picture)
{
    const int width = picture.GetWidth(), height = picture.GetHeight();
    const bool isAsStored = !picture.AlphaIsValid() && (picture.IsIndexed() || !picture.IsTransparent());
    const Bitmap made(
        picture.IsValid() ? FreeImage_Allocate(width, height, isAsStored ? picture.GetBpp() : 24) : nullptr);
    if (!made) return {};
    FIBITMAP* dib = made.dib.get();
    for (int i = 0; isAsStored && i < picture.GetNumColors(); ++i)
        FreeImage_GetPalette(dib)[i] =
            OnWhite(picture.GetPaletteColor(i), i == picture.GetTransIndex() ? 0 : qAlpha(picture.GetPaletteColor(i)));
    for (int y = 0; y < height; ++y) {
        BYTE* row = FreeImage_GetScanLine(dib, y);
        if (isAsStored) std::copy_n(picture.GetBits(y), picture.GetRowBytes(), row);
        for (int x = 0; x < width && !isAsStored; ++x, row += 3) {
            const QRgb color = picture.GetPixelColor(x, y);
            const RGBQUAD pixel = OnWhite(color, picture.IsTransparent(x, y) ? 0 : qAlpha(color));
            row[0] = pixel.rgbBlue, row[1] = pixel.rgbGreen, row[2] = pixel.rgbRed;
        }
    }
    return made;
}

Bitmap Bitmap::FromImage(const QImage& image, int bitCount)
{
    if (bitCount == 1 || bitCount == 4 || bitCount == 8) return Bitmap(InFixedPalette(image, bitCount));
    if (bitCount != 16 && bitCount != 24 && bitCount != 32) return {};
    const QImage rows = image.convertToFormat(bitCount == 16   ? QImage::Format_RGB16
                                              : bitCount == 24 ? QImage::Format_BGR888
                                                               : QImage::Format_ARGB32);
    if (rows.isNull()) return {};
    return Bitmap(FreeImage_ConvertFromRawBits(const_cast<BYTE*>(rows.constBits()),
        rows.width(),
        rows.height(),
        int(rows.bytesPerLine()),
        bitCount,
        FI16_565_RED_MASK,
        FI16_565_GREEN_MASK,
        FI16_565_BLUE_MASK,
        true));
}

Size Bitmap::GetSize() const { return SizeOf(dib.get()); }
int Bitmap::GetBitCount() const { return int(FreeImage_GetBPP(dib.get())); }
int Bitmap::GetXDpi() const { return DpiOf(FreeImage_GetDotsPerMeterX(dib.get())); }
int Bitmap::GetYDpi() const { return DpiOf(FreeImage_GetDotsPerMeterY(dib.get())); }
std::size_t Bitmap::GetByteCount() const { return FreeImage_GetDIBSize(dib.get()); }

std::vector<Color> Bitmap::GetPalette() const
{
    std::vector<Color> colors;
    if (const RGBQUAD* palette = FreeImage_GetPalette(dib.get()))
        for (const RGBQUAD& color : std::span(palette, FreeImage_GetColorsUsed(dib.get())))
            colors.push_back(Rgb(color.rgbRed, color.rgbGreen, color.rgbBlue));
    return colors;
}

std::string Bitmap::GetRow(int y) const
{
    std::string row(RowOf<char>(dib.get(), GetSize().height - 1 - y).data(), FreeImage_GetLine(dib.get()));
    if (GetBitCount() == 24)
        for (char *pixel = row.data(), *end = pixel + row.size(); pixel < end; pixel += 3)
            std::swap(pixel[0], pixel[2]);
    return row;
}

Bitmap Bitmap::WithResolution(int xDpi, int yDpi) &&
{
    FreeImage_SetDotsPerMeterX(dib.get(), MulDiv(xDpi, 10000, 254));
    FreeImage_SetDotsPerMeterY(dib.get(), MulDiv(yDpi, 10000, 254));
    return std::move(*this);
}

// FreeImage turns no picture of 4 bits, and loses the colours of one of 1 bit.
Bitmap Bitmap::Rotated(int rotation) const
{
    return rotation == 0 ? *this : Bitmap(FreeImage_Rotate(InBytes().dib.get(), (3600 - rotation) / 10));
}

Bitmap Bitmap::Rescaled(Size size) const
{
    if (size == GetSize()) return *this;
    if (!FitsMemory(size)) return {};
    const WaitCursor waiting;
    return Bitmap(FreeImage_Rescale(dib.get(), size.width, size.height, FILTER_BILINEAR));
}

Bitmap Bitmap::Sampled(Size size) const
{
    const Bitmap result(dib && FitsMemory(size) ? FreeImage_Allocate(size.width, size.height, GetBitCount()) : nullptr);
    if (!result) return {};
    FIBITMAP *from = dib.get(), *to = result.dib.get();
    std::copy_n(FreeImage_GetPalette(from), FreeImage_GetColorsUsed(from), FreeImage_GetPalette(to));
    const auto nearest = [](int place, std::int64_t before, int after) {
        return int((2 * place + 1) * before / after / 2);
    };
    const auto [width, height] = GetSize();
    const int bytes = GetBitCount() / 8;
    for (int y = 0; y < size.height; ++y) {
        const int fromY = nearest(y, height, size.height);
        const BYTE* fromRow = FreeImage_GetScanLine(from, fromY);
        BYTE* toRow = FreeImage_GetScanLine(to, y);
        for (int x = 0; x < size.width; ++x) {
            const int fromX = nearest(x, width, size.width);
            if (bytes) std::copy_n(fromRow + fromX * bytes, bytes, toRow + x * bytes);
            else if (BYTE index; FreeImage_GetPixelIndex(from, fromX, fromY, &index))
                FreeImage_SetPixelIndex(to, x, y, &index);
        }
    }
    return result;
}

Bitmap Bitmap::Reduced(int dither) const
{
    if (!Reduces(dither, GetBitCount())) return *this;
    if (dither == FloydSteinberg) return Made(FreeImage_Dither(dib.get(), FID_FS));
    return Made(FreeImage_ColorQuantize(dib.get(), dither == Wu ? FIQ_WUQUANT : FIQ_NNQUANT));
}

bool Bitmap::Reduces(int dither, int bitCount)
{
    return dither == FloydSteinberg || ((dither == NeuQuant || dither == Wu) && bitCount == 24);
}

QImage Bitmap::ToImage() const
{
    const auto [width, height] = GetSize();
    const int bitCount = GetBitCount();
    if (bitCount == 4) return InBytes().ToImage();
    if (bitCount == 16) return InStandardChannels().ToImage();
    QImage image(width,
        height,
        bitCount == 1    ? QImage::Format_Mono
        : bitCount == 8  ? QImage::Format_Indexed8
        : bitCount == 24 ? QImage::Format_BGR888
                         : QImage::Format_ARGB32);
    if (image.isNull()) return {};
    QList<QRgb> colors;
    for (const Color color : GetPalette()) colors << qRgb(RedOf(color), GreenOf(color), BlueOf(color));
    image.setColorTable(colors);
    for (int y = 0; y < height; ++y)
        std::memcpy(image.scanLine(y), FreeImage_GetScanLine(dib.get(), height - 1 - y), FreeImage_GetLine(dib.get()));
    return image;
}

std::string Bitmap::Save(PictureType type, int options) const
{
    const FreeImageMemory memory = OpenMemory();
    const auto format = FREE_IMAGE_FORMAT(FreeImageFormatOf(type));
    const bool needsBytes = GetBitCount() == 16 && !FreeImage_FIFSupportsExportBPP(format, 16);
    const Bitmap saved = needsBytes ? InStandardChannels() : *this;
    if (!saved || !FreeImage_SaveToMemory(format, saved.dib.get(), memory.get(), options)) return {};
    return BytesOf(memory);
}

std::string Bitmap::SaveAsItIs(PictureType type, int options, std::string_view earlierPages) const
{
    const auto format = FREE_IMAGE_FORMAT(FreeImageFormatOf(type));
    if (!FreeImage_FIFSupportsExportBPP(format, GetBitCount())) return {};
    const QuietTiff quiet;
    if (earlierPages.empty()) return ForPortableMap(type).Save(type, options);
    if (PictureTypeFromContent(earlierPages) != type) return {};

    const std::unique_ptr<FIMULTIBITMAP, BOOL (*)(FIMULTIBITMAP*)> pages(
        FreeImage_OpenMultiBitmap(format, "", true, false, true),
        [](FIMULTIBITMAP* pages) { return FreeImage_CloseMultiBitmap(pages); });
    const int earlier = PictureReader::CountPages(earlierPages);
    for (int page = 1; page <= earlier; ++page) {
        const Bitmap read = Load(type, earlierPages, page);
        FreeImage_AppendPage(pages.get(), (type == PictureType::Gif ? read.Reduced(Wu) : read).dib.get());
    }
    FreeImage_AppendPage(pages.get(), dib.get());
    const FreeImageMemory memory = OpenMemory();
    const bool isSaved = FreeImage_GetPageCount(pages.get()) == earlier + 1 &&
                         FreeImage_SaveMultiBitmapToMemory(format, pages.get(), memory.get(), options);
    return isSaved ? BytesOf(memory) : std::string();
}

// FreeImage takes the kind of map from the depth alone, and writes indexes as if they were greys.
Bitmap Bitmap::ForPortableMap(PictureType type) const
{
    using enum PictureType;
    if (type == Ppm || type == RawPpm) return Made(FreeImage_ConvertTo24Bits(dib.get()));
    if (type == Pgm || type == RawPgm)
        return GetBitCount() <= 8 ? Made(FreeImage_ConvertToGreyscale(dib.get())) : Bitmap();
    if (type != Pbm && type != RawPbm) return *this;
    const Bitmap inked(GetBitCount() == 1 ? FreeImage_Clone(dib.get()) : nullptr); // there, a bit that is set is black
    FreeImage_Invert(inked.dib.get());
    return inked;
}

Bitmap Bitmap::Made(FIBITMAP* from) const { return Bitmap(from).WithResolution(GetXDpi(), GetYDpi()); }

Bitmap Bitmap::InBytes() const { return GetBitCount() < 8 ? Made(FreeImage_ConvertTo8Bits(dib.get())) : *this; }

Bitmap Bitmap::InStandardChannels() const
{
    FIBITMAP* from = dib.get();
    switch (FreeImage_GetImageType(from)) {
    case FIT_BITMAP: return GetBitCount() == 16 ? Made(FreeImage_ConvertTo24Bits(from)) : *this;
    case FIT_UINT16: return Made(FreeImage_ConvertTo8Bits(from));
    case FIT_RGB16: return Made(FreeImage_ConvertTo24Bits(from));
    case FIT_RGBA16: return Made(FreeImage_ConvertTo32Bits(from));
    case FIT_FLOAT:
    case FIT_RGBF:
    case FIT_RGBAF: return Made(FromLight(Bitmap(FreeImage_ConvertToRGBAF(from)).dib.get()));
    default: return Made(FreeImage_ConvertToStandardType(from));
    }
}

// The fourth byte may be mere padding: then it is 0 everywhere.
Bitmap Bitmap::OverWhite() const
{
    FIBITMAP* own = dib.get();
    const int bitCount = GetBitCount();
    if (bitCount != 32) return bitCount == 16 ? Bitmap() : *this;
    if (HasAnyAlpha(own))
        for (int y = 0; y < GetSize().height; ++y)
            for (RGBQUAD& pixel : RowOf<RGBQUAD>(own, y))
                pixel = OnWhite(qRgb(pixel.rgbRed, pixel.rgbGreen, pixel.rgbBlue), pixel.rgbReserved);
    return Made(FreeImage_ConvertTo24Bits(own));
}

}
