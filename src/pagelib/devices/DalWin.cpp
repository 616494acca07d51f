#include "pagelib/devices/DalWin.h"
#include "metafile/Metafile.h"
#include "pagelib/devices/GlyphPainter.h"
#include "pagelib/devices/Gradient.h"
#include "pagelib/devices/Outlines.h"
#include "pagelib/devices/pictures/Image.h"
#include <cmath>
#include <QPaintEngine>
#include <QPainter>

namespace tyx {

namespace {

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

QBrush HatchOf(const DalBrush& brush, int dpi)
{
    const int size = std::clamp(HatchSpacing(dpi), 4, 256);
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
    : DalShapes(painter.device()->logicalDpiX(), painter.device()->logicalDpiY()), painter(painter)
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

void DalWin::SetPixel(Point point, Color color) { painter.fillRect(QRectF(point.x, point.y, 1, 1), ToQColor(color)); }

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
    const Bitmap bitmap = image.GetDIB(picture.detail);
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
