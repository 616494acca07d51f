#include "pagelib/devices/DalWin.h"
#include "metafile/Metafile.h"
#include "pagelib/devices/GlyphPainter.h"
#include "pagelib/devices/Gradient.h"
#include "pagelib/devices/pictures/Image.h"
#include <cmath>
#include <QPaintEngine>
#include <QPainter>
#include <QPainterPath>
#include <QtMath>

namespace tyx {

namespace {

/// Qt counts the edges between pixels. A line of an odd width is sharp when it runs through their centres.
QPointF OnGrid(Point point, const DalPen& pen)
{
    const double shift = pen.style != PenStyle::Null && std::max(pen.width, 1) % 2 ? 0.5 : 0;
    return {point.x + shift, point.y + shift};
}

QRectF Area(const Rect& rect)
{
    return QRectF(QPointF(rect.left, rect.top), QPointF(rect.right, rect.bottom)).normalized();
}

/// Where the outline of a rectangle runs: on its outermost pixels, those of the right and bottom edges left out.
QRectF Outline(const Rect& rect, const DalPen& pen)
{
    if (pen.style == PenStyle::Null) return Area(rect);
    const Rect inside = rect.Normalized().Adjusted(0, 0, -1, -1);
    return {OnGrid(inside.TopLeft(), pen), OnGrid(inside.BottomRight(), pen)};
}

QPainterPath RoundRectPath(const QRectF& rect, int cornerWidth, int cornerHeight)
{
    QPainterPath path;
    path.addRoundedRect(rect, cornerWidth / 2.0, cornerHeight / 2.0);
    return path;
}

QPainterPath EllipsePath(const QRectF& box)
{
    QPainterPath path;
    path.addEllipse(box);
    return path;
}

QPainterPath PathThrough(std::span<const Point> points, const DalPen& pen)
{
    QPainterPath path(OnGrid(points.front(), pen));
    for (const Point point : points.subspan(1)) path.lineTo(OnGrid(point, pen));
    return path;
}

/// Degrees, counter-clockwise from three o'clock, on the circle of which the ellipse is a stretched picture.
struct Sweep {
    double start, length;

    Sweep(const Rect& box, Point from, Point to) : start(AngleOf(box, from)), length(AngleOf(box, to) - start)
    {
        if (length <= 0) length += 360;
    }

    static double AngleOf(const Rect& box, Point point)
    {
        const QRectF area = Area(box);
        const QPointF ray = QPointF(point.x, point.y) - area.center();
        const double angle = qRadiansToDegrees(std::atan2(-ray.y() * area.width(), ray.x() * area.height()));
        return angle < 0 ? angle + 360 : angle;
    }
};

QPainterPath ArcPath(const QRectF& box, double start, double length)
{
    QPainterPath path;
    path.arcMoveTo(box, start);
    path.arcTo(box, start, length);
    return path;
}

/// In widths of the pen, without the round ends that each dash gets.
QList<qreal> DashesOf(PenStyle style)
{
    constexpr qreal dot = 0.01;
    switch (style) {
    case PenStyle::Dash: return {2, 2};
    case PenStyle::Dot: return {dot, 2};
    case PenStyle::DashDot: return {2, 2, dot, 2};
    case PenStyle::DashDotDot: return {2, 2, dot, 2, dot, 2};
    default: return {};
    }
}

QPen ToQPen(const DalPen& pen)
{
    const bool isThin = pen.width <= 1;
    QPen result(ToQColor(pen.color), std::max(pen.width, 1));
    result.setCapStyle(isThin ? Qt::FlatCap : Qt::RoundCap);
    result.setJoinStyle(isThin ? Qt::MiterJoin : Qt::RoundJoin);
    QList<qreal> dashes = DashesOf(pen.style);
    if (dashes.isEmpty()) return result;
    if (isThin) // its round ends would be too small to see
        for (int i = 0; i < dashes.size(); ++i) dashes[i] = std::round(dashes[i]) + (i % 2 ? -1 : 1);
    result.setDashPattern(dashes);
    return result;
}

/// Lines 1.92 mm apart, as in a PDF.
QBrush HatchOf(const DalBrush& brush, int dpi)
{
    const int size = std::clamp(MulDiv(dpi, 192, 2540), 4, 256);
    const bool isUpright = brush.hatch <= HatchStyle::Vertical || brush.hatch == HatchStyle::Cross;
    const int thickness = std::max(MulDiv(size, 1, isUpright ? 16 : 11), 1); // along a row of pixels
    const auto has = [&](HatchStyle single, HatchStyle cross) { return brush.hatch == single || brush.hatch == cross; };
    const auto isOnLine = [&](int place) { return (place + size) % size < thickness; };
    QImage tile(size, size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            using enum HatchStyle;
            const bool inked = (has(Horizontal, Cross) && isOnLine(y - size / 2)) ||
                               (has(Vertical, Cross) && isOnLine(x - size / 2)) ||
                               (has(ForwardDiagonal, DiagonalCross) && isOnLine(x - y)) ||
                               (has(BackwardDiagonal, DiagonalCross) && isOnLine(x + y));
            tile.setPixel(x, y, inked ? ToQColor(brush.color).rgb() : 0);
        }
    QBrush hatch(tile);
    hatch.setTransform(QTransform::fromTranslate(brush.origin.x % size, brush.origin.y % size));
    return hatch;
}

/// Qt may never finish painting a shape that is as large as the range of its rasteriser.
bool IsHuge(const QPainter& painter, const QPainterPath& path, double penWidth = 0)
{
    constexpr double range = 16000;
    const QRectF reach = path.controlPointRect().adjusted(-penWidth, -penWidth, penWidth, penWidth);
    const QRectF pixels = painter.worldTransform().mapRect(reach);
    return std::max(pixels.width(), pixels.height()) > range;
}

QPainterPath WithinReach(const QPainter& painter, const QPainterPath& shape)
{
    if (!IsHuge(painter, shape)) return shape;
    return shape & RoundRectPath(painter.worldTransform().inverted().mapRect(QRectF(painter.window())), 0, 0);
}

void ClipOut(QPainter& painter, const QPainterPath& hole, const QRectF& around)
{
    QPainterPath outside = hole;
    outside.addRect(around | hole.boundingRect());
    painter.setClipPath(WithinReach(painter, outside), Qt::IntersectClip);
}

}

DalWin::DalWin(QPainter& painter)
    : Dal(painter.device()->logicalDpiX(), painter.device()->logicalDpiY()), painter(painter)
{
    painter.save();
    painter.setBackgroundMode(Qt::TransparentMode);
    painter.setBrushOrigin(0, 0);
}

DalWin::~DalWin()
{
    DalWin::RestoreDC(0);
    painter.restore();
}

int DalWin::SaveDC()
{
    painter.save();
    ++savedLevels;
    return Dal::SaveDC();
}

bool DalWin::RestoreDC(int level)
{
    if (!Dal::RestoreDC(level)) return false;
    for (; savedLevels > level; --savedLevels) painter.restore();
    return true;
}

void DalWin::IntersectClipRect(const Rect& rect) { painter.setClipRect(Area(rect), Qt::IntersectClip); }

void DalWin::LineTo(Point point)
{
    Polyline(std::array{position, point});
    position = point;
}

void DalWin::Polyline(std::span<const Point> points)
{
    if (points.size() < 2) return;
    QPainterPath path = PathThrough(points, state.pen);
    if (state.pen.width <= 1 && path.elementCount() > 1) {
        // Both ends go back by half a pixel: the first pixel is covered whole, the last not at all.
        const auto halfStep = [&](int from) {
            const QPointF step = QPointF(path.elementAt(from + 1)) - QPointF(path.elementAt(from));
            return step / (2 * std::max(std::abs(step.x()), std::abs(step.y())));
        };
        const int last = path.elementCount() - 1;
        const QPointF first = QPointF(path.elementAt(0)) - halfStep(0);
        const QPointF end = QPointF(path.elementAt(last)) - halfStep(last - 1);
        path.setElementPositionAt(0, first.x(), first.y());
        path.setElementPositionAt(last, end.x(), end.y());
    }
    Stroke(path);
}

void DalWin::Arc(const Rect& box, Point start, Point end)
{
    const Sweep sweep(box, start, end);
    Stroke(ArcPath(Outline(box, state.pen), sweep.start, sweep.length));
}

void DalWin::SetPixel(Point point, Color color) { painter.fillRect(QRectF(point.x, point.y, 1, 1), ToQColor(color)); }

void DalWin::RoundRect(const Rect& rect, int cornerWidth, int cornerHeight)
{
    Paint(RoundRectPath(Outline(rect, state.pen), cornerWidth, cornerHeight));
}

void DalWin::Ellipse(const Rect& box) { Paint(EllipsePath(Outline(box, state.pen))); }

void DalWin::Polygon(std::span<const Point> points)
{
    if (points.size() < 2) return;
    QPainterPath shape = PathThrough(points, state.pen);
    shape.closeSubpath();
    shape.setFillRule(Qt::WindingFill);
    Paint(shape);
}

void DalWin::Pie(const Rect& box, Point start, Point end)
{
    const Sweep sweep(box, start, end);
    const QRectF outline = Outline(box, state.pen);
    QPainterPath shape = ArcPath(outline, sweep.start, sweep.length);
    if (sweep.length < 360) shape.lineTo(outline.center());
    shape.closeSubpath();
    Paint(shape);
}

void DalWin::PieEdge(const Rect& box, Point start, Point end, int depth)
{
    const Sweep sweep(box, start, end);
    const QRectF rim = Outline(box, state.pen);
    for (const double front : {180.0, 540.0}) { // a large slice may leave the front half and come back to it
        const double from = std::max(sweep.start, front), to = std::min(sweep.start + sweep.length, front + 180);
        if (from >= to) continue;
        QPainterPath shape = ArcPath(rim, from, to - from);
        shape.arcTo(rim.translated(0, -double(depth)), to, from - to);
        shape.closeSubpath();
        Paint(shape);
    }
}

void DalWin::DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight)
{
    painter.save();
    ClipOut(painter, RoundRectPath(Area(object), cornerWidth, cornerHeight), Area(shadow.Grown(state.pen.width)));
    RoundRect(shadow, cornerWidth, cornerHeight);
    painter.restore();
}

void DalWin::DrawEllipseShadow(const Rect& object, const Rect& shadow)
{
    painter.save();
    ClipOut(painter, EllipsePath(Area(object)), Area(shadow));
    Fill(EllipsePath(Area(shadow)), state.brush);
    painter.restore();
}

void DalWin::FillRect(const Rect& rect, const DalBrush& brush) { Fill(RoundRectPath(Area(rect), 0, 0), brush); }

void DalWin::FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient& gradient)
{
    FillWithGradient(RoundRectPath(Area(rect), cornerWidth, cornerHeight), rect, gradient);
}

void DalWin::FillEllipseGradient(const Rect& box, const DalGradient& gradient)
{
    FillWithGradient(EllipsePath(Area(box)), box, gradient);
}

void DalWin::DrawBitmap(const Rect& rect, const BitmapMaker& make)
{
    QImage image = make().ToImage();
    const QRectF area = Area(rect);
    if (image.isNull() || area.isEmpty()) return;
    if (painter.testRenderHint(QPainter::Antialiasing) && painter.paintEngine()->type() == QPaintEngine::Raster) {
        // A painter looks at four pixels only, however far it reduces.
        const QSizeF shown = painter.deviceTransform().mapRect(area).size();
        const QSize reduced = shown.boundedTo(image.size()).toSize().expandedTo({1, 1});
        image = image.scaled(reduced, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    painter.drawImage(area, image);
}

bool DalWin::DrawPicture(const Rect& rect, const DalPicture& picture)
{
    const Image& image = *picture.image;
    if (image.IsMetafile()) {
        const auto file = image.GetMetafile();
        if (file) PlayMetafile(*file, rect, image.request.rotation);
        return file != nullptr;
    }
    const Bitmap bitmap = image.GetDIB(picture.resolution);
    painter.save();
    if (picture.mask && painter.paintEngine()->hasFeature(QPaintEngine::RasterOpModes))
        painter.setCompositionMode(QPainter::RasterOp_SourceAndDestination);
    DrawBitmap(rect, [&] { return bitmap; });
    painter.restore();
    return bool(bitmap);
}

void DalWin::PlayMetafile(const CMetafile& file, const Rect& rect, int rotation)
{
    const QRectF area = Area(rect);
    const QSizeF size = IsSideways(rotation) ? area.size().transposed() : area.size();
    painter.save();
    painter.translate(area.center());
    painter.rotate(rotation / 10.0);
    painter.translate(-size.width() / 2, -size.height() / 2);
    file.Play(painter, QRectF(QPointF(), size));
    painter.restore();
}

void DalWin::ExtTextOut(Point point, std::string_view text, std::span<const int> advances)
{
    if (!state.font || text.empty()) return;
    if (!glyphs) glyphs = std::make_unique<GlyphPainter>(painter);
    glyphs->Draw(state, point, text, advances);
}

void DalWin::Paint(const QPainterPath& shape)
{
    Fill(shape, state.brush);
    Stroke(shape);
}

void DalWin::Fill(const QPainterPath& shape, const DalBrush& brush)
{
    if (brush.style == BrushStyle::Hollow) return;
    const QPainterPath part = WithinReach(painter, shape);
    if (brush.style == BrushStyle::Solid) return painter.fillPath(part, ToQColor(brush.color));
    if (state.bkMode == BkMode::Opaque) painter.fillPath(part, ToQColor(state.bkColor));
    painter.fillPath(part, HatchOf(brush, GetDpiX()));
}

void DalWin::Stroke(const QPainterPath& path)
{
    if (state.NoStroke()) return;
    QPen pen = ToQPen(state.pen);
    if (!IsHuge(painter, path, pen.widthF())) return painter.strokePath(path, pen);
    constexpr double mostDashes = 10000;
    const QRectF extent = path.controlPointRect();
    if (extent.width() + extent.height() > mostDashes * pen.widthF()) pen.setStyle(Qt::SolidLine);
    Fill(QPainterPathStroker(pen).createStroke(path), DalBrush::Solid(state.pen.color));
}

void DalWin::FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient)
{
    painter.save();
    painter.setClipPath(WithinReach(painter, shape), Qt::IntersectClip);
    painter.setRenderHint(QPainter::Antialiasing, false); // or a scaled painter shows the seams
    for (const auto& [band, color, isEllipse] : GradientBands(rect.Normalized(), gradient)) {
        if (isEllipse) Fill(EllipsePath(Area(band)), DalBrush::Solid(color));
        else painter.fillRect(Area(band), ToQColor(color));
    }
    painter.restore();
}

}
