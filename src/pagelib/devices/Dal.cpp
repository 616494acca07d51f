#include "pagelib/devices/Dal.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include "pagelib/devices/pictures/Image.h"

namespace tyx {

void Dal::SetDpi(int x, int y)
{
    dpiX = x;
    dpiY = y;
}

Dal::FontPtr Dal::CreateFont(const LogFont& request) { return DalFontManager::Instance().GetFont(request); }

int Dal::SaveDC()
{
    savedStates.push_back(state);
    return int(savedStates.size()) - 1;
}

bool Dal::RestoreDC(int level)
{
    if (level < 0 || level >= std::ssize(savedStates)) return false;
    state = std::move(savedStates[level]);
    savedStates.resize(level);
    return true;
}

void Dal::FillRects(std::span<const Rect> rects, Color color)
{
    for (const Rect& rect : rects) FillRect(rect, DalBrush::Solid(color));
}

bool Dal::DrawPicture(const Rect& rect, const DalPicture& picture)
{
    const Bitmap bitmap = picture.image->GetDownsampledDIB(picture.detail, picture.smooth);
    if (bitmap) DrawBitmap(rect, [bitmap] { return bitmap; });
    return bool(bitmap);
}

int Dal::GetTextExtent(std::string_view text) const { return state.font ? state.font->GetTextExtent(text) : 0; }

TextMetrics Dal::GetTextMetrics() const { return state.font ? state.font->GetTextMetrics() : TextMetrics(); }

}
