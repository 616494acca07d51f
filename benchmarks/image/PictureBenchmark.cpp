// A photograph of 4000 x 3000, beside the bare libraries and beside Qt.
#include "Bench.h"
#include "image/codecs/tiff/TiffFile.h"
#include "image/files/Formats.h"
#include <cstdio>
#include <jpeglib.h>
#include <malloc.h>
#include <png.h>
#include <QtGui>
#include <random>

namespace {

const QSize size(4000, 3000);
const qint64 rowBytes = 3 * size.width(), pixelBytes = rowBytes * size.height();

CRasterImage Photograph()
{
    CRasterImage image(size.width(), size.height(), 24);
    std::minstd_rand grain;
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.SetPixelColor(x, y, qRgb(x / 17 + grain() % 8, y / 13 + grain() % 8, (x ^ y) / 19 + grain() % 8));
    return image;
}

void Load(const QString& path) { Require(CRasterImage().Load(path), "loading"); }

void BareJpeg(const char* path, uchar* pixels)
{
    FILE* file = fopen(path, "rb");
    jpeg_error_mgr errors;
    jpeg_decompress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    jpeg_stdio_src(&jpeg, file);
    jpeg_read_header(&jpeg, true);
    jpeg_start_decompress(&jpeg);
    for (uchar* row = pixels; row < pixels + pixelBytes; row += rowBytes) jpeg_read_scanlines(&jpeg, &row, 1);
    jpeg_destroy_decompress(&jpeg);
    fclose(file);
}

void BarePng(const char* path, uchar* pixels)
{
    FILE* file = fopen(path, "rb");
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file);
    png_read_info(png, info);
    for (uchar* row = pixels; row < pixels + pixelBytes; row += rowBytes) png_read_row(png, row, nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
    fclose(file);
}

void BareTiff(const char* path, uchar* pixels)
{
    static const auto open = reinterpret_cast<decltype(&TIFFOpen)>(QLibrary::resolve("tiff", 6, "TIFFOpen"));
    TIFF* file = open(path, "r");
    for (qint64 strip = 0, done = 0; done < pixelBytes; ++strip)
        done += libTiff().ReadEncodedStrip(file, strip, pixels + done, -1);
    libTiff().Close(file);
}

double Kilobytes(const QString& field)
{
    QFile status("/proc/self/status");
    Require(status.open(QIODevice::ReadOnly), "reading the status");
    return QString(status.readAll()).section(field + ':', 1).section("kB", 0, 0).toDouble();
}

double PeakMegabytes(const QString& path)
{
    malloc_trim(0);
    QFile peak("/proc/self/clear_refs");
    Require(peak.open(QIODevice::WriteOnly) && peak.write("5") && peak.flush(), "resetting the peak");
    const double before = Kilobytes("VmRSS");
    Load(path);
    return (Kilobytes("VmHWM") - before) * 1024 / 1e6;
}

void BesideLibrary(const QString& name, const QString& path, void (*bare)(const char*, uchar*))
{
    const auto baseline = [&] { bare(qPrintable(path), std::make_unique_for_overwrite<uchar[]>(pixelBytes).get()); };
    Compare("load " + name, [&] { Load(path); }, baseline, Ratio(1.2));
    Report({"memory to load " + name, PeakMegabytes(path), pixelBytes / 1e6, "MB"}, Ratio(1.3));
}

void BesideQt(const QString& name, const QString& path)
{
    Compare("load " + name, [&] { Load(path); }, [&] { Require(!QImageReader(path).read().isNull(), "Qt"); }, Ratio(1));
}

}

void Measure()
{
    const QTemporaryDir folder;
    CRasterImage photograph = Photograph(), gray = photograph;
    gray.ToGrayScale();
    const auto saved = [&](const CRasterImage& image, ImageType type) {
        const QString path = folder.filePath(QString::number(int(type)));
        Require(image.Save(path, type), "saving");
        return path;
    };
    BesideLibrary("JPEG", saved(photograph, ImageType::Jpeg), BareJpeg);
    BesideLibrary("PNG", saved(photograph, ImageType::Png), BarePng);
    photograph.SetCodecOption(COMPRESSION_NONE, ImageType::Tiff);
    BesideLibrary("TIFF, plain", saved(photograph, ImageType::Tiff), BareTiff);
    photograph.SetCodecOption(COMPRESSION_LZW, ImageType::Tiff);
    BesideLibrary("TIFF, LZW", saved(photograph, ImageType::Tiff), BareTiff);
    BesideQt("BMP", saved(photograph, ImageType::Bmp));
    BesideQt("GIF", saved(gray, ImageType::Gif));

    double slowest = 0;
    for (const ImageFormat& format : ImageFormats()) {
        const QString path = folder.filePath(QString::number(int(format.type)));
        if (!QFile::exists(path) && !gray.Save(path, format.type) && !CRasterImage(255, 255, 1).Save(path, format.type))
            continue;
        slowest = std::max(slowest, Time([&] { Require(!CRasterImage::ReadSize(path).isEmpty(), "the size"); }));
    }
    Report({"size of a picture, slowest format", slowest}, AtMost(1));

    const QImage bitmap = photograph.ToBitmap();
    CRasterImage copy;
    const Work resample([&] { copy.Resample({400, 300}, Interpolation::GeneralisedBicubic, Overflow::Repeat); },
        [&] { copy.FromBitmap(bitmap); });
    const auto scale = [&] { return bitmap.scaled(400, 300, Qt::IgnoreAspectRatio, Qt::SmoothTransformation); };
    Compare("resample to 400 x 300", resample, scale, Ratio(3));

    QImage screen(1366, 768, QImage::Format_RGB32);
    QPainter painter(&screen);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const auto draw = [&] { photograph.DrawInRect(painter, screen.rect(), {}, true); };
    Compare("draw again", draw, [&] { painter.drawImage(screen.rect(), bitmap); }, Ratio(1.1));
}
