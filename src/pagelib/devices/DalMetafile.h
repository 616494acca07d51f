#pragma once
#include "metafile/MetafileWriter.h"
#include "pagelib/devices/DalShapes.h"

namespace tyx {

/// The device that records a metafile. Players disagree on curves, dashes, hatches and clips, so it works those out
/// itself: the file holds plain lines, filled outlines, texts and bitmaps.
class DalMetafile final : public DalShapes {
public:
    DalMetafile(CMetafileWriter& writer, int dpi) : DalShapes(dpi, dpi), writer(writer), reach(writer.GetReach()) {}

    DalDeviceType GetDeviceType() const override { return DalDeviceType::Base; }
    void IntersectClipRect(const Rect&) override {} // like a PDF, it is never clipped

    void SetPixel(Point point, Color color) override;
    void DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight) override;
    void DrawEllipseShadow(const Rect& object, const Rect& shadow) override;
    void DrawBitmap(const Rect& rect, const BitmapMaker& make) override;
    bool DrawPicture(const Rect& rect, const DalPicture& picture) override;
    void ExtTextOut(Point point, std::string_view text, std::span<const int> advances) override;

private:
    void Fill(const QPainterPath& shape, const DalBrush& brush) override;
    void Stroke(const QPainterPath& path) override;
    void FillWithGradient(const QPainterPath& shape, const Rect& rect, const DalGradient& gradient) override;

    QPainterPath WithinReach(const QPainterPath& shape) const;
    void FillPlain(const QPainterPath& shape, Color color);
    void Hatch(const QPainterPath& shape, const DalBrush& brush);
    void PlaceBitmap(const Rect& rect, const Bitmap& bitmap, bool isMask);

    CMetafileWriter& writer;
    const QRectF reach;
};

}
