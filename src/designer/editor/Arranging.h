#pragma once
#include "designer/editor/Handles.h"
#include <optional>

/// Where entities go when the user moves, resizes and aligns them. All is in pixels of the page.

/// What holds an entity in place.
struct Guides {
    std::optional<QSize> grid;      // to snap to
    std::optional<PageRect> bounds; // to stay within

    QPoint Snap(QPoint point) const;
    QPoint RestrainPoint(QPoint point) const;
    bool IsOutsideRestraint(QPoint point) const { return RestrainPoint(point) != point; }
    QPoint RestrainMove(const PageRect& extent, QPoint offset) const; // as much of the offset as keeps it within
    PageRect Placed(const PageRect& rect, QPoint offset) const;       // moved, snapped and restrained, at its size
    QPoint KeyStep(double zoom) const;                                // how far an arrow key moves
};

inline QPoint TopLeftOf(const PageRect& rect) { return {rect.left, rect.top}; }
PageRect ExtentOf(std::span<CDiagramEntity* const> entities); // of one at least

/// With the edges of that handle at the point, as far as the limits of size allow; -1 is no limit.
PageRect Resized(const PageRect& rect, Handle handle, QPoint to, QSize minimum, QSize maximum);
/// In proportion to another that was resized, at the same edges.
PageRect ResizedAlike(const PageRect& rect, const PageRect& before, const PageRect& after);

enum class Alignment { Left, Right, Top, Bottom, SameSize };
PageRect Aligned(const PageRect& rect, const PageRect& reference, Alignment how);
