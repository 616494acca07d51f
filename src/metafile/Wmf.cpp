#include "metafile/Records.h"
#include <set>

namespace metafile {
namespace {

enum Record {
    End = 0x0000,
    SaveDC = 0x001E,
    CreatePalette = 0x00F7,
    SetBkMode = 0x0102,
    SetMapMode = 0x0103,
    SetRop2 = 0x0104,
    SetPolyFillMode = 0x0106,
    SetTextCharExtra = 0x0108,
    RestoreDC = 0x0127,
    InvertRegion = 0x012A,
    PaintRegion = 0x012B,
    SelectClipRegion = 0x012C,
    SelectObject = 0x012D,
    SetTextAlign = 0x012E,
    DibCreatePatternBrush = 0x0142,
    DeleteObject = 0x01F0,
    CreatePatternBrush = 0x01F9,
    SetBkColor = 0x0201,
    SetTextColor = 0x0209,
    SetTextJustification = 0x020A,
    SetWindowOrg = 0x020B,
    SetWindowExt = 0x020C,
    SetViewportOrg = 0x020D,
    SetViewportExt = 0x020E,
    OffsetWindowOrg = 0x020F,
    OffsetViewportOrg = 0x0211,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    OffsetClipRgn = 0x0220,
    FillRegion = 0x0228,
    CreatePen = 0x02FA,
    CreateFont = 0x02FB,
    CreateBrush = 0x02FC,
    DrawPolygon = 0x0324,
    Polyline = 0x0325,
    ScaleWindowExt = 0x0410,
    ScaleViewportExt = 0x0412,
    ExcludeClipRect = 0x0415,
    IntersectClipRect = 0x0416,
    DrawEllipse = 0x0418,
    DrawRectangle = 0x041B,
    SetPixel = 0x041F,
    FrameRegion = 0x0429,
    TextOut = 0x0521,
    PolyPolygon = 0x0538,
    RoundRect = 0x061C,
    PatBlt = 0x061D,
    Escape = 0x0626,
    CreateRegion = 0x06FF,
    DrawArc = 0x0817,
    Pie = 0x081A,
    Chord = 0x0830,
    DibBitBlt = 0x0940,
    ExtTextOut = 0x0A32,
    DibStretchBlt = 0x0B41,
    SetDibToDev = 0x0D33,
    StretchDib = 0x0F43,
};

constexpr int headerSize = 18, recordHeaderSize = 6;

/// Most records of a WMF hold their arguments last first: y before x, the lower right corner before the upper left.
class CWmfPlayer {
public:
    explicit CWmfPlayer(CCanvas& canvas) : canvas(canvas), state(canvas.state), mapping(state.mapping) {}

    void Play(int type, CFields record)
    {
        fields = record;
        PlayState(type);
        PlayMapping(type);
        PlayObject(type);
        PlayDrawing(type);
    }

private:
    void PlayState(int type);
    void PlayMapping(int type);
    void PlayObject(int type);
    void PlayDrawing(int type);

    QPointF Point() { return fields.Point16().transposed(); }
    QSizeF Size();
    QRectF Corners();
    QRectF Extent(); // a size, then where it starts
    Arc ReadArc();
    void ScaleExtent(QRectF& area);
    void Add(const Object& object);
    Object NextObject(); // whose number follows
    Region ReadRegion();
    void SelectClip();
    void DrawPolygons();
    void DrawText();
    void DrawSpacedText();
    void DrawBitmap(int type);
    void DrawDib();

    CCanvas& canvas;
    DrawingState& state;
    CMapping& mapping;
    CFields fields;
    std::vector<Object> objects;
    std::set<size_t> freed;
};

QSizeF CWmfPlayer::Size()
{
    const QPointF size = Point();
    return {size.x(), size.y()};
}

QRectF CWmfPlayer::Corners()
{
    const QPointF last = Point();
    return {Point(), last};
}

QRectF CWmfPlayer::Extent()
{
    const QSizeF size = Size();
    return {Point(), size};
}

Arc CWmfPlayer::ReadArc()
{
    const QPointF to = Point(), from = Point();
    return {Corners(), from, to};
}

void CWmfPlayer::PlayState(int type)
{
    switch (type) {
    case SaveDC: return canvas.Save();
    case RestoreDC: return canvas.Restore(fields.Int16());
    case SetBkMode: state.backMode = fields.UInt16(); return;
    case SetRop2: return canvas.SetMix(fields.UInt16());
    case SetPolyFillMode: state.fillMode = fields.UInt16(); return;
    case SetTextAlign: state.textAlign = fields.UInt16(); return;
    case SetBkColor: state.backColor = fields.Color(); return;
    case SetTextColor: state.textColor = fields.Color(); return;
    case IntersectClipRect: return canvas.ClipToBox(Corners(), CCanvas::Intersect);
    case ExcludeClipRect: return canvas.ClipToBox(Corners(), CCanvas::Subtract);
    case SelectClipRegion: return SelectClip();
    case OffsetClipRgn: return canvas.MoveClip(Point());
    case SetTextCharExtra: state.spacing.letters = fields.Int16(); return;
    case SetTextJustification: {
        const int count = std::max(fields.Int16(), 1);
        state.spacing.words = double(fields.Int16()) / count;
        return;
    }
    }
}

void CWmfPlayer::ScaleExtent(QRectF& area)
{
    const QPointF y = Point(), x = Point(); // each a factor and a divisor
    mapping.ScaleExtent(area, {x.x(), y.x()}, {x.y(), y.y()});
}

void CWmfPlayer::PlayMapping(int type)
{
    switch (type) {
    case SetMapMode: return mapping.SetMode(fields.UInt16());
    case SetWindowOrg: return mapping.window.moveTo(Point());
    case SetViewportOrg: return mapping.viewport.moveTo(Point());
    case OffsetWindowOrg: return mapping.window.translate(Point());
    case OffsetViewportOrg: return mapping.viewport.translate(Point());
    case SetWindowExt: return mapping.SetExtent(mapping.window, Size());
    case SetViewportExt: return mapping.SetExtent(mapping.viewport, Size());
    case ScaleWindowExt: return ScaleExtent(mapping.window);
    case ScaleViewportExt: return ScaleExtent(mapping.viewport);
    }
}

// A new object takes the lowest free number.
void CWmfPlayer::Add(const Object& object)
{
    if (!freed.empty()) objects[freed.extract(freed.begin()).value()] = object;
    else if (objects.size() <= 0xFFFF) objects.push_back(object);
}

Object CWmfPlayer::NextObject()
{
    const size_t number = fields.UInt16();
    return number < objects.size() ? objects[number] : Object();
}

Region CWmfPlayer::ReadRegion()
{
    fields.Skip(10);
    int bands = fields.UInt16();
    fields.Skip(10);
    QList<QRectF> boxes;
    for (; bands > 0 && fields.IsWhole(); --bands) {
        const int edges = fields.UInt16(), top = fields.Int16(), bottom = fields.Int16();
        for (CFields list(fields.Bytes(2 * edges)); list.GetLeft() >= 4;) {
            const int left = list.Int16();
            boxes << QRectF(QPointF(left, top), QPointF(list.Int16(), bottom));
        }
        fields.Skip(2);
    }
    return canvas.MakeRegion(boxes);
}

void CWmfPlayer::SelectClip()
{
    const Region region = As<Region>(NextObject());
    if (region.isEmpty()) return canvas.ResetClip(); // showing too much is better than too little
    canvas.ClipToRegion(region, CCanvas::Replace);
}

void CWmfPlayer::PlayObject(int type)
{
    switch (type) {
    case CreatePen: {
        const int style = fields.UInt16();
        const double width = fields.Point16().x();
        return Add(MakePen(style, width, fields.Color()));
    }
    case CreateBrush: {
        const int style = fields.UInt16();
        const QColor color = fields.Color();
        return Add(MakeBrush(style, color, fields.UInt16()));
    }
    case CreateFont: return Add(ReadFont(fields, Format::Wmf));
    case DibCreatePatternBrush: return Add(canvas.MakePatternBrush(CDib(fields.From(4))));
    case CreatePatternBrush: return Add(QBrush(Qt::gray));
    case CreatePalette: return Add({});
    case CreateRegion: return Add(ReadRegion());
    case SelectObject: return canvas.Select(NextObject());
    case DeleteObject:
        if (const size_t number = fields.UInt16(); number < objects.size()) {
            objects[number] = {};
            freed.insert(number);
        }
    }
}

void CWmfPlayer::DrawPolygons()
{
    CFields counts(fields.Bytes(2 * fields.UInt16()));
    QPainterPath shape;
    while (counts.GetLeft()) shape.addPath(Polygon(fields.Points(counts.UInt16(), CFields::Short)));
    if (fields.IsWhole()) canvas.DrawShape(shape);
}

void CWmfPlayer::DrawText()
{
    Text text;
    const int length = fields.UInt16();
    text.characters = DecodeBytes(fields.Bytes(length), state.font.charset);
    fields.Skip(length % 2);
    text.position = Point();
    canvas.DrawText(text);
}

void CWmfPlayer::DrawSpacedText()
{
    Text text;
    text.position = Point();
    const int length = fields.UInt16();
    text.options = fields.UInt16();
    if (text.options & (Text::Opaque | Text::Clipped)) text.box = fields.Rect16();
    text.characters = DecodeBytes(fields.Bytes(length), state.font.charset);
    fields.Skip(length % 2);
    while (text.advances.size() < length && fields.GetLeft() >= 2) text.advances << fields.Int16();
    canvas.DrawText(text);
}

void CWmfPlayer::DrawBitmap(int type)
{
    // The high byte of a type counts the words of its record without a bitmap; one of them is then a filler.
    const bool filler = (type == DibBitBlt || type == DibStretchBlt) && fields.GetLeft() == 2 * (type >> 8);
    Blit blit;
    blit.operation = fields.UInt32();
    blit.sourceFromBottom = type == StretchDib;
    if (type == StretchDib) fields.Skip(2);
    if (type == DibBitBlt) blit.source.moveTo(Point());
    else if (type != PatBlt) blit.source = Extent();
    if (filler) fields.Skip(2);
    blit.target = Extent();
    if (type == DibBitBlt) blit.source.setSize(blit.target.size());
    canvas.DrawBitmap(blit, CDib(fields));
}

void CWmfPlayer::DrawDib()
{
    fields.Skip(6);
    Blit blit;
    blit.sourceFromBottom = true;
    blit.source = {Point(), Size()};
    blit.target = {Point(), canvas.SizeOfPixels(blit.source.size())};
    canvas.DrawBitmap(blit, CDib(fields));
}

void CWmfPlayer::PlayDrawing(int type)
{
    switch (type) {
    case MoveTo: return canvas.MoveTo(Point());
    case LineTo: return canvas.LinesTo(QList{Point()});
    case Polyline: return canvas.DrawLine(Lines(fields.Points(fields.UInt16(), CFields::Short)));
    case DrawPolygon: return canvas.DrawShape(Polygon(fields.Points(fields.UInt16(), CFields::Short)));
    case PolyPolygon: return DrawPolygons();
    case DrawRectangle: return canvas.DrawShape(Rectangle(Corners()));
    case DrawEllipse: return canvas.DrawShape(Ellipse(Corners()));
    case RoundRect: {
        const QSizeF corner = Size();
        return canvas.DrawShape(Rectangle(Corners(), corner));
    }
    case DrawArc: return canvas.DrawArc(ReadArc(), Arc::Open);
    case Chord: return canvas.DrawArc(ReadArc(), Arc::Chord);
    case Pie: return canvas.DrawArc(ReadArc(), Arc::Pie);
    case SetPixel: {
        const QColor color = fields.Color();
        return canvas.SetPixel(Point(), color);
    }
    case TextOut: return DrawText();
    case ExtTextOut: return DrawSpacedText();
    case PaintRegion: return canvas.FillRegion(As<Region>(NextObject()), state.brush);
    case InvertRegion: return canvas.InvertRegion(As<Region>(NextObject()));
    case FillRegion: {
        const Region region = As<Region>(NextObject());
        return canvas.FillRegion(region, As<QBrush>(NextObject()));
    }
    case FrameRegion: {
        const Region region = As<Region>(NextObject());
        const QBrush brush = As<QBrush>(NextObject());
        return canvas.FrameRegion(region, brush, Size());
    }
    case SetDibToDev: return DrawDib();
    case PatBlt:
    case DibBitBlt:
    case DibStretchBlt:
    case StretchDib: return DrawBitmap(type);
    }
}

}

QByteArray EmbeddedEmf(CFields wmf)
{
    constexpr int comment = 15;
    QByteArray emf;
    for (wmf.Skip(headerSize);;) {
        CFields record(wmf.Bytes(2 * qint64(wmf.UInt32()) - 4));
        if (record.UInt16() != Escape || record.UInt16() != comment) return {};
        record.Skip(2);
        if (record.Bytes(4) != QByteArrayView("WMFC")) return {};
        record.Skip(18);
        const qint64 here = record.UInt32(), remaining = record.UInt32(), total = record.UInt32();
        emf += record.Bytes(here);
        if (remaining == 0) return emf.size() == total ? emf : QByteArray();
    }
}

bool PlayWmf(CFields file, CCanvas& canvas)
{
    file.Skip(headerSize);
    CWmfPlayer player(canvas);
    while (file.GetLeft() && !canvas.HasGivenUp()) { // some writers forget the last record
        const qint64 words = file.UInt32();
        const int type = file.UInt16();
        if (type == End) return file.IsWhole();
        const CFields record(file.Bytes(2 * words - recordHeaderSize));
        if (!file.IsWhole()) return false;
        player.Play(type, record);
    }
    return !canvas.HasGivenUp();
}

}
