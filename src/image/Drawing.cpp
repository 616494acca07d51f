// CRasterImage and Qt's pictures.
#include "image/RasterImage.h"
#include <QPainter>

namespace {

QRgb Faded(QRgb color, int opacity) { return (color & RGB_MASK) | QRgb(qAlpha(color) * (opacity + 1) >> 8) << 24; }

QList<QRgb> ShownPalette(const CRasterImage& image)
{
    QList<QRgb> colors(image.GetPalette().begin(), image.GetPalette().end());
    if (!image.IsTransparent() && !image.AlphaIsValid() && !image.AlphaPaletteIsValid()) return colors;
    for (int i = 0; i < colors.size(); ++i)
        colors[i] = Faded(colors[i], i == image.GetTransIndex() ? 0 : image.GetAlphaMax());
    return colors;
}

// Indexes stay indexes: a large scan of one bit a pixel would grow thirty-two times.
QImage IndexedBitmap(const CRasterImage& image)
{
    QImage bitmap(image.GetDimensions(), image.GetBpp() == 1 ? QImage::Format_Mono : QImage::Format_Indexed8);
    bitmap.setColorTable(ShownPalette(image));
    for (int line = 0; line < bitmap.height(); ++line) {
        const uchar* from = image.GetLine(line);
        uchar* to = bitmap.scanLine(line);
        if (image.GetBpp() != 4) memcpy(to, from, image.GetRowBytes());
        else
            for (int x = 0; x < image.GetWidth(); ++x) to[x] = PackedIndex(from, x, 4);
    }
    return bitmap;
}

QImage OpaqueBitmap(const CRasterImage& image)
{
    QImage bitmap(image.GetDimensions(), QImage::Format_RGB32);
    for (int line = 0; line < bitmap.height(); ++line) {
        const uchar* from = image.GetLine(line);
        QRgb* to = reinterpret_cast<QRgb*>(bitmap.scanLine(line));
        for (int x = 0, width = image.GetWidth(); x < width; ++x) to[x] = FromBgr(from + 3 * x);
    }
    return bitmap;
}

QImage TransparentBitmap(const CRasterImage& image)
{
    QImage bitmap(image.GetDimensions(), QImage::Format_ARGB32);
    const QList<QRgb> palette = ShownPalette(image);
    const QRgb hidden = image.IsTransparent() ? image.GetTransColor() : 0;
    const auto colorOf = [&](const uchar* row, int x) {
        if (image.IsIndexed()) return palette[PackedIndex(row, x, image.GetBpp())];
        const QRgb color = FromBgr(row + 3 * x);
        return Faded(color, color == hidden ? 0 : image.GetAlphaMax());
    };
    for (int line = 0; line < bitmap.height(); ++line) {
        const uchar* row = image.GetLine(line);
        const uchar* alpha = image.AlphaGetPointer(0, image.GetHeight() - 1 - line);
        QRgb* to = reinterpret_cast<QRgb*>(bitmap.scanLine(line));
        for (int x = 0; x < image.GetWidth(); ++x) to[x] = Faded(colorOf(row, x), alpha ? alpha[x] : 255);
    }
    return bitmap;
}

QImage Converted(const CRasterImage& image)
{
    if (image.AlphaIsValid()) return TransparentBitmap(image);
    if (image.IsIndexed()) return IndexedBitmap(image);
    return image.IsTransparent() ? TransparentBitmap(image) : OpaqueBitmap(image);
}

}

QImage CRasterImage::ToBitmap() const
{
    if (!shown) shown = Converted(*this);
    return *shown;
}

bool CRasterImage::Draw(QPainter& painter, QPoint at, QSize size, const QRect& clip, bool smooth) const
{
    if (size.width() < 0) size.setWidth(width);
    if (size.height() < 0) size.setHeight(height);
    if (!IsValid() || !settings.isEnabled || size.isEmpty() || !painter.isActive()) return false;
    painter.save();
    if (!clip.isNull()) painter.setClipRect(clip, Qt::IntersectClip);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, smooth);
    painter.drawImage(QRect(at, size), ToBitmap());
    painter.restore();
    return true;
}

bool CRasterImage::DrawInRect(QPainter& painter, const QRect& place, const QRect& clip, bool smooth) const
{
    return Draw(painter, place.topLeft(), place.size(), clip, smooth);
}

bool CRasterImage::FromBitmap(const QImage& bitmap)
{
    const bool isIndexed = bitmap.colorCount() > 0;
    const auto layout = !isIndexed            ? QImage::Format_BGR888
                        : bitmap.depth() == 1 ? QImage::Format_Mono
                                              : QImage::Format_Indexed8;
    const QImage rows = bitmap.convertToFormat(layout);
    if (!Create(rows.width(), rows.height(), rows.depth())) return false;
    info = {};
    for (int i = 0; i < rows.colorCount(); ++i) SetPaletteColor(i, rows.color(i) | ~RGB_MASK);
    for (int line = 0; line < height; ++line)
        memcpy(GetLine(line), rows.scanLine(line), (qint64(width) * bits + 7) / 8);
    return true;
}

bool CRasterImage::FromIcon(const QImage& icon)
{
    CRasterImage fresh;
    fresh.settings = settings;
    if (!fresh.Create(icon.width(), icon.height(), 24) || !fresh.AlphaCreate()) return Fail(fresh.lastError);
    const QImage colors = icon.convertToFormat(QImage::Format_ARGB32); // only now: it may be many times larger
    for (int y = 0; y < fresh.height; ++y)
        for (int x = 0; x < fresh.width; ++x) fresh.SetPixelColor(x, y, colors.pixel(x, fresh.height - 1 - y), true);
    *this = std::move(fresh);
    return true;
}
