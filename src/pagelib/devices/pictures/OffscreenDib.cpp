#include "pagelib/devices/pictures/OffscreenDib.h"
#include "pagelib/devices/DalWin.h"
#include <QPainter>

namespace tyx {

Bitmap PaintOffscreenDib(Size size, int xDpi, int yDpi, int bitCount, const std::function<void(DalWin&)>& paint)
{
    size = {std::max(size.width, 1), std::max(size.height, 1)};
    if (!FitsMemory(size) || xDpi <= 0 || yDpi <= 0) return {};
    QImage image(size.width, size.height, QImage::Format_RGB32);
    if (image.isNull()) return {};
    image.fill(Qt::white);
    image.setDotsPerMeterX(MulDiv(xDpi, 10000, 254));
    image.setDotsPerMeterY(MulDiv(yDpi, 10000, 254));
    {
        QPainter painter(&image);
        DalWin device(painter);
        paint(device);
    }
    return Bitmap::FromImage(image, bitCount).WithResolution(xDpi, yDpi);
}

}
