#include "report/drawing/PictureFile.h"
#include "core/Folders.h"
#include "image/codecs/jpeg/ExifReader.h"
#include "image/RasterImage.h"
#include <QFileInfo>
#include <QHash>

// Its end comes after its last scan. Of a cut one, readers of PDF show an error instead of the rows that it has.
static bool IsWhole(const QByteArray& jpeg) { return jpeg.lastIndexOf("\xFF\xD9") > jpeg.lastIndexOf("\xFF\xDA"); }

// Each reader of PDF makes other colours of the four inks of print, and few know the rarer ways of coding.
static bool LooksTheSameInPdf(const QByteArray& jpeg, bool isGray)
{
    constexpr int progressive = 0xC2;
    CByteReader in(jpeg);
    CExifReader headers;
    headers.Decode(in, 0);
    const ExifInfo& frame = headers.GetInfo();
    return (isGray || frame.isColor) && frame.process != 0 && frame.process <= progressive;
}

static QImage Bitmap(const CRasterImage& image)
{
    constexpr int longest = 6000;
    const QImage bitmap = image.ToBitmap();
    if (std::max(bitmap.width(), bitmap.height()) <= longest) return bitmap;
    return bitmap.scaled(bitmap.size().boundedTo({longest, longest}));
}

std::shared_ptr<const PictureFile> PictureFile::Load(const QString& name)
{
    thread_local QHash<QString, std::weak_ptr<const PictureFile>> inUse;
    thread_local QHash<QString, std::pair<QDateTime, qint64>> damaged; // which take as long, at every painting
    const QString path = FindFile(name);
    const QFileInfo info(path);
    if (!info.isFile()) return {};
    const std::pair version(info.lastModified(), info.size());
    if (const auto known = inUse.value(path).lock(); known && known->version == version) return known;
    if (damaged.value(path) == version) return {};

    const QSize size = CRasterImage::ReadSize(path);
    CRasterImage image;
    image.SetJpegScale(CRasterImage::JpegScaleFor(size, 5000)); // the largest photographs would not fit into it
    if (!image.Load(path)) {
        if (!image.GetLastError().isEmpty()) damaged.insert(path, version); // it could be opened
        return {};
    }
    const auto picture = std::make_shared<PictureFile>();
    picture->size = image.GetType() == ImageType::Jpeg ? size : image.GetDimensions();
    picture->bitmap = Bitmap(image);
    picture->version = version;
    if (QFile file(path); image.GetType() == ImageType::Jpeg && file.open(QIODevice::ReadOnly))
        if (const QByteArray bytes = file.readAll(); IsWhole(bytes) && LooksTheSameInPdf(bytes, image.IsIndexed()))
            picture->jpeg = bytes;
    inUse.insert(path, picture);
    return picture;
}

bool PictureFile::IsTooLarge(const QString& name)
{
    const QSize size = CRasterImage::ReadSize(FindFile(name));
    return CRasterImage::IsTooLarge(size.width(), size.height());
}

const QImage& PictureFile::Reduced(QSize pixels) const
{
    pixels = pixels.boundedTo(bitmap.size()).expandedTo({1, 1});
    if (reduced.size() == pixels) return reduced;
    // One with a palette would come back speckled with its colours, and one of two colours in black and white.
    const QImage source = bitmap.colorCount() > 0 ? bitmap.convertToFormat(QImage::Format_ARGB32) : bitmap;
    reduced = source.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return reduced;
}
