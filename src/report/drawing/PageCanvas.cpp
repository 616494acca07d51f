#include "report/drawing/PageCanvas.h"
#include "report/drawing/TextLayout.h"
#include <QPainterPath>

void PageCanvas::Write(const PlacedText& text)
{
    if (!text.lines.isEmpty() && text.room.Width() > 0 && text.room.Height() > 0) Text(text);
}

void PageCanvas::Line(const PageRect& ends, const Stroke& stroke)
{
    if (!stroke.IsDrawn()) return;
    QPainterPath path(QPointF(ends.left, ends.top));
    path.lineTo(ends.right, ends.bottom);
    Figure(path, stroke, {});
}

void PageCanvas::Box(const PageRect& area, const Stroke& stroke, const ShapeFill& fill)
{
    if (fill.on) Fill(area, {'S', fill.color});
    if (!stroke.IsDrawn()) return;
    QPainterPath path;
    const double inset = stroke.style == Stroke::InsideFrame ? stroke.DrawnWidth() / 2.0 : 0;
    path.addRect(QRectF(area.ToQRect()).adjusted(inset, inset, -inset, -inset));
    Figure(path, stroke, {});
}

void PageCanvas::Ellipse(const PageRect& area, const Stroke& stroke, const ShapeFill& fill)
{
    QPainterPath path;
    path.addEllipse(area.ToQRect());
    Figure(path, stroke, fill);
}

bool PageCanvas::Shows(const PageRect& area) const
{
    constexpr int overhang = 8; // of slanted letters
    return view.area.isNull() || view.area.intersects(area.Shrunk(-overhang, -overhang).ToQRect());
}

QList<qreal> DashPattern(int style)
{
    switch (style) {
    case Stroke::Dash: return {6, 3};
    case Stroke::Dot: return {1, 2};
    case Stroke::DashDot: return {6, 3, 1, 3};
    case Stroke::DashDotDot: return {6, 3, 1, 3, 1, 3};
    default: return {};
    }
}
