#include "image/Judge.h"
#include "Tool.h"
#include <QBuffer>
#include <QTemporaryFile>

using testing::AssertionFailure, testing::AssertionResult;

namespace {

struct FileOf : QTemporaryFile {
    explicit FileOf(const QByteArray& bytes) { EXPECT_TRUE(open() && write(bytes) == bytes.size() && flush()); }
};

}

CRasterImage Sample(int bits, QSize size)
{
    CRasterImage image(size.width(), size.height(), bits);
    for (int i = 0; i < image.GetNumColors(); ++i) image.SetPaletteColor(i, qRgb(i * 53, 255 - i * 101, i * 199 + 30));
    if (bits == 1) image.SetGrayPalette(); // which is all that several formats hold
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x) {
            if (image.IsIndexed()) image.SetPixelIndex(x, y, (x / 3 + y * y / 5 + x * y / 7) % image.GetNumColors());
            else image.SetPixelColor(x, y, qRgb(255 * x / size.width(), 255 * y / size.height(), 200 - (x + y) % 200));
        }
    return image;
}

CRasterImage GraySample()
{
    CRasterImage image = Sample();
    image.ToGrayScale();
    return image;
}

CRasterImage WithAlpha(CRasterImage image)
{
    image.AlphaCreate();
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < image.GetWidth(); ++x) image.AlphaSet(x, y, std::clamp(x * 12 - 60 + y, 0, 255));
    return image;
}

QByteArray Output(const QString& command, const QByteArray& file)
{
    qputenv("MAGICK_THREAD_LIMIT", "1"); // on a busy machine its threads wait for each other for seconds
    return ToolOutput(command, FileOf(file).fileName());
}

QByteArray Made(const QString& recipe)
{
    const bool hasAlpha = recipe.startsWith("alpha ");
    QBuffer png;
    (hasAlpha ? WithAlpha(Sample()) : Sample()).ToBitmap().save(&png, "PNG");
    return Output("convert PNG:FILE +dither " + recipe.mid(hasAlpha ? 6 : 0) + ":-", png.data());
}

// Debian's ImageMagick writes PGX and reads none. The pixels are the same.
static QByteArray PgmOf(const QByteArray& pgx)
{
    const qsizetype end = pgx.indexOf('\n');
    const QList<QByteArray> words = pgx.left(end).split(' '); // PG ML + 8 37 21
    return "P5 " + words.value(4) + ' ' + words.value(5) + (words.value(3) == "8" ? " 255" : " 65535") + pgx.mid(end);
}

QImage Seen(const QByteArray& file, const QString& format, const QString& options)
{
    if (format == "PGX") return Seen(PgmOf(file), "PGM", options);
    const QString mending = format == "TGA" ? "-auto-orient " : ""; // it only notes which way up a TGA is
    return QImage::fromData(
        Output("convert " + format + ":FILE " + mending + options + " -strip PNG32:-", file), "PNG");
}

CRasterImage Decoded(const QByteArray& file, ImageType type, int frame)
{
    QBuffer buffer;
    buffer.setData(file);
    buffer.open(QIODevice::ReadOnly);
    CRasterImage image;
    image.SetFrame(frame);
    const bool succeeded = image.Decode(buffer, type);
    EXPECT_EQ(succeeded, image.IsValid());
    return image;
}

QByteArray Encoded(const CRasterImage& image, ImageType type)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    return image.Encode(buffer, type) ? buffer.data() : QByteArray();
}

QByteArray PixelsOf(const CRasterImage& image)
{
    QByteArrayList pixels;
    for (int y = image.GetHeight() - 1; y >= 0; --y)
        for (int x = 0; x < image.GetWidth(); ++x) pixels << QByteArray::number(image.GetPixelColor(x, y), 16);
    return pixels.join(' ');
}

AssertionResult LookAlike(const QImage& ours, const QImage& theirs, int tolerance)
{
    if (ours.isNull() || ours.size() != theirs.size())
        return AssertionFailure() << ours.width() << " x " << ours.height() << " is not " << theirs.width() << " x "
                                  << theirs.height();
    for (int y = 0; y < ours.height(); ++y)
        for (int x = 0; x < ours.width(); ++x) {
            const QRgb a = ours.pixel(x, y), b = theirs.pixel(x, y);
            const auto differs = [&](int (*Of)(QRgb)) { return std::abs(Of(a) - Of(b)) > tolerance; };
            const bool isSeen = qAlpha(a) > 0 && qAlpha(b) > 0;
            if (differs(qAlpha) || (isSeen && (differs(qRed) || differs(qGreen) || differs(qBlue))))
                return AssertionFailure()
                       << qPrintable(QString("at %1, %2: %3 is not %4").arg(x).arg(y).arg(a, 8, 16).arg(b, 8, 16));
        }
    return testing::AssertionSuccess();
}

AssertionResult WeRead(const QString& recipe, ImageType type, int tolerance)
{
    const QByteArray file = Made(recipe);
    const CRasterImage image = Decoded(file);
    if (!image.IsValid()) return AssertionFailure() << qPrintable(recipe + ": " + Decoded(file, type).GetLastError());
    if (image.GetType() != type) return AssertionFailure() << qPrintable(recipe) << ": type " << int(image.GetType());
    if (CRasterImage::ReadSize(FileOf(file).fileName()) != image.GetDimensions())
        return AssertionFailure() << qPrintable(recipe) << ": ReadSize tells another size";
    return LookAlike(image.ToBitmap(), Seen(file, recipe.section(' ', -1)), tolerance) << ", " << qPrintable(recipe);
}

AssertionResult TheyRead(const CRasterImage& image, ImageType type, const QString& format, int tolerance)
{
    const QByteArray file = Encoded(image, type);
    if (file.isEmpty()) return AssertionFailure() << qPrintable(image.GetLastError());
    if (AssertionResult theirs = LookAlike(image.ToBitmap(), Seen(file, format), tolerance); !theirs)
        return theirs << ", " << image.GetBpp() << " bits, for ImageMagick";
    return LookAlike(image.ToBitmap(), Decoded(file).ToBitmap(), tolerance)
           << ", " << image.GetBpp() << " bits, for us";
}
