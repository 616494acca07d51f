#include "image/codecs/RasterImagePNG.h"
#include "image/codecs/LongJump.h"
#include <png.h>
#include <QScopeGuard>

namespace {

// One reading or writing. It owns what must outlive a jump out of the library.
struct Png {
    png_structp png = nullptr;
    png_infop info = nullptr;
    std::jmp_buf onError;
    QString error;
    std::vector<uchar> row;

    [[noreturn]] static void OnError(png_structp png, const char* text)
    {
        Png& self = *static_cast<Png*>(png_get_error_ptr(png));
        self.error = text;
        std::longjmp(self.onError, 1);
    }
    static void OnWarning(png_structp, const char*) {}

    template <class Create> bool Open(Create create)
    {
        CatchJump(onError, [&] { png = create(PNG_LIBPNG_VER_STRING, this, OnError, OnWarning); });
        info = png_create_info_struct(png);
        if (!info) error = png ? "Failed to initialize PNG info structure" : "Failed to create PNG structure";
        return info;
    }
};

// ---- Reading

void ReadBytes(png_structp png, uchar* to, size_t count)
{
    if (!static_cast<CByteReader*>(png_get_io_ptr(png))->Read(to, count)) png_error(png, "Read Error");
}

void ReadResolution(const Png& file, CRasterImage& image)
{
    png_uint_32 x, y;
    int unit;
    if (!png_get_pHYs(file.png, file.info, &x, &y, &unit)) return;
    image.SetXDPI(unit == PNG_RESOLUTION_METER ? DpiOfPerMetre(x) : x);
    image.SetYDPI(unit == PNG_RESOLUTION_METER ? DpiOfPerMetre(y) : y);
}

void ReadGrays(const Png& file, CRasterImage& image)
{
    const int depth = png_get_bit_depth(file.png, file.info), white = (1 << std::min(depth, 8)) - 1;
    for (int i = 0; i <= white; ++i) image.SetPaletteColor(i, qRgb(i * 255 / white, i * 255 / white, i * 255 / white));
    png_color_16p hidden;
    if (depth <= 8 && png_get_tRNS(file.png, file.info, nullptr, nullptr, &hidden)) image.SetTransIndex(hidden->gray);
}

void ReadPalette(const Png& file, CRasterImage& image)
{
    png_colorp colors;
    png_bytep alphas = nullptr;
    int count = 0, alphaCount = 0;
    png_get_PLTE(file.png, file.info, &colors, &count);
    png_get_tRNS(file.png, file.info, &alphas, &alphaCount, nullptr);
    if (alphaCount == 1 && alphas[0] == 0) image.SetTransIndex(0), alphaCount = 0;
    for (int i = 0; i < count; ++i)
        image.SetPaletteColor(
            i, qRgba(colors[i].red, colors[i].green, colors[i].blue, i < alphaCount ? alphas[i] : 255));
}

// Makes the picture, and has the library deliver its own rows where it can; else a byte for each channel, alpha last.
// False without an error of the library when the picture is too large.
bool Prepare(Png& file, CRasterImage& image, bool& deliversRows)
{
    png_structp png = file.png;
    const int kind = png_get_color_type(png, file.info), depth = png_get_bit_depth(png, file.info);
    const bool isColor = kind == PNG_COLOR_TYPE_RGB || kind == PNG_COLOR_TYPE_RGBA;
    const bool hidesAColor = png_get_valid(png, file.info, PNG_INFO_tRNS) && (isColor || depth == 16);
    const bool hasAlpha = kind & PNG_COLOR_MASK_ALPHA || hidesAColor;
    const bool isInterlaced = png_get_interlace_type(png, file.info) != PNG_INTERLACE_NONE;
    const int width = png_get_image_width(png, file.info), height = png_get_image_height(png, file.info);
    if (!image.Create(width, height, isColor ? 24 : std::min(depth, 8), ImageType::Png)) return false;
    if (hasAlpha && !image.AlphaCreate()) return false;

    image.SetCodecOption(isInterlaced ? CRasterImagePNG::Interlaced : 0);
    ReadResolution(file, image);
    if (kind == PNG_COLOR_TYPE_PALETTE) ReadPalette(file, image);
    else if (!isColor) ReadGrays(file, image);
    if (png_color_16p back; kind == PNG_COLOR_TYPE_RGBA && depth == 8 && png_get_bKGD(png, file.info, &back))
        image.SetTransColor(qRgb(back->red, back->green, back->blue));

    deliversRows = !hasAlpha && !isInterlaced && depth != 2;
    if (!deliversRows) png_set_packing(png);
    if (hidesAColor) png_set_tRNS_to_alpha(png);
    if (isColor) png_set_bgr(png);
    png_set_strip_16(png);
    png_read_update_info(png, file.info);
    return true;
}

void Spread(const uchar* pixels, int y, int firstX, int step, CRasterImage& image)
{
    uchar *row = image.GetBits(y), *alpha = image.AlphaGetPointer(0, y);
    const int bits = image.GetBpp();
    for (int x = firstX, width = image.GetWidth(); x < width; x += step) {
        if (bits == 24) memcpy(row + 3 * x, pixels, 3), pixels += 3;
        else if (bits == 8) row[x] = *pixels++;
        else image.SetPixelIndex(x, y, *pixels++);
        if (alpha) alpha[x] = *pixels++;
    }
}

// An interlaced file is seven small pictures, each with its share of the pixels.
void ReadPasses(Png& file, CRasterImage& image)
{
    file.row.resize(png_get_rowbytes(file.png, file.info));
    const auto readPass = [&](QPoint first, QPoint step) {
        for (int line = first.y(); line < image.GetHeight() && first.x() < image.GetWidth(); line += step.y()) {
            png_read_row(file.png, file.row.data(), nullptr);
            Spread(file.row.data(), image.GetHeight() - 1 - line, first.x(), step.x(), image);
        }
    };
    if (image.GetCodecOption() != CRasterImagePNG::Interlaced) return readPass({0, 0}, {1, 1});
    for (int i = 0; i < PNG_INTERLACE_ADAM7_PASSES; ++i)
        readPass({PNG_PASS_START_COL(i), PNG_PASS_START_ROW(i)}, {PNG_PASS_COL_OFFSET(i), PNG_PASS_ROW_OFFSET(i)});
}

// ---- Writing

void WriteBytes(png_structp png, uchar* from, size_t count)
{
    static_cast<CByteWriter*>(png_get_io_ptr(png))->Write(from, count);
}

bool NeedsAlpha(const CRasterImage& image)
{
    return image.AlphaIsValid() || (!image.IsIndexed() && image.IsTransparent());
}

// In a small picture the palette weighs: it ends with the last colour that is used.
int PaletteLength(const CRasterImage& image)
{
    if (image.GetNumColors() < 3 || qint64(image.GetWidth()) * image.GetHeight() >= 65536) return image.GetNumColors();
    int highest = 0;
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < image.GetWidth(); ++x) highest = std::max(highest, image.GetPixelIndex(x, y));
    return highest + 1;
}

void WritePalette(const Png& file, const CRasterImage& image)
{
    png_color colors[256];
    png_byte alphas[256];
    const int count = PaletteLength(image);
    for (int i = 0; i < count; ++i) {
        const QRgb color = image.GetPaletteColor(i);
        colors[i] = {uchar(qRed(color)), uchar(qGreen(color)), uchar(qBlue(color))};
        alphas[i] = i == image.GetTransIndex() ? 0 : qAlpha(color);
    }
    png_set_PLTE(file.png, file.info, colors, count);
    if (image.AlphaPaletteIsValid()) png_set_tRNS(file.png, file.info, alphas, count, nullptr);
    else if (image.GetTransIndex() == 0) png_set_tRNS(file.png, file.info, alphas, 1, nullptr);
}

void WriteHeader(const Png& file, const CRasterImage& image)
{
    const bool hasPalette = image.IsIndexed() && !NeedsAlpha(image);
    const int kind = hasPalette ? PNG_COLOR_TYPE_PALETTE : NeedsAlpha(image) ? PNG_COLOR_TYPE_RGBA : PNG_COLOR_TYPE_RGB;
    const int depth = hasPalette ? image.GetBpp() : 8;
    const bool isInterlaced = image.GetCodecOption(ImageType::Png) == CRasterImagePNG::Interlaced;
    png_set_IHDR(file.png, file.info, image.GetWidth(), image.GetHeight(), depth, kind, isInterlaced, 0, 0);
    const QRgb color = image.IsTransparent() ? image.GetTransColor() : qRgb(255, 255, 255);
    const png_color_16 background{0, quint16(qRed(color)), quint16(qGreen(color)), quint16(qBlue(color)), 0};
    png_set_bKGD(file.png, file.info, &background);
    const quint32 x = PerMetreOfDpi(image.GetXDPI()), y = PerMetreOfDpi(image.GetYDPI());
    png_set_pHYs(file.png, file.info, x, y, PNG_RESOLUTION_METER);
    if (hasPalette) WritePalette(file, image);
    png_write_info(file.png, file.info);
    if (!hasPalette) png_set_bgr(file.png);
}

const uchar* RowToWrite(Png& file, const CRasterImage& image, int y)
{
    if (!NeedsAlpha(image)) return image.GetBits(y);
    file.row.resize(4 * size_t(image.GetWidth()));
    for (int x = 0; x < image.GetWidth(); ++x) {
        const QRgb color = image.GetPixelColor(x, y);
        ToBgr(color, &file.row[4 * x]);
        file.row[4 * x + 3] = image.IsTransparent(x, y) ? 0 : qAlpha(color) * image.GetAlphaMax() / 255;
    }
    return file.row.data();
}

}

QSize CRasterImagePNG::ReadSize(CByteReader& in)
{
    in.isBigEndian = true;
    if (in.Bytes(8) != "\x89PNG\r\n\x1A\n" || !in.Skip(4) || in.Bytes(4) != "IHDR") return {};
    return {in.I32(), in.I32()};
}

bool CRasterImagePNG::Decode(CByteReader& in, CRasterImage& image)
{
    Png file;
    const QScopeGuard close([&] { png_destroy_read_struct(&file.png, &file.info, nullptr); });
    bool isRead = false;
    const auto read = [&] {
        png_set_read_fn(file.png, &in, ReadBytes);
        png_set_keep_unknown_chunks(file.png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1); // texts can unpack to gigabytes
        png_set_keep_unknown_chunks(file.png, PNG_HANDLE_CHUNK_AS_DEFAULT, png_const_bytep("bKGD\0pHYs"), 2);
        png_read_info(file.png, file.info);
        bool deliversRows = false;
        if (!Prepare(file, image, deliversRows)) return;
        if (!deliversRows) ReadPasses(file, image);
        else
            for (int line = 0; line < image.GetHeight(); ++line) png_read_row(file.png, image.GetLine(line), nullptr);
        png_read_end(file.png, nullptr);
        isRead = true;
    };
    return (file.Open(png_create_read_struct) && CatchJump(file.onError, read) && isRead) || Fail(file.error);
}

bool CRasterImagePNG::Encode(const CRasterImage& image, CByteWriter& out)
{
    if (image.IsIndexed() && image.GetTransIndex() > 0 && image.GetTransIndex() < image.GetNumColors()) {
        CRasterImage swapped = image; // the file then needs a single alpha
        swapped.SwapIndex(0, image.GetTransIndex());
        return Encode(swapped, out);
    }
    Png file;
    const QScopeGuard close([&] { png_destroy_write_struct(&file.png, &file.info); });
    const auto write = [&] {
        png_set_write_fn(file.png, &out, WriteBytes, [](png_structp) {});
        WriteHeader(file, image);
        for (int passes = png_set_interlace_handling(file.png); passes > 0; --passes)
            for (int y = image.GetHeight() - 1; y >= 0; --y) png_write_row(file.png, RowToWrite(file, image, y));
        png_write_end(file.png, nullptr);
    };
    if (!file.Open(png_create_write_struct)) return Fail(file.error);
    return CatchJump(file.onError, write) || Fail("Error saving PNG file");
}
