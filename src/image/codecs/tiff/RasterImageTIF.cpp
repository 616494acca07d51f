#include "image/codecs/tiff/RasterImageTIF.h"
#include "image/codecs/tiff/TiffFile.h"
#include <bit>
#include <cmath>
#include <QScopeGuard>
#include <QtEndian>

namespace {

const char corrupted[] = "Corrupted TIFF file!";

// ---- Reading

int KindOfExtraSample(const CTiffFile& file)
{
    quint16 count = 0, *kinds = nullptr;
    libTiff().GetField(file, TIFFTAG_EXTRASAMPLES, &count, &kinds);
    return count > 0 ? kinds[0] : EXTRASAMPLE_UNSPECIFIED;
}

struct Page {
    const CTiffFile& file;
    const qint64 width = file.Get<quint32>(TIFFTAG_IMAGEWIDTH, 0), height = file.Get<quint32>(TIFFTAG_IMAGELENGTH, 0);
    const int samples = file.Get<quint16>(TIFFTAG_SAMPLESPERPIXEL, 1);
    const int bits = file.Get<quint16>(TIFFTAG_BITSPERSAMPLE, 1);
    const int photometric = file.Get<quint16>(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
    const int compression = file.Get<quint16>(TIFFTAG_COMPRESSION, COMPRESSION_NONE);
    const int orientation = file.Get<quint16>(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    const bool isPlanar = file.Get<quint16>(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) == PLANARCONFIG_SEPARATE;
    const bool isReal = file.Get<quint16>(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT) == SAMPLEFORMAT_IEEEFP;

    // A block is a tile or a strip.
    const bool isTiled = libTiff().IsTiled(file);
    const qint64 blockWidth = isTiled ? file.Get<quint32>(TIFFTAG_TILEWIDTH, 0) : width;
    const qint64 blockHeight = isTiled ? file.Get<quint32>(TIFFTAG_TILELENGTH, 0)
                                       : std::min<qint64>(file.Get<quint32>(TIFFTAG_ROWSPERSTRIP, height), height);
    const int blockSamples = isPlanar ? 1 : samples;
    const qint64 blockRowBytes =
        (blockWidth * blockSamples / 8) * bits + (blockWidth * blockSamples % 8 * bits + 7) / 8;

    const bool isGray = photometric == PHOTOMETRIC_MINISWHITE || photometric == PHOTOMETRIC_MINISBLACK;
    const bool isCmyk = photometric == PHOTOMETRIC_SEPARATED;
    const bool needsLibrary =
        photometric == PHOTOMETRIC_YCBCR || photometric == PHOTOMETRIC_LOGL || photometric == PHOTOMETRIC_LOGLUV;
    const bool isIndexed = !needsLibrary && (isGray || photometric == PHOTOMETRIC_PALETTE || samples < 3);
    const int colorSamples = isIndexed ? 1 : isCmyk ? 4 : 3;
    const int extraKind = KindOfExtraSample(file);
    // With inks, a sample of no stated kind is a varnish, a cutting line or a saved selection.
    const bool hasAlpha = samples > colorSamples && !(isCmyk && extraKind == EXTRASAMPLE_UNSPECIFIED);
    const int usedSamples = std::min(samples, colorSamples + hasAlpha);
    const int planes = isPlanar ? usedSamples : 1; // that are read
    const int pictureBits = !isIndexed ? 24 : bits == 4 || (bits == 1 && isGray) ? bits : 8;

    bool IsSound(qint64 fileSize) const
    {
        if (blockWidth < 1 || blockHeight < 1) return false;
        const bool isLight = isReal && bits == 32 && (isGray || photometric == PHOTOMETRIC_RGB);
        if (!needsLibrary && !isLight && (isReal || bits > 16 || !std::has_single_bit(uint(bits)))) return false;
        if (isCmyk && (samples < 4 || file.Get<quint16>(TIFFTAG_INKSET, INKSET_CMYK) != INKSET_CMYK)) return false;
        const int leastBits = bits * (photometric == PHOTOMETRIC_YCBCR ? 1 : std::min(samples, 4));
        return compression != COMPRESSION_NONE || double(width) * height * leastBits / 8 <= fileSize;
    }

    // Tiles far larger than their picture, or thousands of samples a pixel, would unpack to gigabytes for nothing.
    bool IsInProportion(qint64 pictureBytes) const
    {
        const double blockBytes = double(blockRowBytes) * blockHeight, spareBytes = 64e6;
        const double blocks = std::ceil(double(width) / blockWidth) * std::ceil(double(height) / blockHeight) * planes;
        return blockBytes <= 2 * CRasterImage::maxBytes && blocks * blockBytes <= 8 * pictureBytes + spareBytes;
    }

    bool IsPremultiplied() const { return needsLibrary || extraKind == EXTRASAMPLE_ASSOCALPHA; }
};

bool IsMetric(const CTiffFile& file)
{
    return file.Get<quint16>(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH) == RESUNIT_CENTIMETER;
}

void ReadPlacement(const CTiffFile& file, CRasterImage& image)
{
    const bool isMetric = IsMetric(file);
    const auto dpi = [&](int tag) { return isMetric ? DpiOfPerCentimetre(file.Get(tag, 0.f)) : file.Get(tag, 0.f); };
    const auto offset = [&](int tag) { return int(std::fmax(std::fmin(file.Get(tag, 0.f), 1e9), 0)); };
    image.SetXDPI(dpi(TIFFTAG_XRESOLUTION));
    image.SetYDPI(dpi(TIFFTAG_YRESOLUTION));
    image.SetOffset(offset(TIFFTAG_XPOSITION), offset(TIFFTAG_YPOSITION));
}

void ReadPalette(const Page& page, CRasterImage& image)
{
    const int count = 1 << std::min(page.bits, 8), step = 1 << std::clamp(page.bits - 8, 0, 8);
    quint16 *red, *green, *blue;
    if (page.photometric != PHOTOMETRIC_PALETTE ||
        !libTiff().GetField(page.file, TIFFTAG_COLORMAP, &red, &green, &blue)) {
        for (int i = 0; i < count; ++i) {
            const int gray = (page.photometric == PHOTOMETRIC_MINISWHITE ? count - 1 - i : i) * 255 / (count - 1);
            image.SetPaletteColor(i, qRgb(gray, gray, gray));
        }
        return;
    }
    int unit = 1; // some writers store bytes
    for (int i = 0; i < count * step; ++i)
        if ((red[i] | green[i] | blue[i]) > 255) unit = 257;
    for (int i = 0; i < count; ++i)
        image.SetPaletteColor(i, qRgb(red[i * step] / unit, green[i * step] / unit, blue[i * step] / unit));
}

void SwapRedAndBlue(const uchar* from, uchar* to, int count)
{
    for (const uchar* end = from + 3 * count; from < end; from += 3, to += 3)
        to[0] = from[2], to[1] = from[1], to[2] = from[0];
}

// Cyan, magenta and yellow each take a colour away; then black takes from all three.
void ApplyInk(int ink, int amount, uchar* pixel)
{
    if (ink < 3) pixel[2 - ink] = 255 - amount;
    else
        for (int i = 0; i < 3; ++i) pixel[i] = pixel[i] * (255 - amount) / 255;
}

// Looked up: three powers a pixel would take seconds for a photograph.
int ChannelOfLight(double light)
{
    static const auto table = [] {
        std::array<uchar, 0x10000> channels;
        for (int i = 0; i <= 0xFFFF; ++i) {
            const double c = i / 65535.0;
            channels[i] = 255 * (c > 0.00304 ? 1.055 * std::pow(c, 0.41667) - 0.055 : 12.92 * c) + 1e-6;
        }
        return channels;
    }();
    return table[int(std::clamp(light, 0.0, 1.0) * 0xFFFF + 0.5)];
}

int ByteOf(const Page& page, const uchar* row, qint64 sample, bool isAlpha)
{
    if (page.bits == 16) return qFromUnaligned<quint16>(row + 2 * sample) >> 8;
    if (page.bits < 16) return PackedIndex(row, sample, page.bits);
    const float amount = std::fmax(std::fmin(qFromUnaligned<float>(row + 4 * sample), 1.f), 0.f); // it may be no number
    return isAlpha ? int(amount * 255) : ChannelOfLight(amount);
}

// One row of a block, whose samples begin with the one that has the number of its plane.
void StoreRow(const Page& page, const uchar* from, int plane, int left, int y, CRasterImage& image)
{
    const int count = std::min(page.blockWidth, page.width - left), bits = page.bits;
    uchar* row = image.GetBits(y);
    if (page.samples == 1 && left == 0 && bits == image.GetBpp())
        return void(memcpy(row, from, (qint64(count) * bits + 7) / 8));
    if (page.blockSamples == 3 && bits == 8 && !page.isIndexed) return SwapRedAndBlue(from, row + 3 * left, count);

    const int toByte = bits < 8 ? 255 / ((1 << bits) - 1) : 1;
    for (int i = 0; i < page.blockSamples && plane + i < page.usedSamples; ++i) {
        const int channel = plane + i;
        uchar* alpha = channel == page.colorSamples ? image.AlphaGetPointer(0, y) : nullptr;
        for (qint64 x = left, at = i; x < left + count; ++x, at += page.blockSamples) {
            const int value = ByteOf(page, from, at, alpha);
            if (alpha) alpha[x] = value * toByte;
            else if (page.isIndexed) image.SetPixelIndex(x, y, value);
            else if (page.isCmyk) ApplyInk(channel, value * toByte, row + 3 * x);
            else row[3 * x + 2 - channel] = value * toByte;
        }
    }
}

bool ReadBlocks(const Page& page, CRasterImage& image)
{
    const LibTiff& lib = libTiff();
    std::vector<uchar> block(page.blockRowBytes * page.blockHeight);
    for (int plane = 0; plane < page.planes; ++plane)
        for (qint64 top = 0; top < page.height; top += page.blockHeight)
            for (qint64 left = 0; left < page.width; left += page.blockWidth) {
                const qint64 rows = std::min(page.blockHeight, page.height - top), bytes = rows * page.blockRowBytes;
                const qint64 read =
                    page.isTiled
                        ? lib.ReadEncodedTile(
                              page.file, lib.ComputeTile(page.file, left, top, 0, plane), block.data(), block.size())
                        : lib.ReadEncodedStrip(page.file, lib.ComputeStrip(page.file, top, plane), block.data(), bytes);
                if (read < bytes) return false;
                for (qint64 i = 0; i < rows; ++i)
                    StoreRow(page, &block[i * page.blockRowBytes], plane, left, page.height - 1 - top - i, image);
            }
    return true;
}

// The library converts the colours, a band of rows at a time.
bool ReadThroughLibrary(const Page& page, CRasterImage& image)
{
    TIFFRGBAImage reader;
    char reason[1024];
    if (!libTiff().RGBAImageBegin(&reader, page.file, true, reason)) return false;
    const QScopeGuard end([&] { libTiff().RGBAImageEnd(&reader); });
    reader.req_orientation = reader.orientation; // as stored
    std::vector<quint32> band(page.width * std::min(page.blockHeight, page.height));
    for (qint64 top = 0; top < page.height; top += page.blockHeight) {
        const int rows = std::min(page.blockHeight, page.height - top);
        reader.row_offset = top;
        if (!libTiff().RGBAImageGet(&reader, band.data(), page.width, rows)) return false;
        const quint32* pixel = band.data();
        for (int y = page.height - 1 - top; y >= page.height - top - rows; --y)
            for (int x = 0; x < page.width; ++x, ++pixel) {
                const QRgb color = qRgba(TIFFGetR(*pixel), TIFFGetG(*pixel), TIFFGetB(*pixel), TIFFGetA(*pixel));
                image.SetPixelColor(x, y, color, true);
            }
    }
    return true;
}

QRgb FromLab(QRgb lab)
{
    const auto cube = [](double value) { return value * value * value; };
    const double p = (qRed(lab) / 2.55 + 16) / 116;
    const double x = cube(p + qint8(qGreen(lab)) * 0.002) * 0.95047, y = cube(p),
                 z = cube(p - qint8(qBlue(lab)) * 0.005) * 1.0883;
    return qRgb(ChannelOfLight(3.240479 * x - 1.53715 * y - 0.498535 * z),
        ChannelOfLight(-0.969256 * x + 1.875992 * y + 0.041556 * z),
        ChannelOfLight(0.055648 * x - 0.204043 * y + 1.057311 * z));
}

void ConvertFromLab(CRasterImage& image)
{
    for (int y = 0; y < image.GetHeight(); ++y) {
        uchar* pixel = image.GetBits(y);
        for (int x = 0; x < image.GetWidth(); ++x, pixel += 3) ToBgr(FromLab(FromBgr(pixel)), pixel);
    }
}

// What the alpha has lessened is light, or else ink. The indexes of a palette have no such meaning.
void Unpremultiply(const Page& page, CRasterImage& image)
{
    if (page.isIndexed && (!page.isGray || page.bits < 8)) return;
    const int channels = image.GetBpp() / 8, inversion = page.isCmyk ? 255 : 0;
    for (int y = 0; y < image.GetHeight(); ++y) {
        uchar* byte = image.GetBits(y);
        for (const int alpha : std::span(image.AlphaGetPointer(0, y), image.GetWidth()))
            for (int i = 0; i < channels; ++i, ++byte)
                *byte = std::min((*byte ^ inversion) * 255 / std::max(alpha, 1), 255) ^ inversion;
    }
}

bool Orient(int orientation, CRasterImage& image)
{
    switch (orientation) {
    case ORIENTATION_TOPRIGHT: return image.Mirror();
    case ORIENTATION_BOTRIGHT: return image.Flip() && image.Mirror();
    case ORIENTATION_BOTLEFT: return image.Flip();
    case ORIENTATION_LEFTTOP: return image.RotateRight() && image.Mirror();
    case ORIENTATION_RIGHTTOP: return image.RotateRight();
    case ORIENTATION_RIGHTBOT: return image.RotateLeft() && image.Mirror();
    case ORIENTATION_LEFTBOT: return image.RotateLeft();
    default: return true;
    }
}

// ---- Writing

bool WritesAlpha(const CRasterImage& image) { return image.AlphaIsValid() && image.GetBpp() >= 8; }
int SamplesOf(const CRasterImage& image) { return (image.IsIndexed() ? 1 : 3) + WritesAlpha(image); }

int PhotometricOf(const CRasterImage& image)
{
    if (!image.IsIndexed()) return PHOTOMETRIC_RGB;
    if (image.GetBpp() == 1) return PHOTOMETRIC_MINISWHITE;
    return image.GetBpp() == 8 && image.IsGrayScale() ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_PALETTE;
}

void WriteLayout(CTiffFile& file, const CRasterImage& image)
{
    file.Set(TIFFTAG_IMAGEWIDTH, image.GetWidth());
    file.Set(TIFFTAG_IMAGELENGTH, image.GetHeight());
    file.Set(TIFFTAG_SAMPLESPERPIXEL, SamplesOf(image));
    file.Set(TIFFTAG_BITSPERSAMPLE, std::min(image.GetBpp(), 8));
    file.Set(TIFFTAG_PHOTOMETRIC, PhotometricOf(image));
    file.Set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    file.Set(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    file.Set(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    file.Set(TIFFTAG_XRESOLUTION, double(image.GetXDPI()));
    file.Set(TIFFTAG_YRESOLUTION, double(image.GetYDPI()));
    if (PhotometricOf(image) != PHOTOMETRIC_PALETTE) return;
    quint16 red[256], green[256], blue[256];
    for (int i = 0; i < 256; ++i) {
        const QRgb color = image.GetPaletteColor(i);
        red[i] = qRed(color) * 257, green[i] = qGreen(color) * 257, blue[i] = qBlue(color) * 257;
    }
    file.Set(TIFFTAG_COLORMAP, red, green, blue);
}

bool WriteCompression(CTiffFile& file, const CRasterImage& image)
{
    const int usual = image.GetBpp() == 1 ? COMPRESSION_CCITTFAX4
                      : image.IsIndexed() ? COMPRESSION_LZW
                                          : COMPRESSION_JPEG;
    const int chosen = image.GetCodecOption(ImageType::Tiff), compression = chosen ? chosen : usual;
    const quint32 rows = libTiff().DefaultStripSize(file, 0);
    file.Set(TIFFTAG_ROWSPERSTRIP, compression == COMPRESSION_JPEG ? (rows + 7) / 8 * 8 : rows);
    if (!file.Set(TIFFTAG_COMPRESSION, compression)) return false;
    if (compression == COMPRESSION_LZW && image.GetBpp() >= 8) file.Set(TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    if (compression == COMPRESSION_JPEG) file.Set(TIFFTAG_JPEGQUALITY, image.GetJpegQuality());
    // Readers of JPEG darken the colours by an alpha that is called so, and take an unnamed one as it is.
    const quint16 alpha = compression == COMPRESSION_JPEG ? EXTRASAMPLE_UNSPECIFIED : EXTRASAMPLE_UNASSALPHA;
    if (WritesAlpha(image)) file.Set(TIFFTAG_EXTRASAMPLES, 1, &alpha);
    return true;
}

void WritePageNumber(CTiffFile& file, int page)
{
    file.Set(TIFFTAG_SUBFILETYPE, page > 0 ? FILETYPE_PAGE : 0);
    if (page == 0) return;
    file.Set(TIFFTAG_PAGENUMBER, page, page);
    file.Set(TIFFTAG_PAGENAME, ("Page " + QByteArray::number(page)).constData());
}

void FillRow(const CRasterImage& image, int y, std::vector<uchar>& row)
{
    const uchar* pixels = image.GetBits(y);
    row.clear();
    if (image.GetBpp() < 8) {
        const bool inverts =
            image.GetBpp() == 1 && Luminance(image.GetPaletteColor(0)) < Luminance(image.GetPaletteColor(1));
        for (int i = 0; i < image.GetRowBytes(); ++i) row.push_back(inverts ? ~pixels[i] : pixels[i]);
        return;
    }
    for (int x = 0; x < image.GetWidth(); ++x) {
        if (image.IsIndexed()) row.push_back(pixels[x]);
        else row.insert(row.end(), {pixels[3 * x + 2], pixels[3 * x + 1], pixels[3 * x]});
        if (WritesAlpha(image)) row.push_back(image.AlphaGet(x, y));
    }
}

bool WriteRows(CTiffFile& file, const CRasterImage& image)
{
    std::vector<uchar> row;
    for (int line = 0; line < image.GetHeight(); ++line) {
        FillRow(image, image.GetHeight() - 1 - line, row);
        if (libTiff().WriteScanline(file, row.data(), line, 0) < 0) return false;
    }
    return true;
}

}

FrameInfo CRasterImageTIF::ReadFrame(CByteReader& in, int frame)
{
    const CTiffFile file(in);
    if (!file) return {};
    FrameInfo info;
    info.frames = libTiff().NumberOfDirectories(file);
    if (frame < 0 || (frame > 0 && !libTiff().SetDirectory(file, frame))) return info;
    const Page page{file};
    if (!page.IsSound(in.Size())) return info;
    info.size = QSize(page.width, page.height);
    const double unit = IsMetric(file) ? 2.54 : 1;
    info.xDpi = file.Get(TIFFTAG_XRESOLUTION, 0.f) * unit, info.yDpi = file.Get(TIFFTAG_YRESOLUTION, 0.f) * unit;
    if (page.orientation >= ORIENTATION_LEFTTOP) info.size.transpose(), std::swap(info.xDpi, info.yDpi);
    return info;
}

bool CRasterImageTIF::Decode(CByteReader& in, CRasterImage& image)
{
    const CTiffFile file(in);
    if (!file) return Fail("Error encountered while opening TIFF file");
    image.SetNumFrames(libTiff().NumberOfDirectories(file));
    if (image.GetFrame() != 0 && (image.GetFrame() < 0 || !libTiff().SetDirectory(file, image.GetFrame())))
        return Fail("Error: page not present in TIFF file");
    const Page page{file};
    if (!page.IsSound(in.Size())) return Fail(corrupted);
    if (!image.Create(page.width, page.height, page.pictureBits, ImageType::Tiff)) return false;
    if (page.hasAlpha && !image.AlphaCreate()) return false;
    if (!page.IsInProportion(image.GetSize())) return Fail("CRasterImageTIF can't allocate memory");

    image.SetCodecOption(page.compression);
    ReadPlacement(file, image);
    if (page.isIndexed) ReadPalette(page, image);
    if (page.needsLibrary) {
        if (!ReadThroughLibrary(page, image)) return Fail(corrupted);
    } else {
        if (!ReadBlocks(page, image)) return Fail(page.isTiled ? "Corrupted tiled TIFF file!" : corrupted);
        if (!page.isIndexed && !page.isCmyk && page.photometric != PHOTOMETRIC_RGB) ConvertFromLab(image);
    }
    if (image.AlphaIsValid() && page.IsPremultiplied()) Unpremultiply(page, image);
    return Orient(page.orientation, image);
}

bool CRasterImageTIF::Encode(const CRasterImage& image, CByteWriter& out, bool append)
{
    const int page = append || pages > 0 ? pages + 1 : 0;
    pages = 0;
    CTiffFile file(out);
    if (!file) return Fail("initialization fail");
    WriteLayout(file, image);
    WritePageNumber(file, page);
    if (!WriteCompression(file, image) || !WriteRows(file, image)) return Fail("Error saving TIFF file");
    if (!libTiff().WriteDirectory(file)) return Fail("Error saving TIFF directory");
    if (append) pages = page;
    return true;
}
