#include "pagelib/devices/DalMetafile.h"
#include "pagelib/devices/fonts/Charsets.h"
#include "pagelib/devices/GlyphPainter.h"
#include "pagelib/devices/Gradient.h"
#include "pagelib/devices/LineCutting.h"
#include "pagelib/devices/Outlines.h"
#include "pagelib/devices/pictures/Image.h"
#include <QImage>

namespace tyx {

namespace {

std::uint8_t CharsetOf(const DalFont& font)
{
    return font.GetCharset() == wingdingsCharset ? symbolCharset : font.GetCharset();
}

/// As it was asked for: whoever shows the file may have it, also where this machine has another in its place.
CMetafileWriter::Font FontOf(const DalFont& font)
{
    const LogFont& request = font.GetRequest();
    return {QByteArray::fromStdString(SystemFaceName(request.faceName)),
        font.GetEmHeight(),
        request.escapement,
        request.IsBold(),
        request.italic,
        request.underline,
        request.strikeOut,
        CharsetOf(font)};
}

}

// ---- Lines and shapes

void DalMetafile::SetPixel(Point point, Color color)
{
    FillRect({point.x, point.y, Plus(point.x, 1), Plus(point.y, 1)}, DalBrush::Solid(color));
}

void DalMetafile::Stroke(const QPainterPath& path)
{
    if (state.NoStroke()) return;
    const DalPen& pen = state.pen;
    const bool isThinnest = pen.width <= 1; // whose dashes are the player's to choose
    QList<qreal> pattern = DashesOf(isThinnest ? PenStyle::Solid : pen.style);
    for (qreal& length : pattern) length = std::max(length * pen.width, 1.5); // a dot must not be rounded to nothing
    const CMetafileWriter::Pen tool{ToQColor(pen.color), isThinnest ? 0 : pen.width, isThinnest ? int(pen.style) : 0};
    for (const QPolygonF& line : path.toSubpathPolygons())
        for (const QPolygonF& part : PartsWithin(line, reach))
            for (const QPolygonF& dash : Dashed(part, pattern)) writer.DrawLine(dash.toPolygon(), tool);
}

QPainterPath DalMetafile::WithinReach(const QPainterPath& shape) const
{
    return reach.contains(shape.controlPointRect()) ? shape : shape & RoundRectPath(reach, 0, 0);
}

void DalMetafile::FillPlain(const QPainterPath& shape, Color color)
{
    QList<QPolygon> outlines;
    for (const QPolygonF& outline : WithinReach(shape).toSubpathPolygons()) outlines << outline.toPolygon();
    writer.Fill(outlines, shape.fillRule(), ToQColor(color));
}

void DalMetafile::Fill(const QPainterPath& shape, const DalBrush& brush)
{
    if (brush.style == BrushStyle::Solid) FillPlain(shape, brush.color);
    if (brush.style != BrushStyle::Hatched) return;
    if (state.bkMode == BkMode::Opaque) FillPlain(shape, state.bkColor);
    Hatch(WithinReach(shape), brush);
}

void DalMetafile::Hatch(const QPainterPath& shape, const DalBrush& brush)
{
    using enum HatchStyle;
    static constexpr struct {
        HatchStyle single, cross;
        int angle;
    } directions[] = {{Horizontal, Cross, 0},
        {Vertical, Cross, 90},
        {ForwardDiagonal, DiagonalCross, 45},
        {BackwardDiagonal, DiagonalCross, -45}};
    const int spacing = std::max(HatchSpacing(GetDpiX()), 4);
    const QPointF origin(brush.origin.x % spacing + spacing / 2, brush.origin.y % spacing + spacing / 2);
    for (const auto& [single, cross, angle] : directions)
        if (brush.hatch == single || brush.hatch == cross)
            for (const QPolygonF& line : HatchLines(shape, angle, angle % 90 ? spacing * M_SQRT1_2 : spacing, origin))
                writer.DrawLine(line.toPolygon(), {ToQColor(brush.color), spacing / 16});
}

void DalMetafile::FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient)
{
    // A band reaches under the next ones, or a player that smooths edges shows the seams.
    const int overlap = gradient.mode == GradientMode::Linear ? GetDpiX() / 25 : 0;
    const QPainterPath visible = WithinReach(shape);
    for (const auto& [band, color, isEllipse] : GradientBands(rect.Normalized(), gradient)) {
        const QRectF area = Area(band.Adjusted(0, 0, overlap, overlap));
        FillPlain((isEllipse ? EllipsePath(area) : RoundRectPath(area, 0, 0)) & visible, color);
    }
}

void DalMetafile::DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight)
{
    const int pen = state.NoStroke() ? 0 : state.pen.width; // of the shadow's own colour
    const QPainterPath whole =
        RoundRectPath(Area(shadow.Normalized().Grown(pen / 2)), Plus(cornerWidth, pen), Plus(cornerHeight, pen));
    Fill(WithinReach(whole) - WithinReach(RoundRectPath(Area(object), cornerWidth, cornerHeight)), state.brush);
}

void DalMetafile::DrawEllipseShadow(const Rect& object, const Rect& shadow)
{
    Fill(WithinReach(EllipsePath(Area(shadow))) - WithinReach(EllipsePath(Area(object))), state.brush);
}

// ---- Pictures

void DalMetafile::DrawBitmap(const Rect& rect, const BitmapMaker& make) { PlaceBitmap(rect, make(), false); }

bool DalMetafile::DrawPicture(const Rect& rect, const DalPicture& picture)
{
    const Bitmap bitmap = picture.image->GetDownsampledDIB(picture.detail, picture.smooth);
    PlaceBitmap(rect, bitmap, picture.mask);
    return bool(bitmap);
}

void DalMetafile::PlaceBitmap(const Rect& rect, const Bitmap& bitmap, bool isMask)
{
    const QRectF whole = Area(rect);
    if (!bitmap || !whole.intersects(reach)) return;
    const QImage image = bitmap.ToImage();
    const QTransform toPixels = QTransform::fromScale(image.width() / whole.width(), image.height() / whole.height())
                                    .translate(-whole.x(), -whole.y());
    const QRect part = toPixels.mapRect(whole & reach).toAlignedRect() & image.rect();
    writer.DrawImage((toPixels.inverted().mapRect(QRectF(part)) & reach).toRect(), image.copy(part), isMask);
}

// ---- Text

void DalMetafile::ExtTextOut(Point point, std::string_view text, std::span<const int> advances)
{
    if (!state.font || text.empty() || state.font->GetEmHeight() <= 0) return;
    const DalFont& font = *state.font;
    const QList<QPointF> positions = GlyphPositions(font, text, advances);
    const double width = positions.last().x();
    const QPointF shift = AlignmentShift(state.textAlign, font, width);
    const QTransform line = QTransform::fromTranslate(point.x, point.y)
                                .rotate(-font.GetRequest().escapement / 10.0)
                                .translate(shift.x(), shift.y());
    if (state.bkMode == BkMode::Opaque) {
        const TextMetrics& metrics = font.GetTextMetrics();
        FillPlain(
            line.map(RoundRectPath(QRectF(0, -double(metrics.ascent), width, metrics.height), 0, 0)), state.bkColor);
    }

    const bool areBytes = writer.IsWmf() || CharsetOf(font) == symbolCharset; // a symbol has no other number
    QString shown;
    for (const char code : text) {
        const std::uint8_t visible = BlankIfControl(code);
        shown += QChar(areBytes ? visible : std::max(GlyphCharacter(visible, font.GetCharset()), u' '));
    }
    constexpr qsizetype longestRun = 4096;
    const auto isInReach = [&](qsizetype k) { return k < std::ssize(text) && reach.contains(line.map(positions[k])); };
    const auto place = [&](qsizetype k) { return Truncated(std::round(positions[k].x())); };
    for (qsizetype first = 0; first < std::ssize(text);) {
        QList<int> run;
        for (qsizetype k = first; isInReach(k) && run.size() < longestRun; ++k) run << Minus(place(k + 1), place(k));
        if (!run.isEmpty())
            writer.DrawText(line.map(positions[first]).toPoint(),
                QStringView(shown).mid(first, run.size()),
                run,
                FontOf(font),
                ToQColor(state.textColor));
        first += std::max<qsizetype>(run.size(), 1);
    }
}

}
