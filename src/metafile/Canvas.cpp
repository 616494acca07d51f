#include "metafile/Canvas.h"
#include <cmath>

namespace metafile {

static constexpr size_t mostSavedStates = 4096;
static constexpr int mostClipPaths = 256, mostCharacters = 4096;

// Nanoseconds, for the surface's allowance. What stays in memory costs more than its time, which bounds that too.
static constexpr double perFont = 10e6, perCharacter = 40e3, perDecodedPixel = 30, perKeptPixel = 200;
static constexpr double perKeptPoint = 1000;

static constexpr Mix xorBelow{QPainter::RasterOp_SourceXorDestination, true};
static constexpr Mix invertBelow{QPainter::RasterOp_NotDestination, true};
static constexpr int opaqueBackground = 2, windingFill = 2, clockwiseArcs = 2;

CCanvas::CCanvas(CSurface& surface, const QRectF& frame, QSizeF perMillimetre)
    : state{CMapping(perMillimetre)}, surface(surface)
{
    deviceToSurface.scale(surface.GetArea().width() / frame.width(), surface.GetArea().height() / frame.height());
    deviceToSurface.translate(-frame.x(), -frame.y());
}

void CCanvas::Save()
{
    if (saved.size() == mostSavedStates) return surface.GiveUp();
    saved.push_back(state);
}

void CCanvas::Restore(int level)
{
    const qint64 index = level < 0 ? std::ssize(saved) + level : level - 1;
    if (index < 0 || index >= std::ssize(saved)) return;
    state = saved[index];
    saved.erase(saved.begin() + index, saved.end());
    surface.SetClip(state.clip);
}

void CCanvas::Select(const Object& object)
{
    if (const auto* pen = std::get_if<Pen>(&object)) state.pen = *pen;
    if (const auto* brush = std::get_if<QBrush>(&object)) state.brush = *brush;
    if (const auto* font = std::get_if<Font>(&object)) state.font = *font;
}

// A gradient in a shape is drawn twice with XOR, and in between the shape in black. So that must be as sharp.
void CCanvas::SetMix(int code)
{
    using enum QPainter::CompositionMode;
    static constexpr QPainter::CompositionMode modes[] = {RasterOp_ClearDestination,
        RasterOp_NotSourceAndNotDestination,
        RasterOp_NotSourceAndDestination,
        RasterOp_NotSource,
        RasterOp_SourceAndNotDestination,
        RasterOp_NotDestination,
        RasterOp_SourceXorDestination,
        RasterOp_NotSourceOrNotDestination,
        RasterOp_SourceAndDestination,
        RasterOp_NotSourceXorDestination,
        CompositionMode_Destination,
        RasterOp_NotSourceOrDestination,
        CompositionMode_SourceOver,
        RasterOp_SourceOrNotDestination,
        RasterOp_SourceOrDestination,
        RasterOp_SetDestination};
    state.mix.mode = code > 0 && code <= std::ssize(modes) ? modes[code - 1] : CompositionMode_SourceOver;
    state.mix.sharp |= state.mix.mode != CompositionMode_SourceOver;
}

Region CCanvas::MakeRegion(const QList<QRectF>& boxes)
{
    Region region;
    if (!surface.Spend(boxes.size() * 5 * perKeptPoint)) return region;
    for (const QRectF& box : boxes) region.addRect(box);
    return region;
}

// ---- Lines and shapes

void CCanvas::Draw(QPainterPath placed, int paint, bool continued)
{
    if (collecting) {
        if (!surface.Spend(placed.elementCount() * perKeptPoint)) return;
        if (continued && figureOpen) path.connectPath(placed);
        else path.addPath(placed);
        figureOpen = continued;
        return;
    }
    // An outline, whose colour may be that of an earlier line, would stay around the gradient that is to fill a shape.
    if (state.mix.sharp && state.pen.width == 0 && state.brush == QBrush(Qt::black) && paint & Filled) paint = Filled;
    if (paint & Filled) {
        placed.setFillRule(state.fillMode == windingFill ? Qt::WindingFill : Qt::OddEvenFill);
        const bool hatched = state.brush.style() >= Qt::HorPattern && state.brush.style() <= Qt::DiagCrossPattern;
        if (hatched && state.backMode == opaqueBackground) surface.Fill(placed, state.backColor, state.mix);
        surface.Fill(placed, state.brush, state.mix);
    }
    if (paint & Stroked) {
        const double scale = std::sqrt(std::abs(GetTransform().determinant()));
        Pen pen = state.pen;
        pen.look.setMiterLimit(state.miterLimit);
        for (double& dash : pen.dashes) dash *= scale;
        surface.Stroke(placed, pen.look, pen.width * scale, pen.dashes, state.mix);
    }
}

void CCanvas::DrawLine(const QPainterPath& line) { Draw(Place(line), Stroked); }

void CCanvas::DrawShape(const QPainterPath& shape) { Draw(Place(shape), Filled | Stroked); }

// The direction is the one seen on the device, even when the window is upside down.
bool CCanvas::IsClockwise() const
{
    return (state.arcDirection == clockwiseArcs) != (state.mapping.GetPageTransform().determinant() < 0);
}

void CCanvas::DrawArc(const Arc& arc, Arc::Kind kind)
{
    Draw(Place(Outline(arc, kind, IsClockwise())), kind == Arc::Open ? Stroked : Filled | Stroked);
}

void CCanvas::MoveTo(QPointF point)
{
    state.position = point;
    figureOpen = false;
}

void CCanvas::Continue(const QPainterPath& line)
{
    if (line.isEmpty()) return;
    Draw(Place(line), Stroked, true);
    state.position = line.currentPosition();
}

void CCanvas::LinesTo(const QPolygonF& points) { Continue(Lines(QList{state.position} + points)); }

void CCanvas::CurvesTo(const QPolygonF& points) { Continue(Curves(QList{state.position} + points)); }

void CCanvas::ArcTo(const Arc& arc)
{
    const QPainterPath outline = Outline(arc, Arc::Open, IsClockwise());
    if (outline.isEmpty()) return;
    LinesTo(QList{QPointF(outline.elementAt(0))});
    Continue(outline);
}

void CCanvas::SetPixel(QPointF point, const QColor& color)
{
    const QRectF box = Place(Rectangle({point, QSizeF(1, 1)})).controlPointRect();
    surface.Fill(Rectangle({box.topLeft(), box.size().expandedTo({1, 1})}), color);
}

// From a small picture with a margin, three corners of which are laid upon the points.
void CCanvas::DrawGradient(const QPainterPath& shape, const std::array<ColoredPoint, 3>& points)
{
    constexpr int side = 64, margin = 1, width = side - 2 * margin;
    if (!surface.Spend(side * side * perDecodedPixel)) return;
    const auto& [first, right, down] = points;
    QImage colors(side, side, QImage::Format_RGB32);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const double toRight = (x + 0.5 - margin) / width, toDown = (y + 0.5 - margin) / width;
            const auto part = [&](int (QColor::*get)() const) {
                const int start = (first.color.*get)();
                const double value =
                    start + toRight * ((right.color.*get)() - start) + toDown * ((down.color.*get)() - start);
                return std::clamp(qRound(value), 0, 255);
            };
            colors.setPixel(x, y, qRgb(part(&QColor::red), part(&QColor::green), part(&QColor::blue)));
        }

    const QPointF x = (right.at - first.at) / width, y = (down.at - first.at) / width;
    QTransform place(x.x(), x.y(), y.x(), y.y(), first.at.x(), first.at.y());
    QBrush brush(colors);
    brush.setTransform(place.translate(-margin, -margin) * GetTransform());
    surface.Fill(Place(shape), brush, {.sharp = true});
}

// ---- Regions

void CCanvas::FillRegion(const Region& region, const QBrush& brush)
{
    surface.Fill(Place(region), brush, {.sharp = true});
}

void CCanvas::InvertRegion(const Region& region) { surface.Fill(Place(region), Qt::black, invertBelow); }

// What the same region leaves uncovered when it is moved by the width of the frame, to each side in turn.
void CCanvas::FrameRegion(const Region& region, const QBrush& brush, QSizeF width)
{
    const Clip before = state.clip;
    const QPointF right(width.width(), 0), down(0, width.height());
    for (const QPointF move : {right, -right, down, -down}) {
        AddClip(Place(region.translated(move)), Subtract);
        FillRegion(region, brush);
        surface.SetClip(state.clip = before);
    }
}

// ---- Paths

void CCanvas::BeginPath()
{
    AbortPath();
    collecting = true;
}

void CCanvas::CloseFigure()
{
    if (collecting) path.closeSubpath();
    figureOpen = false;
}

void CCanvas::AbortPath()
{
    path = {};
    collecting = figureOpen = false;
}

void CCanvas::DrawPath(int paint)
{
    if (collecting) return;
    if (paint & Filled) path.closeSubpath();
    Draw(std::exchange(path, {}), paint);
}

// ---- Clipping

void CCanvas::AddClip(const QPainterPath& placed, int mode)
{
    if (mode != Intersect && mode != Subtract && mode != Replace) return;
    if (mode == Replace) state.clip = {};
    if (state.clip.paths.size() == mostClipPaths) return surface.GiveUp();
    if (!surface.Spend(placed.elementCount() * perKeptPoint)) return;

    QPainterPath inside = placed;
    if (mode == Subtract) {
        inside.addRect(surface.GetArea());
        inside.setFillRule(Qt::OddEvenFill);
    }
    state.clip.paths << inside;
    surface.SetClip(state.clip);
}

void CCanvas::ClipToBox(const QRectF& box, ClipMode mode)
{
    const QPainterPath placed = Place(Rectangle(box));
    if (mode != Intersect || GetTransform().isRotating()) return AddClip(placed, mode);
    state.clip.box = state.clip.box.value_or(surface.GetArea()) & placed.controlPointRect();
    surface.SetClip(state.clip);
}

void CCanvas::ClipToPath(int mode)
{
    if (collecting || path.isEmpty()) return;
    path.setFillRule(state.fillMode == windingFill ? Qt::WindingFill : Qt::OddEvenFill);
    AddClip(std::exchange(path, {}), mode);
}

void CCanvas::ClipToRegion(const Region& region, int mode) { AddClip(Place(region), mode); }

void CCanvas::ClipToDeviceRegion(const Region& region, int mode)
{
    AddClip(CSurface::Place(region, deviceToSurface), mode);
}

void CCanvas::MoveClip(QPointF distance)
{
    const QPointF moved = GetTransform().map(distance) - GetTransform().map(QPointF());
    const auto move = QTransform::fromTranslate(moved.x(), moved.y());
    const Clip before = std::exchange(state.clip, {});
    if (before.box) state.clip.box = move.mapRect(*before.box);
    for (const QPainterPath& path : before.paths) AddClip(CSurface::Place(path, move), Intersect);
    surface.SetClip(state.clip);
}

void CCanvas::ResetClip()
{
    state.clip = {};
    surface.SetClip(state.clip);
}

// ---- Text

void CCanvas::DrawText(const Text& text)
{
    if (text.options & Text::Opaque && !collecting) surface.Fill(Place(Rectangle(text.box)), state.backColor);
    if (text.characters.isEmpty() || text.options & Text::GlyphNumbers) return; // those of a font that is not here
    if (text.characters.size() > mostCharacters) return surface.GiveUp();

    const qsizetype known = fontsUsed.size();
    const QString font = state.font.face.key();
    for (const char32_t character : text.characters.toUcs4()) fontsUsed.insert({font, QChar::script(character)});
    if (!surface.Spend((fontsUsed.size() - known) * perFont + (text.characters.size() + 1) * perCharacter)) return;

    const Clip before = state.clip;
    if (text.options & Text::Clipped) ClipToBox(text.box, Intersect);
    DrawLetters(text);
    surface.SetClip(state.clip = before);
}

void CCanvas::DrawLetters(const Text& text)
{
    enum { FromPosition = 1, Right = 2, Centre = 6, Bottom = 8, BaseLine = 24 };
    // Window and viewport neither distort letters nor mirror them, but the line turns the other way in a mirrored one.
    const QTransform page = state.mapping.GetPageTransform();
    const double stretch = std::abs(page.m22() / page.m11());
    if (!(stretch > 1e-6 && stretch < 1e6)) return;
    const double xSign = page.m11() < 0 ? -1 : 1, ySign = GetTransform().determinant() < 0 ? -xSign : xSign;
    const auto [letters, cell] = LetteringOf(text.characters, text.advances, state.font, state.spacing, stretch);

    const int across = state.textAlign & Centre, down = state.textAlign & BaseLine;
    const QPointF anchor(across == Centre  ? cell.width() / 2
                         : across == Right ? cell.width()
                                           : 0,
        down == BaseLine ? 0
        : down == Bottom ? cell.bottom()
                         : cell.top());
    const QPointF origin = state.textAlign & FromPosition ? state.position : text.position;
    QTransform line;
    line.translate(origin.x(), origin.y()).rotate(-state.font.angle).scale(xSign, ySign);
    if (state.textAlign & FromPosition) state.position = line.map(QPointF(cell.width() - 2 * anchor.x(), 0));
    const QTransform toSurface = line.translate(-anchor.x(), -anchor.y()) * GetTransform();

    if (collecting) return Draw(CSurface::Place(letters, toSurface), Filled);
    if (state.backMode == opaqueBackground) surface.Fill(CSurface::Place(Rectangle(cell), toSurface), state.backColor);
    surface.Fill(CSurface::Place(letters, toSurface), state.textColor);
}

// ---- Bitmaps

QImage CCanvas::Decode(const CDib& bitmap, bool withAlpha)
{
    return surface.Spend(bitmap.GetPixelCount() * perDecodedPixel) ? bitmap.Decode(withAlpha) : QImage();
}

QBrush CCanvas::MakePatternBrush(const CDib& bitmap)
{
    const QImage pattern = surface.Spend(bitmap.GetPixelCount() * perKeptPixel) ? Decode(bitmap, false) : QImage();
    return pattern.isNull() ? QBrush(Qt::gray) : QBrush(pattern);
}

// The bits of a smoothly scaled picture cannot combine with those already there. But white changes nothing under AND,
// nor black under OR and XOR, and the other colours of a mask and its picture are meant to end up as they are.
static std::optional<QRgb> TransparentColor(const Blit& blit)
{
    if (blit.operation == Blit::And) return qRgb(255, 255, 255);
    if (blit.operation == Blit::Or || blit.operation == Blit::Xor) return qRgb(0, 0, 0);
    return blit.transparent;
}

void CCanvas::DrawBitmap(const Blit& blit, const CDib& bitmap)
{
    const QPainterPath target = Place(Rectangle(blit.target));
    if (blit.operation == Blit::Brush) return surface.Fill(target, state.brush);
    if (blit.operation == Blit::XorBrush) return surface.Fill(target, state.brush, xorBelow);
    if (blit.operation == Blit::Invert) return surface.Fill(target, Qt::black, invertBelow);
    if (blit.operation == Blit::Black) return surface.Fill(target, Qt::black);
    if (blit.operation == Blit::White) return surface.Fill(target, Qt::white);

    QImage image = Decode(bitmap, blit.withAlpha);
    QRectF source = blit.source;
    if (blit.sourceFromBottom && !bitmap.IsTopDown()) source.moveTop(image.height() - source.bottom());
    const QRect part = (source & QRectF(image.rect())).toRect();
    if (part.isEmpty()) return;
    if (part != image.rect()) image = image.copy(part);
    if (const auto transparent = TransparentColor(blit)) {
        auto* pixels = reinterpret_cast<QRgb*>(image.bits());
        std::replace(pixels, pixels + qint64(image.width()) * image.height(), *transparent, QRgb(0));
    }

    QTransform stretch;
    stretch.translate(blit.target.x(), blit.target.y());
    stretch.scale(blit.target.width() / source.width(), blit.target.height() / source.height());
    stretch.translate(part.x() - source.x(), part.y() - source.y());
    surface.DrawImage(std::move(image), stretch * GetTransform(), blit.opacity);
}

QSizeF CCanvas::SizeOfPixels(QSizeF count) const
{
    const QTransform page = state.mapping.GetPageTransform();
    return {count.width() / page.m11(), count.height() / page.m22()};
}

}
