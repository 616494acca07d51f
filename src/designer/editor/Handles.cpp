#include "designer/editor/Handles.h"

using enum Handle;

bool IsLine(const CDiagramEntity& entity) { return dynamic_cast<const CDiagramLine*>(&entity); }

std::span<const Handle> HandlesOf(const CDiagramEntity& entity)
{
    static constexpr Handle ends[]{TopLeft, BottomRight};
    static constexpr Handle all[]{
        TopLeft, TopMiddle, TopRight, BottomLeft, BottomMiddle, BottomRight, LeftMiddle, RightMiddle};
    if (!entity.visible) return {};
    return IsLine(entity) ? std::span<const Handle>(ends) : all;
}

QPoint SidesOf(Handle handle)
{
    static constexpr QPoint sides[]{{}, {}, {-1, -1}, {0, -1}, {1, -1}, {-1, 1}, {0, 1}, {1, 1}, {-1, 0}, {1, 0}};
    return sides[int(handle)];
}

QRect GetSelectionMarkerRect(Handle handle, const PageRect& drawn)
{
    constexpr int size = 8;
    const QPoint halves = SidesOf(handle) + QPoint(1, 1);
    const QPoint centre(drawn.left + drawn.Width() * halves.x() / 2, drawn.top + drawn.Height() * halves.y() / 2);
    return {centre - QPoint(size, size) / 2, QSize(size, size)};
}

Handle HandleAt(const CDiagramEntity& entity, const PageRect& drawn, QPoint point)
{
    Handle found = None;
    for (const Handle handle : HandlesOf(entity))
        if (GetSelectionMarkerRect(handle, drawn).contains(point)) found = handle;
    return found;
}

Qt::CursorShape GetCursor(const CDiagramEntity& entity, Handle handle)
{
    const QPoint sides = SidesOf(handle);
    if (IsLine(entity) || sides.isNull()) return Qt::SizeAllCursor;
    if (sides.x() == 0) return Qt::SizeVerCursor;
    if (sides.y() == 0) return Qt::SizeHorCursor;
    return sides.x() == sides.y() ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

bool IsOnBody(const CDiagramEntity& entity, QPoint pagePoint, double zoom)
{
    const int reach = IsLine(entity) ? std::max(1, Rounded(2 / zoom)) : 0;
    const PageRect pixel{pagePoint.x(), pagePoint.y(), pagePoint.x() + 1, pagePoint.y() + 1};
    return entity.visible && entity.BodyInRect(pixel.Shrunk(-reach, -reach));
}
