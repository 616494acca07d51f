#include "metafile/Records.h"
#include <map>

namespace metafile {
namespace {

enum Record {
    PolyBezier = 2,
    DrawPolygon,
    Polyline,
    PolyBezierTo,
    PolylineTo,
    PolyPolyline,
    PolyPolygon,
    SetWindowExt,
    SetWindowOrg,
    SetViewportExt,
    SetViewportOrg,
    End = 14,
    SetPixel,
    SetMapMode = 17,
    SetBkMode,
    SetPolyFillMode,
    SetRop2,
    SetTextAlign = 22,
    SetTextColor = 24,
    SetBkColor,
    OffsetClipRgn,
    MoveTo,
    ExcludeClipRect = 29,
    IntersectClipRect,
    ScaleViewportExt,
    ScaleWindowExt,
    SaveDC,
    RestoreDC,
    SetWorldTransform,
    ModifyWorldTransform,
    SelectObject,
    CreatePen,
    CreateBrush,
    DeleteObject,
    AngleArc,
    DrawEllipse,
    DrawRectangle,
    RoundRect,
    DrawArc,
    Chord,
    Pie,
    LineTo = 54,
    ArcTo,
    PolyDraw,
    SetArcDirection,
    SetMiterLimit,
    BeginPath,
    EndPath,
    CloseFigure,
    FillPath,
    StrokeAndFillPath,
    StrokePath,
    SelectClipPath = 67,
    AbortPath,
    FillRgn = 71,
    FrameRgn,
    InvertRgn,
    PaintRgn,
    ExtSelectClipRgn,
    BitBlt,
    StretchBlt,
    SetDiBitsToDevice = 80,
    StretchDiBits,
    CreateFont,
    ExtTextOutA,
    ExtTextOutW,
    PolyBezier16,
    PolyPolygon16 = 91,
    PolyDraw16,
    CreateMonoBrush,
    CreatePatternBrush,
    ExtCreatePen,
    SmallTextOut = 108,
    AlphaBlend = 114,
    TransparentBlt = 116,
    GradientFill = 118,
    SetTextJustification = 120,
};

constexpr int recordHeaderSize = 8, boundsSize = 16;

class CEmfPlayer {
public:
    explicit CEmfPlayer(CCanvas& canvas) : canvas(canvas), state(canvas.state), mapping(state.mapping) {}

    void Play(quint32 type, CFields record)
    {
        fields = record;
        PlayState(type);
        PlayMapping(type);
        PlayObject(type);
        PlayPath(type);
        PlayDrawing(type);
    }

private:
    void PlayState(quint32 type);
    void PlayMapping(quint32 type);
    void PlayObject(quint32 type);
    void PlayPath(quint32 type);
    void PlayDrawing(quint32 type);

    CFields Elsewhere() { return fields.From(qint64(fields.UInt32()) - recordHeaderSize); } // the field is an offset
    QTransform ReadTransform();
    Arc ReadArc() { return {fields.Rect32(), fields.Point32(), fields.Point32()}; }
    CDib ReadBitmap();
    Pen ReadExtendedPen();
    Object ReadObject(quint32 type);
    Object FindObject(quint32 number) const;
    void ScaleExtent(QRectF& area);
    void ModifyWorld();
    Region ReadRegion();
    void ClipToRegion();
    void DrawPoints(quint32 type, CFields::PointSize size);
    void DrawFigures(bool closed, CFields::PointSize size);
    void DrawMixedLine(CFields::PointSize size);
    void DrawAngleArc();
    void DrawRegion(quint32 type);
    void DrawGradients();
    void DrawText(bool wide);
    void DrawSmallText();
    void DrawBlit(quint32 type);
    void DrawDib(bool stretched);

    CCanvas& canvas;
    DrawingState& state;
    CMapping& mapping;
    CFields fields;
    std::map<quint32, Object> objects;
};

// ---- State

Region CEmfPlayer::ReadRegion()
{
    fields.Skip(8);
    const qint64 count = fields.UInt32();
    fields.Skip(4 + boundsSize);
    QList<QRectF> boxes;
    for (CFields list(fields.Bytes(count * boundsSize)); list.GetLeft();) boxes << list.Rect32();
    return canvas.MakeRegion(boxes);
}

void CEmfPlayer::ClipToRegion()
{
    const bool hasRegion = fields.UInt32();
    const int mode = fields.Int32();
    if (!hasRegion) return canvas.ResetClip();
    const Region region = ReadRegion();
    if (fields.IsWhole()) canvas.ClipToDeviceRegion(region, mode);
}

void CEmfPlayer::PlayState(quint32 type)
{
    switch (type) {
    case SaveDC: return canvas.Save();
    case RestoreDC: return canvas.Restore(fields.Int32());
    case SetBkMode: state.backMode = fields.Int32(); return;
    case SetRop2: return canvas.SetMix(fields.Int32());
    case SetPolyFillMode: state.fillMode = fields.Int32(); return;
    case SetTextAlign: state.textAlign = fields.Int32(); return;
    case SetArcDirection: state.arcDirection = fields.Int32(); return;
    case SetMiterLimit: state.miterLimit = std::clamp(fields.Int32(), 1, 10); return;
    case SetBkColor: state.backColor = fields.Color(); return;
    case SetTextColor: state.textColor = fields.Color(); return;
    case IntersectClipRect: return canvas.ClipToBox(fields.Rect32(), CCanvas::Intersect);
    case ExcludeClipRect: return canvas.ClipToBox(fields.Rect32(), CCanvas::Subtract);
    case ExtSelectClipRgn: return ClipToRegion();
    case OffsetClipRgn: return canvas.MoveClip(fields.Point32());
    case SetTextJustification: {
        const double extra = fields.Int32();
        state.spacing.words = extra / std::max(fields.Int32(), 1);
        return;
    }
    }
}

void CEmfPlayer::ScaleExtent(QRectF& area)
{
    const QPointF x = fields.Point32(), y = fields.Point32(); // each a factor and a divisor
    mapping.ScaleExtent(area, {x.x(), y.x()}, {x.y(), y.y()});
}

QTransform CEmfPlayer::ReadTransform()
{
    return {fields.Float(), fields.Float(), fields.Float(), fields.Float(), fields.Float(), fields.Float()};
}

void CEmfPlayer::ModifyWorld()
{
    enum { Reset = 1, Before, After, Replace };
    const QTransform transform = ReadTransform();
    switch (fields.UInt32()) {
    case Reset: mapping.world = {}; return;
    case Before: mapping.world = transform * mapping.world; return;
    case After: mapping.world *= transform; return;
    case Replace: mapping.world = transform; return;
    }
}

void CEmfPlayer::PlayMapping(quint32 type)
{
    switch (type) {
    case SetMapMode: return mapping.SetMode(fields.Int32());
    case SetWindowOrg: return mapping.window.moveTo(fields.Point32());
    case SetViewportOrg: return mapping.viewport.moveTo(fields.Point32());
    case SetWindowExt: return mapping.SetExtent(mapping.window, fields.Size32());
    case SetViewportExt: return mapping.SetExtent(mapping.viewport, fields.Size32());
    case ScaleWindowExt: return ScaleExtent(mapping.window);
    case ScaleViewportExt: return ScaleExtent(mapping.viewport);
    case SetWorldTransform: mapping.world = ReadTransform(); return;
    case ModifyWorldTransform: return ModifyWorld();
    }
}

// ---- Objects

CDib CEmfPlayer::ReadBitmap()
{
    const auto part = [this] {
        CFields start = Elsewhere();
        return CFields(start.Bytes(fields.UInt32()));
    };
    return {part(), part()};
}

Pen CEmfPlayer::ReadExtendedPen()
{
    constexpr quint32 geometric = 0x10000, ownDashes = 7, mostDashes = 16, hollowBrush = 1;
    fields.Skip(16); // a bitmap to draw with
    const quint32 style = fields.UInt32(), width = fields.UInt32(), brushStyle = fields.UInt32();
    Pen pen = MakePen(style, style & geometric ? width : 0, fields.Color());
    if (brushStyle == hollowBrush) pen.look.setStyle(Qt::NoPen);
    fields.Skip(4);
    if ((style & 15) != ownDashes) return pen;
    for (CFields list(fields.Bytes(4 * std::min(fields.UInt32(), mostDashes))); list.GetLeft();)
        pen.dashes << list.UInt32();
    return pen;
}

Object CEmfPlayer::ReadObject(quint32 type)
{
    if (type == CreateFont) return ReadFont(fields, Format::Emf);
    if (type == ExtCreatePen) return ReadExtendedPen();
    const quint32 style = fields.UInt32();
    if (type == CreatePen) {
        const double width = fields.Point32().x();
        return MakePen(style, width, fields.Color());
    }
    if (type != CreateBrush) return canvas.MakePatternBrush(ReadBitmap());
    const QColor color = fields.Color();
    return MakeBrush(style, color, fields.Int32());
}

Object CEmfPlayer::FindObject(quint32 number) const
{
    constexpr quint32 stock = 0x80000000;
    if (number & stock) return StockObject(number - stock);
    const auto found = objects.find(number);
    return found == objects.end() ? Object() : found->second;
}

void CEmfPlayer::PlayObject(quint32 type)
{
    constexpr quint32 highestNumber = 0xFFFF;
    switch (type) {
    case CreatePen:
    case ExtCreatePen:
    case CreateBrush:
    case CreateMonoBrush:
    case CreatePatternBrush:
    case CreateFont:
        if (const quint32 number = fields.UInt32(); number <= highestNumber) objects[number] = ReadObject(type);
        return;
    case SelectObject: return canvas.Select(FindObject(fields.UInt32()));
    case DeleteObject: objects.erase(fields.UInt32());
    }
}

// ---- Drawing

void CEmfPlayer::PlayPath(quint32 type)
{
    switch (type) {
    case BeginPath: return canvas.BeginPath();
    case CloseFigure: return canvas.CloseFigure();
    case EndPath: return canvas.EndPath();
    case AbortPath: return canvas.AbortPath();
    case FillPath: return canvas.DrawPath(CCanvas::Filled);
    case StrokePath: return canvas.DrawPath(CCanvas::Stroked);
    case StrokeAndFillPath: return canvas.DrawPath(CCanvas::Filled | CCanvas::Stroked);
    case SelectClipPath: return canvas.ClipToPath(fields.Int32());
    }
}

void CEmfPlayer::DrawFigures(bool closed, CFields::PointSize size)
{
    const qint64 figures = fields.UInt32();
    fields.Skip(4);
    QPainterPath all;
    for (CFields counts(fields.Bytes(4 * figures)); counts.GetLeft();)
        all.addPath((closed ? Polygon : Lines)(fields.Points(counts.UInt32(), size)));
    if (!fields.IsWhole()) return;
    if (closed) canvas.DrawShape(all);
    else canvas.DrawLine(all);
}

void CEmfPlayer::DrawPoints(quint32 type, CFields::PointSize size)
{
    fields.Skip(boundsSize);
    if (type == PolyPolyline || type == PolyPolygon) return DrawFigures(type == PolyPolygon, size);
    const QPolygonF points = fields.Points(fields.UInt32(), size);
    switch (type) {
    case PolyBezier: return canvas.DrawLine(Curves(points));
    case DrawPolygon: return canvas.DrawShape(Polygon(points));
    case Polyline: return canvas.DrawLine(Lines(points));
    case PolyBezierTo: return canvas.CurvesTo(points);
    case PolylineTo: return canvas.LinesTo(points);
    }
}

void CEmfPlayer::DrawMixedLine(CFields::PointSize size)
{
    enum { Close = 1, Line = 2, Curve = 4, Move = 6 };
    fields.Skip(boundsSize);
    const QPolygonF points = fields.Points(fields.UInt32(), size);
    const QByteArrayView kinds = fields.Bytes(points.size());
    if (kinds.startsWith(Move)) canvas.MoveTo(points[0]);
    QPainterPath line(state.position);
    for (qsizetype i = 0; i < kinds.size(); ++i) {
        const int kind = kinds[i] & ~Close;
        if (kind == Move) line.moveTo(points[i]);
        if (kind == Line) line.lineTo(points[i]);
        if (kind == Curve && i + 2 < kinds.size()) {
            line.cubicTo(points[i], points[i + 1], points[i + 2]);
            i += 2;
        }
        if (kinds[i] & Close) line.closeSubpath();
    }
    canvas.Continue(line);
}

void CEmfPlayer::DrawAngleArc()
{
    const QPointF centre = fields.Point32(), radius(1, 1);
    const double length = fields.UInt32(), start = fields.Float();
    QPainterPath line(state.position);
    line.arcTo({centre - length * radius, centre + length * radius}, start, fields.Float());
    canvas.Continue(line);
}

void CEmfPlayer::DrawRegion(quint32 type)
{
    fields.Skip(boundsSize + 4);
    const bool hasBrush = type == FillRgn || type == FrameRgn;
    const QBrush brush = hasBrush ? As<QBrush>(FindObject(fields.UInt32())) : state.brush;
    const QSizeF width = type == FrameRgn ? fields.Size32() : QSizeF();
    const Region region = ReadRegion();
    if (type == InvertRgn) canvas.InvertRegion(region);
    else if (type == FrameRgn) canvas.FrameRegion(region, brush, width);
    else canvas.FillRegion(region, brush);
}

void CEmfPlayer::DrawGradients()
{
    enum { Across, Down, Triangles };
    fields.Skip(boundsSize);
    const qint64 pointCount = fields.UInt32(), shapeCount = fields.UInt32();
    const quint32 kind = fields.UInt32();
    CFields points(fields.Bytes(16 * pointCount));
    CFields shapes(fields.Bytes((kind == Triangles ? 12 : 8) * shapeCount));
    const auto next = [&] {
        CFields point = points.From(16 * qint64(shapes.UInt32()));
        const QPointF at = point.Point32();
        const int red = point.UInt16() >> 8, green = point.UInt16() >> 8;
        return ColoredPoint{at, QColor(red, green, point.UInt16() >> 8)};
    };
    while (shapes.GetLeft() && !canvas.HasGivenUp()) {
        const ColoredPoint first = next(), last = next();
        if (kind == Triangles) {
            const ColoredPoint third = next();
            canvas.DrawGradient(Polygon({first.at, last.at, third.at}), {first, last, third});
        } else {
            const QRectF box(first.at, last.at);
            ColoredPoint right{box.topRight(), last.color}, below{box.bottomLeft(), first.color};
            if (kind == Down) std::swap(right.color, below.color);
            canvas.DrawGradient(Rectangle(box), {first, right, below});
        }
    }
}

void CEmfPlayer::DrawSmallText()
{
    constexpr quint32 ofBytes = 0x200;
    Text text;
    text.position = fields.Point32();
    const qint64 length = fields.UInt32();
    text.options = fields.UInt32();
    fields.Skip(12);
    if (!(text.options & Text::NoBox)) text.box = fields.Rect32();
    text.characters =
        text.options & ofBytes ? QString::fromLatin1(fields.Bytes(length)) : DecodeUtf16(fields.Bytes(2 * length));
    canvas.DrawText(text);
}

void CEmfPlayer::DrawText(bool wide)
{
    fields.Skip(boundsSize + 12);
    Text text;
    text.position = fields.Point32();
    const qint64 length = fields.UInt32();
    CFields characters = Elsewhere();
    text.characters =
        wide ? DecodeUtf16(characters.Bytes(2 * length)) : DecodeBytes(characters.Bytes(length), state.font.charset);
    text.options = fields.UInt32();
    if (!(text.options & Text::NoBox)) text.box = fields.Rect32();
    for (CFields list = Elsewhere(); text.advances.size() < text.characters.size() && list.GetLeft();) {
        text.advances << list.Int32();
        if (text.options & Text::AdvancesInPairs) list.Skip(4);
    }
    canvas.DrawText(text);
}

void CEmfPlayer::DrawBlit(quint32 type)
{
    fields.Skip(boundsSize);
    Blit blit;
    blit.target = {fields.Point32(), fields.Size32()};
    if (type == AlphaBlend) {
        fields.Skip(2);
        blit.opacity = fields.Byte() / 255.0;
        blit.withAlpha = fields.Byte() & 1;
    } else if (type == TransparentBlt) {
        blit.transparent = fields.Color().rgb();
    } else {
        blit.operation = fields.UInt32();
    }
    const QPointF corner = fields.Point32();
    fields.Skip(32); // the transform and colours of the device that held the bitmap
    const CDib bitmap = ReadBitmap();
    blit.source = {corner, type == BitBlt ? blit.target.size() : fields.Size32()};
    canvas.DrawBitmap(blit, bitmap);
}

void CEmfPlayer::DrawDib(bool stretched)
{
    fields.Skip(boundsSize);
    Blit blit;
    const QPointF corner = fields.Point32();
    blit.source = {fields.Point32(), fields.Size32()};
    blit.sourceFromBottom = true;
    const CDib bitmap = ReadBitmap();
    fields.Skip(4);
    if (stretched) blit.operation = fields.UInt32();
    blit.target = {corner, stretched ? fields.Size32() : canvas.SizeOfPixels(blit.source.size())};
    canvas.DrawBitmap(blit, bitmap);
}

void CEmfPlayer::PlayDrawing(quint32 type)
{
    if (type >= PolyBezier && type <= PolyPolygon) return DrawPoints(type, CFields::Long);
    if (type >= PolyBezier16 && type <= PolyPolygon16)
        return DrawPoints(type - PolyBezier16 + PolyBezier, CFields::Short);
    switch (type) {
    case MoveTo: return canvas.MoveTo(fields.Point32());
    case LineTo: return canvas.LinesTo(QList{fields.Point32()});
    case DrawRectangle: return canvas.DrawShape(Rectangle(fields.Rect32()));
    case DrawEllipse: return canvas.DrawShape(Ellipse(fields.Rect32()));
    case RoundRect: {
        const QRectF box = fields.Rect32();
        return canvas.DrawShape(Rectangle(box, fields.Size32()));
    }
    case DrawArc: return canvas.DrawArc(ReadArc(), Arc::Open);
    case Chord: return canvas.DrawArc(ReadArc(), Arc::Chord);
    case Pie: return canvas.DrawArc(ReadArc(), Arc::Pie);
    case ArcTo: return canvas.ArcTo(ReadArc());
    case SetPixel: {
        const QPointF point = fields.Point32();
        return canvas.SetPixel(point, fields.Color());
    }
    case ExtTextOutA:
    case ExtTextOutW: return DrawText(type == ExtTextOutW);
    case BitBlt:
    case StretchBlt:
    case AlphaBlend:
    case TransparentBlt: return DrawBlit(type);
    case SetDiBitsToDevice:
    case StretchDiBits: return DrawDib(type == StretchDiBits);
    case SmallTextOut: return DrawSmallText();
    case GradientFill: return DrawGradients();
    case FillRgn:
    case FrameRgn:
    case InvertRgn:
    case PaintRgn: return DrawRegion(type);
    case AngleArc: return DrawAngleArc();
    case PolyDraw:
    case PolyDraw16: return DrawMixedLine(type == PolyDraw ? CFields::Long : CFields::Short);
    }
}

}

bool PlayEmf(CFields file, CCanvas& canvas)
{
    CEmfPlayer player(canvas);
    while (!canvas.HasGivenUp()) {
        const quint32 type = file.UInt32();
        const CFields record(file.Bytes(qint64(file.UInt32()) - recordHeaderSize));
        if (!file.IsWhole()) return false;
        if (type == End) return true;
        player.Play(type, record);
    }
    return false;
}

}
