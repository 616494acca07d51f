#include "report/drawing/PictureFile.h"
#include "core/Folders.h"
#include "image/RasterImage.h"
#include <QFileInfo>
#include <QHash>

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
    const QString path = FindFile(name);
    const QFileInfo info(path);
    if (!info.isFile()) return {};
    const std::pair version(info.lastModified(), info.size());
    if (const auto known = inUse.value(path).lock(); known && known->version == version) return known;

    CRasterImage image;
    if (!image.Load(path) || image.GetDimensions().isEmpty()) return {};
    const auto picture = std::make_shared<PictureFile>();
    picture->size = image.GetDimensions();
    picture->bitmap = Bitmap(image);
    picture->version = version;
    if (QFile file(path); image.GetType() == ImageType::Jpeg && file.open(QIODevice::ReadOnly))
        picture->jpeg = file.readAll();
    inUse.insert(path, picture);
    return picture;
}

const QImage& PictureFile::Reduced(QSize pixels) const
{
    pixels = pixels.boundedTo(bitmap.size()).expandedTo({1, 1});
    if (reduced.size() == pixels) return reduced;
    // One of two colours would come back in black and white, whichever its own are.
    const QImage source = bitmap.depth() == 1 ? bitmap.convertToFormat(QImage::Format_ARGB32) : bitmap;
    reduced = source.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return reduced;
}
