#pragma once
#include "pagelib/devices/DalTools.h"
#include "pagelib/devices/fonts/DalFont.h"
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace tyx {

class Bitmap;
class Image;

enum class DalDeviceType { Base = 1, Win = 2, Pdf = 4 };

struct DalPicture {
    std::shared_ptr<const Image> image;
    int detail = 300;    // with which a device that writes a file takes it, at most: see Image::DetailFor
    bool smooth = false; // in being reduced to that
    bool mask = false;   // on a painter, what lies beneath shows through its white
};

/// An output device: everything in the library draws through one. It keeps the pen, brush, font and colours that the
/// next operation uses. Coordinates are the device's own units, y grows downwards, the right and bottom edges of a
/// rectangle and the last point of a line are left out. All devices measure text alike, from the font manager's fonts.
class Dal {
public:
    using FontPtr = std::shared_ptr<const DalFont>;

    struct State {
        DalPen pen;
        DalBrush brush;
        FontPtr font;
        Color textColor = 0, bkColor = 0xFFFFFF;
        BkMode bkMode = BkMode::Opaque;
        TextAlign textAlign;

        bool NoStroke() const { return pen.style == PenStyle::Null; }
        bool NoFill() const { return brush.style == BrushStyle::Hollow; }
    };

    Dal(const Dal&) = delete;
    Dal& operator=(const Dal&) = delete;
    virtual ~Dal() = default;

    virtual DalDeviceType GetDeviceType() const = 0;
    int GetDpiX() const { return dpiX; }
    int GetDpiY() const { return dpiY; }
    void SetDpi(int x, int y);

    // ---- State

    const State& GetState() const { return state; }
    virtual void SelectPen(const DalPen& pen) { state.pen = pen; }
    virtual void SelectBrush(const DalBrush& brush) { state.brush = brush; }
    virtual FontPtr CreateFont(const LogFont& request); // never null
    virtual void SelectFont(FontPtr font) { state.font = std::move(font); }
    void SetTextColor(Color color) { state.textColor = color; }
    void SetBkColor(Color color) { state.bkColor = color; }
    void SetBkMode(BkMode mode) { state.bkMode = mode; }
    void SetTextAlign(TextAlign align) { state.textAlign = align; }

    virtual int SaveDC();                                 // the state and the clip; answers the level, from 0
    virtual bool RestoreDC(int level);                    // and forgets that level and the later ones
    virtual void IntersectClipRect(const Rect& rect) = 0; // until RestoreDC; a PDF is never clipped

    // ---- Lines, with the pen

    virtual void MoveTo(Point point) = 0;
    virtual void LineTo(Point point) = 0;
    virtual void Polyline(std::span<const Point> points) = 0;
    /// Counter-clockwise from the ray through `start` to the ray through `end`; the same point twice is a full turn.
    virtual void Arc(const Rect& box, Point start, Point end) = 0;
    virtual void SetPixel(Point point, Color color) = 0;

    // ---- Shapes, filled with the brush and outlined with the pen

    virtual void Rectangle(const Rect& rect) = 0;
    virtual void RoundRect(const Rect& rect, int cornerWidth, int cornerHeight) = 0; // of the corners' whole ellipse
    virtual void Ellipse(const Rect& box) = 0;
    virtual void Polygon(std::span<const Point> points) = 0;
    virtual void Pie(const Rect& box, Point start, Point end) = 0;
    /// The part of a slice's rim that faces the viewer, drawn out by `depth`: negative hangs below.
    virtual void PieEdge(const Rect& box, Point start, Point end, int depth) = 0;
    /// The shape `shadow`, except where the shape `object` covers it.
    virtual void DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight) = 0;
    virtual void DrawEllipseShadow(const Rect& object, const Rect& shadow) = 0;

    // ---- Fills without an outline

    virtual void FillRect(const Rect& rect, const DalBrush& brush) = 0;
    virtual void FillRects(std::span<const Rect> rects, Color color); // up to their very edges, so that neighbours meet
    virtual void FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient&) = 0;
    virtual void FillEllipseGradient(const Rect& box, const DalGradient&) = 0;
    void FillRectGradient(const Rect& rect, const DalGradient& fill) { FillRoundRectGradient(rect, 0, 0, fill); }

    // ---- Pictures, stretched over a rectangle

    using BitmapMaker = std::function<Bitmap()>;
    virtual void DrawBitmap(const Rect& rect, const BitmapMaker& make) = 0; // a PDF calls it after its last page
    virtual bool DrawPicture(const Rect& rect, const DalPicture& picture);  // false when it cannot be decoded

    // ---- Text: bytes of the font's character set. Without a font nothing is drawn and all measures are 0

    /// `advances` has one entry for each character, or none for the font's own.
    virtual void ExtTextOut(Point point, std::string_view text, std::span<const int> advances) = 0;
    void TextOut(Point point, std::string_view text) { ExtTextOut(point, text, {}); }
    int GetTextExtent(std::string_view text) const; // the width; the height is that of the metrics
    TextMetrics GetTextMetrics() const;

protected:
    Dal(int dpiX, int dpiY) : dpiX(dpiX), dpiY(dpiY) {}

    State state;

private:
    int dpiX, dpiY;
    std::vector<State> savedStates;
};

}
