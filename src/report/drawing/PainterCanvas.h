#pragma once
#include "report/drawing/PageCanvas.h"

class Typeface;

/// Draws with a painter, which it leaves as it found it.
class PainterCanvas : public PageCanvas {
public:
    explicit PainterCanvas(QPainter& painter);
    ~PainterCanvas() override;

    void Fill(const PageRect& area, const Backdrop& ground) override;
    void Figure(const QPainterPath& path, const Stroke& stroke, const ShapeFill& fill) override;
    void Text(const PlacedText& text) override;
    void Image(const PageRect& area, const PictureFile& picture) override;
    void Grid(const PageRect& area, const BoundGrid& grid) override;

private:
    void DrawLines(const PlacedText& text);

    QPainter& painter;
    std::pair<const Typeface*, int> font{}; // that the painter has
};
