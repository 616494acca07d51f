#pragma once
#include "report/entities/DiagramEntity.h"
#include <span>

/// The markers by which a selected entity is resized: eight around a rectangle, one at each end of a line.
enum class Handle {
    None = 0,
    TopLeft = 2,
    TopMiddle,
    TopRight,
    BottomLeft,
    BottomMiddle,
    BottomRight,
    LeftMiddle,
    RightMiddle
};

bool IsLine(const CDiagramEntity& entity);
std::span<const Handle> HandlesOf(const CDiagramEntity& entity);
QPoint SidesOf(Handle handle); // which edges it drags: -1 the left or top one, 1 the other, 0 neither

// `drawn` is the entity's rectangle on the screen: markers have the same size at any zoom.
QRect GetSelectionMarkerRect(Handle handle, const PageRect& drawn);
Handle HandleAt(const CDiagramEntity& entity, const PageRect& drawn, QPoint point);
Qt::CursorShape GetCursor(const CDiagramEntity& entity, Handle handle);

bool IsOnBody(const CDiagramEntity& entity, QPoint pagePoint, double zoom); // never when it is invisible
