#pragma once
#include "pagelib/devices/DalShapes.h"

class CMetafile;
class QPainter;

namespace tyx {

class GlyphPainter;

/// The device that draws with a QPainter: on a window, a printer or a picture. A coordinate names a pixel. It draws
/// what the PDF of the same operations shows, and smooths edges when the painter was told to.
class DalWin final : public DalShapes {
public:
    explicit DalWin(QPainter& painter); // at the resolution of the painter's device
    ~DalWin() override;                 // leaves the painter as it was

    QPainter& GetPainter() const { return painter; }

    DalDeviceType GetDeviceType() const override { return DalDeviceType::Win; }
    int SaveDC() override;
    bool RestoreDC(int level) override;
    void IntersectClipRect(const Rect& rect) override;

    void SetPixel(Point point, Color color) override;
    void DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight) override;
    void DrawEllipseShadow(const Rect& object, const Rect& shadow) override;

    void DrawBitmap(const Rect& rect, const BitmapMaker& make) override;
    bool DrawPicture(const Rect& rect, const DalPicture& picture) override;
    void PlayMetafile(
        const CMetafile& file, const Rect& rect, int rotation); // turned clockwise, it fills the rectangle

    void ExtTextOut(Point point, std::string_view text, std::span<const int> advances) override;

private:
    void Fill(const QPainterPath& shape, const DalBrush& brush) override;
    void Stroke(const QPainterPath& path) override;
    void FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient) override;

    QPainter& painter;
    std::unique_ptr<GlyphPainter> glyphs; // made for the first text
    int savedLevels = 0;
};

}
