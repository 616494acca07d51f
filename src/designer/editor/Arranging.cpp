#include "designer/editor/Arranging.h"

QPoint Guides::Snap(QPoint point) const
{
    if (!grid) return point;
    const auto snap = [](int value, int step) { return step * Rounded(double(value) / step); };
    return {snap(point.x(), std::max(1, grid->width())), snap(point.y(), std::max(1, grid->height()))};
}

QPoint Guides::RestrainPoint(QPoint point) const
{
    return point + RestrainMove({point.x(), point.y(), point.x(), point.y()}, {});
}

QPoint Guides::RestrainMove(const PageRect& extent, QPoint offset) const
{
    if (!bounds) return offset;
    const PageRect box = extent.Ordered();
    return {std::min(std::max(offset.x(), bounds->left - box.left), bounds->right - box.right),
        std::min(std::max(offset.y(), bounds->top - box.top), bounds->bottom - box.bottom)};
}

PageRect Guides::Placed(const PageRect& rect, QPoint offset) const
{
    offset = RestrainMove(rect, Snap(TopLeftOf(rect) + offset) - TopLeftOf(rect));
    return rect.Moved(offset.x(), offset.y());
}

// One pixel or one square of the screen. Less than a square of the page would snap back.
QPoint Guides::KeyStep(double zoom) const
{
    const QSize least = grid.value_or(QSize()).expandedTo({1, 1});
    return {std::max(least.width(), int(least.width() / zoom)), std::max(least.height(), int(least.height() / zoom))};
}

PageRect ExtentOf(std::span<CDiagramEntity* const> entities)
{
    PageRect all = entities.front()->GetRect().Ordered();
    for (const CDiagramEntity* entity : entities) {
        const PageRect one = entity->GetRect().Ordered();
        all = {std::min(all.left, one.left),
            std::min(all.top, one.top),
            std::max(all.right, one.right),
            std::max(all.bottom, one.bottom)};
    }
    return all;
}

PageRect Resized(const PageRect& rect, Handle handle, QPoint to, QSize minimum, QSize maximum)
{
    const auto drag = [](int& low, int& high, int side, int to, int least, int most) {
        if (side == 0) return;
        int length = side < 0 ? high - to : to - low;
        if (least != -1) length = std::max(length, least);
        if (most != -1) length = std::min(length, most);
        if (side < 0) low = high - length;
        else high = low + length;
    };
    PageRect edges = rect;
    drag(edges.left, edges.right, SidesOf(handle).x(), to.x(), minimum.width(), maximum.width());
    drag(edges.top, edges.bottom, SidesOf(handle).y(), to.y(), minimum.height(), maximum.height());
    return edges;
}

PageRect ResizedAlike(const PageRect& rect, const PageRect& before, const PageRect& after)
{
    const auto scale = [](int& low, int& high, int from, int to, bool isLowFixed) {
        const int length = from ? Rounded(double(high - low) * to / from) : high - low + to;
        if (isLowFixed) high = low + length;
        else low = high - length;
    };
    PageRect edges = rect;
    scale(edges.left, edges.right, before.Width(), after.Width(), after.left == before.left);
    scale(edges.top, edges.bottom, before.Height(), after.Height(), after.top == before.top);
    return edges;
}

PageRect Aligned(const PageRect& rect, const PageRect& reference, Alignment how)
{
    switch (how) {
    case Alignment::Left: return rect.Moved(reference.left - rect.left, 0);
    case Alignment::Right: return rect.Moved(reference.right - rect.right, 0);
    case Alignment::Top: return rect.Moved(0, reference.top - rect.top);
    case Alignment::Bottom: return rect.Moved(0, reference.bottom - rect.bottom);
    case Alignment::SameSize: break;
    }
    return {rect.left, rect.top, rect.left + reference.Width(), rect.top + reference.Height()};
}
