#include "report/drawing/PainterCanvas.h"
#include "report/drawing/PictureFile.h"
#include "report/drawing/TextLayout.h"
#include "report/drawing/Typeface.h"
#include "report/entities/ReportEntityGrid.h"
#include <QPaintEngine>
#include <QPainter>
#include <QPainterPath>

// Such lines are sharper without antialiasing.
static bool IsSquare(const QPainterPath& path)
{
    for (int i = 1; i < path.elementCount(); ++i) {
        const auto from = path.elementAt(i - 1), to = path.elementAt(i);
        if (!to.isLineTo() || (from.x != to.x && from.y != to.y)) return false;
    }
    return true;
}

PainterCanvas::PainterCanvas(QPainter& painter) : painter(painter)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setRenderHints(QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
}

PainterCanvas::~PainterCanvas() { painter.restore(); }

void PainterCanvas::Fill(const PageRect& area, const Backdrop& ground)
{
    const QRectF rect = area.ToQRect();
    if (ground.mode == 'S') return painter.fillRect(rect, ToQColor(ground.color));
    QLinearGradient gradient(rect.topLeft(), ground.mode == 'R' ? rect.bottomLeft() : rect.topRight());
    gradient.setStops({{0, ToQColor(ground.gradientStart)}, {1, ToQColor(ground.gradientEnd)}});
    painter.fillRect(rect, gradient);
}

void PainterCanvas::Figure(const QPainterPath& path, const Stroke& stroke, const ShapeFill& fill)
{
    QPen pen(ToQColor(stroke.color), stroke.DrawnWidth(), Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
    pen.setDashPattern(DashPattern(stroke.style));
    painter.setRenderHint(QPainter::Antialiasing, !IsSquare(path));
    if (fill.on) painter.fillPath(path, ToQColor(fill.color));
    if (stroke.IsDrawn()) painter.strokePath(path, pen);
    painter.setRenderHint(QPainter::Antialiasing, false);
}

void PainterCanvas::Text(const PlacedText& text)
{
    if (const std::pair wanted(text.look.face, text.look.pixels); std::exchange(font, wanted) != wanted)
        painter.setFont(text.look.face->Sized(text.look.pixels));
    painter.setPen(ToQColor(text.look.color));
    if (!text.overflows && !text.rotation) return DrawLines(text);

    painter.save();
    painter.setClipRect(text.room.ToQRect(), Qt::IntersectClip);
    painter.setTransform(text.Turn(), true);
    DrawLines(text);
    painter.restore();
}

void PainterCanvas::DrawLines(const PlacedText& text)
{
    for (const PlacedText::Line& line : text.lines) painter.drawText(line.start, line.text);
    for (const QRectF& rule : text.Rules()) {
        painter.setRenderHint(QPainter::Antialiasing); // it may be thinner than a pixel
        painter.fillRect(rule, ToQColor(text.look.color));
        painter.setRenderHint(QPainter::Antialiasing, false);
    }
}

void PainterCanvas::Image(const PageRect& area, const PictureFile& picture)
{
    const QRectF rect = area.ToQRect();
    const bool isScreen = painter.paintEngine()->type() == QPaintEngine::Raster;
    const QSize shown = painter.deviceTransform().mapRect(rect).size().toSize();
    painter.drawImage(rect, isScreen ? picture.Reduced(shown) : picture.bitmap);
}

void PainterCanvas::Grid(const PageRect& area, const BoundGrid& grid)
{
    painter.save();
    grid.Print(painter, area.ToQRect());
    painter.restore();
}
