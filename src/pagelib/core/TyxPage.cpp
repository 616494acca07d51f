#include "pagelib/core/TyxPage.h"

namespace tyx {

const int* TyxPage::FindEdge(int code) const
{
    switch (code) {
    case LastLeft: return &lastPosition.left;
    case LastRight: return &lastPosition.right;
    case OutLeft: return &outRect.left;
    case OutRight: return &outRect.right;
    case LastTop: return &lastPosition.top;
    case LastBottom: return &lastPosition.bottom;
    case OutTop: return &outRect.top;
    case OutBottom: return &outRect.bottom;
    default: return nullptr;
    }
}

void TyxPage::SetEdge(int code, int position)
{
    if (const int* edge = FindEdge(code)) *const_cast<int*>(edge) = position;
}

Rect TyxPage::Resolve(Rect rect) const
{
    const auto resolve = [this](int& start, int& end, int firstCode, int lastCode) {
        const auto isEdge = [=](int value) { return value <= firstCode && value >= lastCode; };
        if (start < Free) start = isEdge(start) ? *FindEdge(start) : Plus(end, start);
        if (end < Free) end = isEdge(end) ? *FindEdge(end) : Minus(start, end);
    };
    resolve(rect.left, rect.right, LastLeft, OutRight);
    resolve(rect.top, rect.bottom, LastTop, OutBottom);
    return rect;
}

}
