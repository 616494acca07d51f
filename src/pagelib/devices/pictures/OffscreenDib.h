#pragma once
#include "pagelib/devices/pictures/Bitmap.h"
#include <functional>

namespace tyx {

class DalWin;

/// What `paint` draws on white, at least one pixel wide and high. Null, without a call, when it would be too large.
/// It is painted in 32 bits, and reduced to `bitCount` afterwards.
Bitmap PaintOffscreenDib(Size size, int xDpi, int yDpi, int bitCount, const std::function<void(DalWin&)>& paint);

/// The same with an alpha channel: what is not painted is transparent, and white for a reader that ignores that.
Bitmap PaintTransparentDib(Size size, int dpi, const std::function<void(DalWin&)>& paint);

}
