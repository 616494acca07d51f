#include "pagelib/devices/pdf/DalPDFDocument.h"
#include "pagelib/devices/Gradient.h"
#include "pagelib/devices/pdf/PdfCurves.h"
#include "pagelib/devices/pictures/Image.h"

namespace tyx {

namespace {

using Components = PdfText::Components;

void WriteDashes(PdfText& out, PenStyle style, int width)
{
    const int64_t dash = std::max<int64_t>(2 * int64_t(width), 1); // a dot is a dash of no length with round ends
    out << '[';
    switch (style) {
    case PenStyle::Dash: out << dash; break;
    case PenStyle::Dot: out << "0 " << dash; break;
    case PenStyle::DashDot: out << dash << ' ' << dash << " 0 " << dash; break;
    case PenStyle::DashDotDot: out << dash << ' ' << dash << " 0 " << dash << " 0 " << dash; break;
    default: break;
    }
    out << "] 0 d\n";
}

const char* PaintOperator(bool fill, bool stroke) { return fill ? (stroke ? "b " : "f ") : (stroke ? "s " : "n "); }

}

DalPDFDocument::DalPDFDocument(RfwStream& stream, PdfSettings settings)
    : DalBaseImpl(pdfDpi, pdfDpi), file(stream, std::move(settings))
{}

// ---- Pages

void DalPDFDocument::StartPage(Size size)
{
    constexpr int unitsPerPdfUnit = unitsPerInch / pdfDpi;
    EndPage();
    file.StartPage(size);
    pageSize = {size.width / unitsPerPdfUnit, size.height / unitsPerPdfUnit};
    written = {};
    content.Line(pointsPerPdfUnit, "0 0", pointsPerPdfUnit, "1 1 cm\n1 j 1 J");
}

// The page's height is a whole number of points, and the content is moved by one.
Point DalPDFDocument::GetPaperCorner() const
{
    const int height = MulDiv(pageSize.height, 72, pdfDpi);
    return {-MulDiv(1, pdfDpi, 72), pageSize.height - MulDiv(height - 1, pdfDpi, 72)};
}

void DalPDFDocument::EndPage()
{
    if (!content.bytes.empty()) file.EndPage(content.bytes);
    content.bytes.clear();
}

void DalPDFDocument::EndDocument()
{
    EndPage();
    fonts.PrepareFiles();
    file.End();
}

DalPDFOutlineItem* DalPDFDocument::AddOutlineItem(
    DalPDFOutlineItem* parent, const PdfBookmark& bookmark, const Rect& rect)
{
    const auto points = [](int64_t length) { return int(length * 72 / pdfDpi); };
    const auto [left, top, right, bottom] = ToPdf(rect);
    return &file.AddOutlineItem(parent, bookmark, {points(left), points(top), points(right), points(bottom)});
}

Rect DalPDFDocument::ToPdf(const Rect& rect) const
{
    return {rect.left, ToPdf(rect.TopLeft()).y, rect.right, ToPdf(rect.BottomRight()).y};
}

// ---- State

void DalPDFDocument::UsePen()
{
    const DalPen& pen = state.pen;
    if (state.NoStroke() || written.pen == pen) return;
    content.Line(std::max(pen.width, 0), "w");
    WriteDashes(content, pen.style, pen.width);
    if (!written.pen || written.pen->color != pen.color) content.Line(Components{pen.color}, "RG");
    written.pen = pen;
}

void DalPDFDocument::UseBrush(const DalBrush& brush)
{
    if (brush.style == BrushStyle::Solid) UseFillColor(brush.color);
    if (brush.style != BrushStyle::Hatched) return;
    hatches.Select(brush.hatch, brush.color, content);
    written.fillColor.reset();
}

void DalPDFDocument::UseFillColor(Color color)
{
    if (written.fillColor != color) content.Line(Components{color}, "rg");
    written.fillColor = color;
}

void DalPDFDocument::Isolated(const Writing& write)
{
    const Written before = written;
    content.Line("q");
    write();
    content.Line("Q");
    written = before;
}

// ---- Lines

void DalPDFDocument::WritePoints(std::span<const Point> points)
{
    for (const Point& point : points) content.Line(ToPdf(point), &point == points.data() ? 'm' : 'l');
}

void DalPDFDocument::Stroke() { content.Line(state.NoStroke() ? "n " : "S "); }

void DalPDFDocument::LineTo(Point point)
{
    if (!currentPoint) return;
    Polyline(std::array{*currentPoint, point});
    currentPoint = point;
}

void DalPDFDocument::Polyline(std::span<const Point> points)
{
    if (points.size() < 2) return;
    UsePen();
    WritePoints(points);
    Stroke();
}

void DalPDFDocument::Arc(const Rect& box, Point start, Point end)
{
    UsePen();
    Isolated([&] {
        WriteArc(content, ToPdfInside(box), ToPdf(start), ToPdf(end));
        Stroke();
    });
}

// ---- Shapes

void DalPDFDocument::WriteRectangle(const Rect& converted)
{
    content.Line(converted.TopLeft(), converted.Width(), converted.Height(), "re");
}

void DalPDFDocument::PaintShape(const std::function<void(bool fill, bool stroke)>& write)
{
    UseBrush(state.brush);
    UsePen();
    if (state.brush.style == BrushStyle::Hatched && state.bkMode == BkMode::Opaque) {
        Isolated([&] {
            UseFillColor(state.bkColor);
            write(true, false);
        });
    }
    write(!state.NoFill(), !state.NoStroke());
}

void DalPDFDocument::PaintCurves(const Writing& writePath)
{
    PaintShape([&](bool fill, bool stroke) {
        Isolated([&] {
            writePath();
            content.Line(PaintOperator(fill, stroke));
        });
    });
}

void DalPDFDocument::Rectangle(const Rect& rect)
{
    PaintShape([&](bool fill, bool stroke) {
        WriteRectangle(ToPdfInside(rect));
        content.Line(PaintOperator(fill, stroke));
    });
}

void DalPDFDocument::RoundRect(const Rect& rect, int cornerWidth, int cornerHeight)
{
    if (cornerWidth == 0 && cornerHeight == 0) return Rectangle(rect);
    PaintCurves([&] { WriteRoundRect(content, ToPdf(rect), cornerWidth, cornerHeight); });
}

void DalPDFDocument::Ellipse(const Rect& box)
{
    PaintCurves([&] { WriteEllipse(content, ToPdf(box)); });
}

void DalPDFDocument::Polygon(std::span<const Point> points)
{
    if (points.size() < 2) return;
    PaintShape([&](bool fill, bool stroke) {
        WritePoints(points);
        content << "h \n" << (fill ? (stroke ? 'B' : 'f') : (stroke ? 'S' : 'n')) << '\n';
    });
}

void DalPDFDocument::Pie(const Rect& box, Point start, Point end)
{
    PaintCurves([&] { WritePie(content, ToPdf(box), ToPdf(start), ToPdf(end)); });
}

void DalPDFDocument::PieEdge(const Rect& box, Point start, Point end, int depth)
{
    PdfText path;
    WritePieEdge(path, ToPdf(box), ToPdf(start), ToPdf(end), depth);
    if (!path.bytes.empty()) PaintCurves([&] { content << path.bytes; });
}

void DalPDFDocument::FillRect(const Rect& rect, const DalBrush& brush)
{
    if (brush.style == BrushStyle::Hatched && state.bkMode == BkMode::Opaque)
        FillRect(rect, DalBrush::Solid(state.bkColor));
    UseBrush(brush);
    WriteRectangle(ToPdfInside(rect));
    content.Line(brush.style == BrushStyle::Hollow ? 'n' : 'f');
}

void DalPDFDocument::FillRects(std::span<const Rect> rects, Color color)
{
    UseFillColor(color);
    for (const Rect& rect : rects) {
        WriteRectangle(ToPdf(rect));
        content.Line('f'); // each by itself: only then do readers fit its edges to their pixels
    }
}

// ---- Pictures

void DalPDFDocument::DrawBitmap(const Rect& rect, const BitmapMaker& make) { PlaceImage(images.Add(make), rect, 0); }

bool DalPDFDocument::DrawPicture(const Rect& rect, const DalPicture& picture)
{
    PlaceImage(images.Use(picture), rect, picture.image->request.rotation);
    return true;
}

// An image grows from its lower left corner, which each quarter turn takes to the next corner of the rectangle.
void DalPDFDocument::PlaceImage(const std::string& name, const Rect& rect, int rotation)
{
    const Point corners[] = {{rect.left, rect.bottom}, rect.TopLeft(), {rect.right, rect.top}, rect.BottomRight()};
    constexpr int cosines[] = {1, 0, -1, 0}, sines[] = {0, -1, 0, 1};
    const int quarters = rotation / 900 & 3;
    const Point anchor = ToPdf(corners[quarters]);
    const Size size = quarters % 2 ? Size{rect.Height(), rect.Width()} : Size{rect.Width(), rect.Height()};
    const auto fixed = [](int value) { return PdfText::Fixed{double(value), 4}; };
    Isolated([&] {
        if (const int cosine = cosines[quarters], sine = sines[quarters]; quarters) {
            content.Line("1 0 0 1", anchor, "cm");
            content.Line(fixed(cosine), fixed(sine), fixed(-sine), fixed(cosine), "0 0 cm");
        }
        content.Line(size.width, "0 0", size.height, quarters ? Point() : anchor, "cm");
        content << '/' << name << " Do\n";
    });
}

// ---- Shadows

void DalPDFDocument::ExcludeFromClip(const Writing& writePath)
{
    content.Line("0.00 0.00", pageSize.width, pageSize.height, "re");
    writePath();
    content.Line("W* n \n0.00", pageSize.height, pageSize.width, -pageSize.height, "re\nW n ");
}

void DalPDFDocument::DrawRectShadow(const Rect& object, const Rect& shadow, int cornerWidth, int cornerHeight)
{
    UseBrush(state.brush);
    UsePen();
    Isolated([&] {
        ExcludeFromClip([&] { WriteRoundRect(content, ToPdf(object), cornerWidth, cornerHeight); });
        WriteRoundRect(content, ToPdf(shadow), cornerWidth, cornerHeight);
        content.Line(state.NoStroke() ? "f* " : "b* ");
    });
}

void DalPDFDocument::DrawEllipseShadow(const Rect& object, const Rect& shadow)
{
    UseBrush(state.brush);
    Isolated([&] {
        ExcludeFromClip([&] { WriteEllipse(content, ToPdf(object)); });
        WriteEllipse(content, ToPdf(shadow));
        content.Line("f* ");
    });
}

// ---- Gradients

void DalPDFDocument::FillRoundRectGradient(const Rect& rect, int cornerWidth, int cornerHeight, const DalGradient& fill)
{
    Isolated([&] {
        WriteRoundRect(content, ToPdf(rect), cornerWidth, cornerHeight);
        content.Line("W* n ");
        if (!fill.HasMiddleColor()) return ShadingFill(rect, fill.startColor, fill.endColor, fill.angle, fill.mode);
        const auto [first, second] = SplitAtMiddleColor(rect, fill);
        // The first goes on beneath the second, or a screen would show a gap between them.
        Isolated([&] {
            WriteRectangle(ToPdfInside(rect));
            WriteShading({ToPdfInside(first), fill.startColor, fill.middleColor, fill.angle});
        });
        ShadingFill(second, fill.middleColor, fill.endColor, fill.angle, fill.mode);
    });
}

void DalPDFDocument::FillEllipseGradient(const Rect& box, const DalGradient& fill)
{
    Isolated([&] {
        WriteEllipse(content, ToPdf(box));
        content.Line("W* n ");
        FillRectGradient(box, fill);
    });
}

void DalPDFDocument::ShadingFill(const Rect& rect, Color from, Color to, int angle, GradientMode mode)
{
    const Rect area = ToPdfInside(rect);
    const auto [left, top, right, bottom] = area;
    const Point centre = area.Centre();
    const auto half = [&](const Rect& halfArea, int inwards) {
        Isolated([&] {
            WriteRectangle(halfArea);
            WriteShading({halfArea, from, to, inwards});
        });
    };
    const auto triangle = [&](Point corner, Point next, const Rect& halfArea, int inwards) {
        Isolated([&] {
            content.Line(centre, 'm', corner, 'l', next, "l h");
            WriteShading({halfArea, from, to, inwards});
        });
    };
    Isolated([&] {
        if (mode == GradientMode::Rectangular) {
            // The second two lie on the first, or a screen would show gaps along the diagonals.
            half({left, top, right, centre.y}, 0);
            half({left, centre.y, right, bottom}, 1800);
            triangle({right, top}, {right, bottom}, {centre.x, top, right, bottom}, 900);
            triangle({left, bottom}, {left, top}, {left, top, centre.x, bottom}, 2700);
        } else if (mode == GradientMode::Linear || mode == GradientMode::Elliptic) {
            WriteRectangle(area);
            WriteShading({area, from, to, angle, mode == GradientMode::Elliptic});
        }
    });
}

void DalPDFDocument::WriteShading(const PdfShading& shading)
{
    const std::string name = file.NewName("S");
    file.AddToPage(std::make_unique<DalPDFShadingResource>(name, shading));
    content << "W n\n/" << name << " sh\n";
}

}
