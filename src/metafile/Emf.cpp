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
    MoveTo = 27,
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
    DrawEllipse = 42,
    DrawRectangle,
    RoundRect,
    DrawArc,
    Chord,
    Pie,
    LineTo = 54,
    ArcTo,
    SetArcDirection = 57,
    SetMiterLimit,
    BeginPath,
    EndPath,
    CloseFigure,
    FillPath,
    StrokeAndFillPath,
    StrokePath,
    SelectClipPath = 67,
    AbortPath,
    ExtSelectClipRgn = 75,
    BitBlt,
    StretchBlt,
    StretchDiBits = 81,
    CreateFont,
    ExtTextOutA,
    ExtTextOutW,
    PolyBezier16,
    PolyPolygon16 = 91,
    CreateMonoBrush = 93,
    CreatePatternBrush,
    ExtCreatePen,
    AlphaBlend = 114,
    TransparentBlt = 116,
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
    void ScaleExtent(QRectF& area);
    void ModifyWorld();
    void ClipToRegion();
    void DrawPoints(quint32 type, CFields::PointSize size);
    void DrawFigures(bool closed, CFields::PointSize size);
    void DrawText(bool wide);
    void DrawBlit(quint32 type);
    void DrawDib();

    CCanvas& canvas;
    DrawingState& state;
    CMapping& mapping;
    CFields fields;
    std::map<quint32, Object> objects;
};

// ---- State

void CEmfPlayer::ClipToRegion()
{
    const bool hasRegion = fields.UInt32();
    const int mode = fields.Int32();
    if (!hasRegion) return canvas.ResetClip();
    fields.Skip(8);
    const qint64 count = fields.UInt32();
    fields.Skip(4 + boundsSize);
    QList<QRectF> boxes;
    for (CFields list(fields.Bytes(count * boundsSize)); list.GetLeft();) boxes << list.Rect32();
    if (fields.IsWhole()) canvas.ClipToRegion(boxes, mode);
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

void CEmfPlayer::PlayObject(quint32 type)
{
    constexpr quint32 stock = 0x80000000, highestNumber = 0xFFFF;
    switch (type) {
    case CreatePen:
    case ExtCreatePen:
    case CreateBrush:
    case CreateMonoBrush:
    case CreatePatternBrush:
    case CreateFont:
        if (const quint32 number = fields.UInt32(); number <= highestNumber) objects[number] = ReadObject(type);
        return;
    case SelectObject:
        if (const quint32 number = fields.UInt32(); number & stock) canvas.Select(StockObject(number - stock));
        else if (objects.contains(number)) canvas.Select(objects[number]);
        return;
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

void CEmfPlayer::DrawDib()
{
    fields.Skip(boundsSize);
    Blit blit;
    const QPointF corner = fields.Point32();
    blit.source = {fields.Point32(), fields.Size32()};
    blit.sourceFromBottom = true;
    const CDib bitmap = ReadBitmap();
    fields.Skip(4);
    blit.operation = fields.UInt32();
    blit.target = {corner, fields.Size32()};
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
    case StretchDiBits: return DrawDib();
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
