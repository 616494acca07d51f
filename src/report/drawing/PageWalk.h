#pragma once
#include <optional>
#include <QColor>
#include <QRectF>

class CDiagramEntityContainer;
class PageCanvas;
class QPainter;

/// What the screen shows and paper does not.
struct ScreenView {
    struct Highlight {
        QColor ground, text;
    };
    QRectF area;                        // in pixels of the page: what lies elsewhere is skipped; null for all
    std::optional<Highlight> highlight; // of selected labels and pictures
};

/// Gives a canvas what is visible and printable on a page, from the lowest entity to the topmost. Screen, paper and
/// files all come from the same layout, in pixels of the page.
void WalkPage(const CDiagramEntityContainer& page, PageCanvas& canvas);

/// For the screen, with what is not printable too. The painter is scaled to the zoom; the paper itself is not painted.
void PaintPage(QPainter& painter, const CDiagramEntityContainer& page, const ScreenView& view = {});
