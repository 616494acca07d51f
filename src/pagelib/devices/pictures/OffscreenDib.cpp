#include "pagelib/devices/pictures/OffscreenDib.h"
#include "pagelib/devices/DalWin.h"
#include <QPainter>

namespace tyx {

static Bitmap Painted(
    Size size, int xDpi, int yDpi, int bitCount, QRgb ground, const std::function<void(DalWin&)>& paint)
{
    size = {std::max(size.width, 1), std::max(size.height, 1)};
    if (!FitsMemory(size) || xDpi <= 0 || yDpi <= 0) return {};
    QImage image(size.width, size.height, qAlpha(ground) ? QImage::Format_RGB32 : QImage::Format_ARGB32);
    if (image.isNull()) return {};
    image.fill(ground);
    image.setDotsPerMeterX(MulDiv(xDpi, 10000, 254));
    image.setDotsPerMeterY(MulDiv(yDpi, 10000, 254));
    {
        QPainter painter(&image);
        DalWin device(painter);
        paint(device);
    }
    return Bitmap::FromImage(image, bitCount).WithResolution(xDpi, yDpi);
}

Bitmap PaintOffscreenDib(Size size, int xDpi, int yDpi, int bitCount, const std::function<void(DalWin&)>& paint)
{
    return Painted(size, xDpi, yDpi, bitCount, qRgb(255, 255, 255), paint);
}

Bitmap PaintTransparentDib(Size size, int dpi, const std::function<void(DalWin&)>& paint)
{
    return Painted(size, dpi, dpi, 32, qRgba(255, 255, 255, 0), paint);
}

}
