#pragma once
#include "pagelib/charts/ChartBase.h"

namespace tyx {

/// The rectangle in which the values stand. A place in it lies `along` the categories, at a `height` of the values:
/// to the right and upwards, or on a rotated grid upwards and to the right.
struct ChartPlot {
    Rect rect;
    bool isRotated;
    int intervals; // between the categories' lines

    int GetLength() const { return isRotated ? rect.Height() : rect.Width(); }
    int GetHeight() const { return isRotated ? rect.Width() : rect.Height(); }
    int GetLineWidth() const { return LineWidthFor(rect.Width(), rect.Height()); }
    int GetUsableLength() const { return GetLength() - GetLineWidth(); }
    int AlongOf(int category) const { return MulDiv(category, GetLength() - GetLineWidth() / 2, intervals); }
    bool HasRoomForCategories() const { return intervals <= GetLength(); } // for a line or a tick each

    Point At(int along, int height) const
    {
        return isRotated ? Point{rect.left + height, rect.bottom - along}
                         : Point{rect.left + along, rect.bottom - height};
    }
    Rect Between(int along1, int along2, int height1, int height2) const
    {
        const Point from = At(along1, height1), to = At(along2, height2);
        return Rect{from.x, from.y, to.x, to.y}.Normalized();
    }
};

}
