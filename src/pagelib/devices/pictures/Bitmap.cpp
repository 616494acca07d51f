#include "pagelib/devices/pictures/Bitmap.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pictures/Dib.h"
#include "pagelib/devices/pictures/FreeImageMemory.h"
#include "pagelib/devices/pictures/TiffSamples.h"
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

/// A file that has pages, while it is read.
class Pages {
public:
    Pages(FREE_IMAGE_FORMAT format, std::string_view bytes, int flags = 0)
        : input(bytes), pages(FreeImage_OpenMultiBitmapFromHandle(format, &input.io, &input, flags))
    {}
    ~Pages() { FreeImage_CloseMultiBitmap(pages); }

    static bool AreKnownTo(int format) { return format == FIF_TIFF || format == FIF_GIF || format == FIF_ICO; }
    int GetCount() const { return FreeImage_GetPageCount(pages); }
    FIBITMAP* Copy(int page) const // the page itself ends with the file
    {
        return page <= GetCount() ? FreeImage_Clone(FreeImage_LockPage(pages, page - 1)) : nullptr;
    }

    std::string SaveWith(FIBITMAP* lastPage, FREE_IMAGE_FORMAT format, int options) // empty when that failed
    {
        const int before = GetCount();
        FreeImage_AppendPage(pages, lastPage);
        const FreeImageMemory memory = OpenMemory();
        const bool saved =
            GetCount() > before && FreeImage_SaveMultiBitmapToMemory(format, pages, memory.get(), options);
        return saved ? BytesOf(memory) : std::string();
    }

private:
    Input input;
    FIMULTIBITMAP* pages;
};

FIBITMAP* Decode(FREE_IMAGE_FORMAT format, std::string_view bytes, int page, int flags)
try {
    const QuietTiff quiet;
    if (page > 1 && Pages::AreKnownTo(format)) return Pages(format, bytes, flags).Copy(page);
    Input input(bytes);
    return FreeImage_LoadFromHandle(format, &input.io, &input, flags);
} catch (...) { // some of its readers let a text or a number escape
    return nullptr;
}

/// A Photo CD always begins with its top row; FreeImage takes it so only for one value of this byte.
bool IsReadUpsideDown(std::string_view photoCd) { return photoCd.size() <= 72 || (photoCd[72] & 63) != 8; }

RGBQUAD OnWhite(RGBQUAD color, int alpha, bool premultiplied = false)
{
    const auto mixed = [&](int channel) {
        return BYTE(std::min((premultiplied ? channel : (channel * alpha + 127) / 255) + 255 - alpha, 255));
    };
    return {mixed(color.rgbBlue), mixed(color.rgbGreen), mixed(color.rgbRed), 255};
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
    const auto format = FREE_IMAGE_FORMAT(FreeImageFormatOf(type));
    std::string plain; // FreeImage reads no masks from a long header, trusts runs, and makes up missing rows
    if (type == PictureType::Bmp) bytes = plain = BitmapFileOf(ReadPackedDib(bytes));
    if (format == FIF_UNKNOWN || bytes.empty()) return {};
    std::optional<TiffSamples> tiff;
    if (type == PictureType::Tiff) {
        const QuietTiff quiet;
        tiff = TiffSamples::Read(bytes, page);
        if (!tiff) return {};
    }
    if (FreeImage_FIFSupportsNoPixels(format) &&
        !FitsMemory(Bitmap(Decode(format, bytes, page, FIF_LOAD_NOPIXELS)).GetSize()))
        return {};

    Bitmap bitmap(Decode(format, bytes, page, type == PictureType::Icon ? ICO_MAKEALPHA : 0));
    if (!FreeImage_HasPixels(bitmap.dib.get())) return {};
    if (type == PictureType::PhotoCd && IsReadUpsideDown(bytes)) FreeImage_FlipVertical(bitmap.dib.get());
    if (tiff && tiff->whiteIsZero && FreeImage_GetImageType(bitmap.dib.get()) == FIT_UINT16)
        FreeImage_Invert(bitmap.dib.get());
    bitmap = bitmap.InStandardChannels();
    if (tiff) return std::move(bitmap).OverWhite(tiff->premultiplied ? Alpha::Premultiplied : Alpha::Plain);
    return std::move(bitmap).OverWhite(type == PictureType::Png ? Alpha::Plain : Alpha::MayBePadding);
}

int Bitmap::CountPages(std::string_view bytes)
try {
    const PictureType type = PictureTypeFromContent(bytes);
    const int format = FreeImageFormatOf(type);
    const QuietTiff quiet;
    return Pages::AreKnownTo(format) ? Pages(FREE_IMAGE_FORMAT(format), bytes).GetCount() : type != PictureType::None;
} catch (const char*) {
    return 0;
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
try {
    const auto format = FREE_IMAGE_FORMAT(FreeImageFormatOf(type));
    if (!FreeImage_FIFSupportsExportBPP(format, GetBitCount())) return {};
    const QuietTiff quiet;
    if (earlierPages.empty()) return ForPortableMap(type).Save(type, options);
    if (PictureTypeFromContent(earlierPages) != type) return {};
    return Pages(format, earlierPages).SaveWith(dib.get(), format, options);
} catch (const char*) {
    return {};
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

// In some formats the fourth byte may be mere padding: then it is 0 everywhere.
Bitmap Bitmap::OverWhite(Alpha alpha) &&
{
    FIBITMAP* own = dib.get();
    const int bitCount = GetBitCount();
    if (bitCount == 1 || bitCount == 4 || bitCount == 8) {
        RGBQUAD* palette = FreeImage_GetPalette(own);
        for (unsigned i = 0; i < std::min(FreeImage_GetTransparencyCount(own), FreeImage_GetColorsUsed(own)); ++i)
            palette[i] = OnWhite(palette[i], FreeImage_GetTransparencyTable(own)[i]);
        FreeImage_SetTransparencyTable(own, nullptr, 0);
        return *this;
    }
    if (bitCount != 32) return bitCount == 24 ? *this : Bitmap();
    if (alpha != Alpha::MayBePadding || HasAnyAlpha(own))
        for (int y = 0; y < GetSize().height; ++y)
            for (RGBQUAD& pixel : RowOf<RGBQUAD>(own, y))
                if (pixel.rgbReserved != 255) pixel = OnWhite(pixel, pixel.rgbReserved, alpha == Alpha::Premultiplied);
    return Made(FreeImage_ConvertTo24Bits(own));
}

}
