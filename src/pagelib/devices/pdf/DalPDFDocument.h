#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/base/TyxError.h"
#include "pagelib/devices/DalBaseImpl.h"
#include "pagelib/devices/pdf/PdfFile.h"
#include "pagelib/devices/pdf/PdfFonts.h"
#include "pagelib/devices/pdf/PdfImages.h"
#include "pagelib/devices/pdf/PdfPaints.h"

namespace tyx {

/// The device that writes a PDF, in hundredths of a millimetre. It never seeks in its stream.
///
///     DalPDFDocument pdf(stream, {.compression = true});
///     pdf.StartPage({2100000, 2970000});
///     pdf.Rectangle({2000, 2000, 8000, 4000});
///     pdf.EndDocument();
///     return pdf.GetError();
class DalPDFDocument : public DalBaseImpl {
public:
    DalPDFDocument(RfwStream& stream, PdfSettings settings);

    void StartPage(Size size); // in a document's units; comes before anything is drawn
    void EndDocument();        // once; without it the file is incomplete
    TyxError GetError() const { return file.IsGood() ? TyxError::None : TyxError::WriteFailed; }

    Point GetPaperCorner() const; // of this page: the origin lies about a point to the right of it, and above it

    /// An entry of the outline that leads to `rect` on this page. The answer, which lives as long as the device, is
    /// the parent of further entries.
    DalPDFOutlineItem* AddOutlineItem(DalPDFOutlineItem* parent, const PdfBookmark& bookmark, const Rect& rect);

    DalDeviceType GetDeviceType() const override { return DalDeviceType::Pdf; }
    FontPtr CreateFont(const LogFont& request) override;
    void MoveTo(Point point) override { currentPoint = point; }
    void LineTo(Point point) override;
    void Polyline(std::span<const Point> points) override;
    void Arc(const Rect& box, Point start, Point end) override;
    void Rectangle(const Rect& rect) override;
    void RoundRect(const Rect& rect, int cornerWidth, int cornerHeight) override;
    void Ellipse(const Rect& box) override;
    void Polygon(std::span<const Point> points) override;
    void Pie(const Rect& box, Point start, Point end) override;
    void PieEdge(const Rect& box, Point start, Point end, int depth) override;
    void DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight) override;
    void DrawEllipseShadow(const Rect& object, const Rect& shadow) override;
    void FillRect(const Rect& rect, const DalBrush& brush) override;
    void FillRects(std::span<const Rect> rects, Color color) override;
    void FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient&) override;
    void FillEllipseGradient(const Rect& box, const DalGradient&) override;
    void DrawBitmap(const Rect& rect, const BitmapMaker& make) override;
    bool DrawPicture(const Rect& rect, const DalPicture& picture) override;
    void ExtTextOut(Point point, std::string_view text, std::span<const int> advances) override;

private:
    /// What the page's content has in force. An operation writes what it needs of its own state and does not find
    /// here, so that none depends on what was selected before a new page or a "Q".
    struct Written {
        std::optional<DalPen> pen;
        std::optional<Color> fillColor;
        DalPDFFontResource* font = nullptr;
        int fontSize = 0;
    };
    struct TextRun;
    using Writing = std::function<void()>;

    void EndPage();
    Point ToPdf(Point point) const { return {point.x, Minus(pageSize.height, point.y)}; }
    Rect ToPdf(const Rect& rect) const;
    Rect ToPdfInside(const Rect& rect) const { return ToPdf(rect.Adjusted(0, 0, -1, -1)); }

    void UsePen();
    void UseBrush(const DalBrush& brush);
    void UseFillColor(Color color);
    void UseFont();
    void Isolated(const Writing& write); // between "q" and "Q"

    void WriteRectangle(const Rect& converted);
    void WritePoints(std::span<const Point> points);
    void Stroke();
    void PaintShape(const std::function<void(bool fill, bool stroke)>& write);
    void PaintCurves(const Writing& writePath);
    void ExcludeFromClip(const Writing& writePath);
    void ShadingFill(const Rect& rect, Color from, Color to, int angle, GradientMode mode);
    void WriteShading(const PdfShading& shading);
    void PlaceImage(const std::string& name, const Rect& rect, int rotation);

    void WriteTextBackground(const TextRun& run, char last);
    void WriteTextPosition(const TextRun& run);
    void WriteSpacedText(std::string_view text, std::span<const int> advances);
    void WriteTextLine(const TextRun& run, int position, int thickness);

    PdfFile file;
    PdfFonts fonts{file};
    PdfHatches hatches{file};
    PdfImages images{file};
    Size pageSize;
    PdfText content;
    Written written;
    std::optional<Point> currentPoint;
};

}
