#pragma once
#include "pagelib/devices/Dal.h"

class CMetafile;
class QPainter;
class QPainterPath;

namespace tyx {

class GlyphPainter;

/// The device that draws with a QPainter: on a window, a printer or a picture. A coordinate names a pixel. It draws
/// what the PDF of the same operations shows, and smooths edges when the painter was told to.
class DalWin final : public Dal {
public:
    explicit DalWin(QPainter& painter); // at the resolution of the painter's device
    ~DalWin() override;                 // leaves the painter as it was

    QPainter& GetPainter() const { return painter; }

    DalDeviceType GetDeviceType() const override { return DalDeviceType::Win; }
    int SaveDC() override;
    bool RestoreDC(int level) override;
    void IntersectClipRect(const Rect& rect) override;

    void MoveTo(Point point) override { position = point; }
    void LineTo(Point point) override;
    void Polyline(std::span<const Point> points) override;
    void Arc(const Rect& box, Point start, Point end) override;
    void SetPixel(Point point, Color color) override;

    void Rectangle(const Rect& rect) override { RoundRect(rect, 0, 0); }
    void RoundRect(const Rect& rect, int cornerWidth, int cornerHeight) override;
    void Ellipse(const Rect& box) override;
    void Polygon(std::span<const Point> points) override;
    void Pie(const Rect& box, Point start, Point end) override;
    void PieEdge(const Rect& box, Point start, Point end, int depth) override;
    void DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight) override;
    void DrawEllipseShadow(const Rect& object, const Rect& shadow) override;

    void FillRect(const Rect& rect, const DalBrush& brush) override;
    void FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient&) override;
    void FillEllipseGradient(const Rect& box, const DalGradient&) override;

    void DrawBitmap(const Rect& rect, const BitmapMaker& make) override;
    bool DrawPicture(const Rect& rect, const DalPicture& picture) override;
    void PlayMetafile(
        const CMetafile& file, const Rect& rect, int rotation); // turned clockwise, it fills the rectangle

    void ExtTextOut(Point point, std::string_view text, std::span<const int> advances) override;

private:
    void Paint(const QPainterPath& shape);
    void Fill(const QPainterPath& shape, const DalBrush& brush);
    void Stroke(const QPainterPath& path);
    void FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient);

    QPainter& painter;
    std::unique_ptr<GlyphPainter> glyphs; // made for the first text
    Point position;
    int savedLevels = 0;
};

}
