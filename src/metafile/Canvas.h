#pragma once
#include "metafile/Dib.h"
#include "metafile/Lettering.h"
#include "metafile/Mapping.h"
#include "metafile/Objects.h"
#include "metafile/Shapes.h"
#include "metafile/Surface.h"
#include <QSet>

namespace metafile {

/// What records set for those that follow; saved and restored as a whole.
struct DrawingState {
    CMapping mapping;
    Pen pen = {};
    QBrush brush = Qt::white;
    Font font = {};
    QColor textColor = Qt::black, backColor = Qt::white;
    int backMode = 2, fillMode = 1, arcDirection = 1, textAlign = 0; // the formats' codes
    Mix mix = {};
    double miterLimit = 10;
    Spacing spacing = {};
    QPointF position = {};
    Clip clip = {};
};

struct Text {
    enum Option { Opaque = 2, Clipped = 4, GlyphNumbers = 0x10, NoBox = 0x100, AdvancesInPairs = 0x2000 };
    QPointF position;
    quint32 options = 0;
    QRectF box; // for Opaque and Clipped
    QString characters;
    QList<double> advances;
};

/// A part of a bitmap, stretched over a rectangle.
struct Blit {
    enum Operation : quint32 {
        Copy = 0xCC0020,
        And = 0x8800C6,
        Or = 0xEE0086,
        Xor = 0x660046,
        Brush = 0xF00021, // these five need no bitmap
        XorBrush = 0x5A0049,
        Invert = 0x550009,
        Black = 0x000042,
        White = 0xFF0062
    };
    quint32 operation = Copy;
    QRectF target, source;
    bool sourceFromBottom = false; // where the rows are stored from the bottom
    bool withAlpha = false;
    double opacity = 1;
    std::optional<QRgb> transparent;
};

/// Between three of these, the colour changes evenly.
struct ColoredPoint {
    QPointF at;
    QColor color;
};

/// The drawing state that the records of both formats feed, and what they draw with it. Coordinates are the records'.
class CCanvas {
public:
    CCanvas(CSurface& surface, const QRectF& frame, QSizeF perMillimetre);
    bool HasGivenUp() const { return surface.HasGivenUp(); }

    DrawingState state;
    void Save();
    void Restore(int level); // from 1 for the first that was saved, or from -1 for the last
    void Select(const Object& object);
    QBrush MakePatternBrush(const CDib& bitmap);
    Region MakeRegion(const QList<QRectF>& boxes);
    void SetMix(int code); // for lines and shapes; the formats have the same codes

    // ---- Drawing

    void DrawLine(const QPainterPath& line);
    void DrawShape(const QPainterPath& shape);
    void DrawArc(const Arc& arc, Arc::Kind kind);
    void MoveTo(QPointF point);
    void LinesTo(const QPolygonF& points); // these four go on from the current position, and move it
    void CurvesTo(const QPolygonF& points);
    void ArcTo(const Arc& arc);
    void Continue(const QPainterPath& line); // which starts there
    void SetPixel(QPointF point, const QColor& color);
    void DrawText(const Text& text);
    void DrawBitmap(const Blit& blit, const CDib& bitmap);
    void DrawGradient(const QPainterPath& shape, const std::array<ColoredPoint, 3>& colors);
    QSizeF SizeOfPixels(QSizeF count) const; // of the device for which the file was made

    void FillRegion(const Region& region, const QBrush& brush);
    void FrameRegion(const Region& region, const QBrush& brush, QSizeF width);
    void InvertRegion(const Region& region);

    // ---- Between BeginPath and EndPath, outlines are collected and not drawn

    enum Paint { Filled = 1, Stroked = 2 };
    void BeginPath();
    void CloseFigure();
    void EndPath() { collecting = false; }
    void AbortPath();
    void DrawPath(int paint);

    // ---- Clipping

    enum ClipMode { Intersect = 1, Subtract = 4, Replace = 5 };
    void ClipToBox(const QRectF& box, ClipMode mode);
    void ClipToPath(int mode);
    void ClipToRegion(const Region& region, int mode);
    void ClipToDeviceRegion(const Region& region, int mode);
    void MoveClip(QPointF distance);
    void ResetClip();

private:
    QTransform GetTransform() const { return state.mapping.GetTransform() * deviceToSurface; }
    QPainterPath Place(const QPainterPath& outline) const { return CSurface::Place(outline, GetTransform()); }
    bool IsClockwise() const;
    void Draw(QPainterPath placed, int paint, bool continued = false);
    void AddClip(const QPainterPath& placed, int mode);
    void DrawLetters(const Text& text);
    QImage Decode(const CDib& bitmap, bool withAlpha);

    CSurface& surface;
    QTransform deviceToSurface;
    std::vector<DrawingState> saved;
    QPainterPath path; // on the surface
    bool collecting = false, figureOpen = false;
    QSet<std::pair<QString, int>> fontsUsed; // each is looked for once for each script
};

}
