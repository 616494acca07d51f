#include "metafile/Surface.h"
#include <cmath>

namespace metafile {

static constexpr double longestSide = 4096;
static constexpr double farthest = 20000; // with the widest pen around it, still within the painter's 16 bits
static constexpr double mostDashes = 10000;
static constexpr int mostPoints = 500'000;

// Nanoseconds, as measured on the raster painter with antialiasing.
static constexpr double perShape = 3000, perPoint = 300, perStrokedPoint = 3000;
static constexpr double perPlainPixel = 0.5, perBlendedPixel = 12, perClippedRow = 30;

CSurface::CSurface(QPainter& painter, const QRectF& target) : painter(painter)
{
    const QTransform toDevice = painter.deviceTransform();
    const QSizeF pixels(std::max(1.0, target.width() * std::hypot(toDevice.m11(), toDevice.m12())),
        std::max(1.0, target.height() * std::hypot(toDevice.m21(), toDevice.m22())));
    pixel = std::min(1.0, longestSide / std::max(pixels.width(), pixels.height()));
    area = QRectF(QPointF(), pixels * pixel);

    painter.save();
    painter.setClipRect(target, painter.hasClipping() ? Qt::IntersectClip : Qt::ReplaceClip);
    painter.translate(target.topLeft());
    painter.scale(target.width() / area.width(), target.height() / area.height());
    painter.setBackgroundMode(Qt::TransparentMode);
    painter.save(); // to come back to when the clip changes
}

CSurface::~CSurface()
{
    painter.restore();
    painter.restore();
}

bool CSurface::Spend(double nanoseconds)
{
    allowance -= nanoseconds;
    return !HasGivenUp();
}

static double Within(double value, double lowest, double highest)
{
    return std::isnan(value) ? lowest : std::clamp(value, lowest, highest);
}

QPainterPath CSurface::Place(QPainterPath path, const QTransform& transform)
{
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPointF point = transform.map(QPointF(path.elementAt(i)));
        path.setElementPositionAt(i, Within(point.x(), -farthest, farthest), Within(point.y(), -farthest, farthest));
    }
    return path;
}

static double LengthOf(const QPainterPath& path) // no less than the true one
{
    double length = 0;
    for (int i = 1; i < path.elementCount(); ++i)
        if (!path.elementAt(i).isMoveTo())
            length += (QPointF(path.elementAt(i)) - path.elementAt(i - 1)).manhattanLength();
    return length;
}

// The painter works in bands of rows, the thinner the more edges cross a row, and walks the edges again for each band.
double CSurface::CostOfEdges(const QPainterPath& path) const
{
    const QRectF box = path.controlPointRect();
    const double top = Within(box.top(), 0, area.bottom()), bottom = Within(box.bottom(), 0, area.bottom());
    const auto rowOf = [&](int i) { return int(Within(path.elementAt(i).y, top, bottom) - top); };
    std::vector<int> changes(int(bottom - top) + 2);
    for (int i = 1; i < path.elementCount(); ++i) {
        const int from = rowOf(i - 1), to = rowOf(i);
        ++changes[std::min(from, to)];
        --changes[std::max(from, to)];
    }
    int crossing = 0, crowd = 2;
    for (int change : changes) crowd = std::max(crowd, crossing += change);
    const double bands = 1 + changes.size() * std::min(1.0, crowd / 100.0);
    return perShape + path.elementCount() * (perPoint + 10 * bands) + LengthOf(path) * (50 + crowd + bands);
}

double CSurface::CostOfPixels(const QRectF& box, double each) const
{
    const QRectF seen = box & clip.box.value_or(area) & area;
    return seen.width() * seen.height() * (clip.paths.isEmpty() ? each : each + 2);
}

void CSurface::SetClip(const Clip& newClip)
{
    clipChanged |= clip.box != newClip.box || !clip.paths.isSharedWith(newClip.paths);
    clip = newClip;
}

// Only when something is drawn: files set and restore their clip far more often than they use it.
bool CSurface::ApplyClip()
{
    if (!std::exchange(clipChanged, false)) return true;
    if (!Spend(perClippedRow * area.height() * (1 + clip.paths.size()))) return false;
    painter.restore();
    painter.save();
    constexpr double hair = 1 / 32.0; // never narrower than a shape that fills it, whose edges the painter rounds
    if (clip.box) painter.setClipRect((*clip.box & area).adjusted(-hair, -hair, hair, hair), Qt::IntersectClip);
    for (const QPainterPath& path : std::as_const(clip.paths)) {
        if (!Spend(CostOfEdges(path))) return false;
        painter.setClipPath(path, Qt::IntersectClip);
    }
    return true;
}

void CSurface::Fill(const QPainterPath& path, const QBrush& brush, Mix mix)
{
    const QRectF box = path.controlPointRect();
    if (brush.style() == Qt::NoBrush || !box.intersects(area)) return;
    if (path.elementCount() > mostPoints) return GiveUp();
    const double pixels = CostOfPixels(box, brush.style() == Qt::SolidPattern ? perPlainPixel : perBlendedPixel);
    if (!Spend(CostOfEdges(path) + pixels) || !ApplyClip()) return;

    const bool smooth = painter.testRenderHint(QPainter::Antialiasing);
    painter.setRenderHint(QPainter::Antialiasing, smooth && !mix.sharp);
    painter.setCompositionMode(mix.mode);
    painter.fillPath(path, brush);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setRenderHint(QPainter::Antialiasing, smooth);
}

void CSurface::Stroke(const QPainterPath& path, QPen pen, double width, const QList<double>& dashes, Mix mix)
{
    if (pen.style() == Qt::NoPen || !Spend(path.elementCount() * perStrokedPoint)) return;
    if (path.elementCount() > mostPoints / 5) return GiveUp();
    pen.setWidthF(Within(width, pixel, longestSide / 2));

    QList<double> pattern; // in widths of the pen
    for (double dash : dashes) pattern << Within(dash, pixel, farthest) / pen.widthF();
    if (pattern.size() % 2) pattern += QList(pattern);
    if (pattern.isEmpty()) pattern = pen.dashPattern();
    const double period = std::accumulate(pattern.begin(), pattern.end(), 0.0) * pen.widthF();
    const double dashCount = pattern.isEmpty() ? 0 : LengthOf(path) / period * pattern.size();

    QPainterPathStroker stroker(pen);
    stroker.setDashPattern(dashCount <= mostDashes ? pattern : QList<double>());
    if (!Spend(std::min(dashCount, mostDashes) * perStrokedPoint)) return;
    Fill(Place(stroker.createStroke(path), {}), pen.brush(), mix);
}

void CSurface::DrawImage(QImage image, const QTransform& transform, double opacity)
{
    const QRectF box = transform.mapRect(QRectF(image.rect()));
    const QRectF reach(-farthest, -farthest, 2 * farthest, 2 * farthest);
    if (!std::isnormal(transform.determinant()) || !reach.contains(box) || !box.intersects(area)) return;
    if (!Spend(perShape + CostOfPixels(box, perBlendedPixel)) || !ApplyClip()) return;

    // The painter blends only neighbours, which is not enough for a picture that shrinks much.
    const QSizeF full = image.size();
    const QSizeF shown(full.width() * std::hypot(transform.m11(), transform.m12()) / pixel,
        full.height() * std::hypot(transform.m21(), transform.m22()) / pixel);
    const QSize needed = shown.boundedTo(full).toSize().expandedTo({1, 1});
    if (needed != image.size()) image = image.scaled(needed, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);

    const QTransform before = painter.worldTransform();
    const double opacityBefore = painter.opacity();
    painter.setWorldTransform(transform, true);
    painter.setOpacity(opacityBefore * opacity);
    painter.drawImage(QRectF(QPointF(), full), image);
    painter.setOpacity(opacityBefore);
    painter.setWorldTransform(before);
}

}
