#pragma once
#include "pagelib/devices/Dal.h"

class QPainterPath;

namespace tyx {

/// The base of devices that take every line and shape as a path: they only stroke and fill.
class DalShapes : public Dal {
public:
    void MoveTo(Point point) override { position = point; }
    void LineTo(Point point) override;
    void Polyline(std::span<const Point> points) override;
    void Arc(const Rect& box, Point start, Point end) override;

    void Rectangle(const Rect& rect) override { RoundRect(rect, 0, 0); }
    void RoundRect(const Rect& rect, int cornerWidth, int cornerHeight) override;
    void Ellipse(const Rect& box) override;
    void Polygon(std::span<const Point> points) override;
    void Pie(const Rect& box, Point start, Point end) override;
    void PieEdge(const Rect& box, Point start, Point end, int depth) override;

    void FillRect(const Rect& rect, const DalBrush& brush) override;
    void FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient&) override;
    void FillEllipseGradient(const Rect& box, const DalGradient&) override;

protected:
    using Dal::Dal;

    virtual void Fill(const QPainterPath& shape, const DalBrush& brush) = 0;
    virtual void Stroke(const QPainterPath& path) = 0; // with the pen, if there is one
    virtual void FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient) = 0;

private:
    void Paint(const QPainterPath& shape);

    Point position;
};

}
