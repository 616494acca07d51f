#include "pagelib/export/odt/OdtFormat.h"
#include "pagelib/core/objects/Bar2DBase.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/objects/VUdo.h"
#include "pagelib/export/ExportContext.h"
#include "pagelib/export/odt/OdtText.h"
#include "pagelib/export/TextLines.h"

namespace tyx {

namespace {

using enum PictureType;
constexpr PictureType copiedTypes[] = {Wmf, Emf, Tiff, Gif, Pcx, Jpeg, Png, Pbm, PhotoCd, Pgm, Ppm, Psd, Xbm, Xpm};

OdtNode& SetTopEdge(OdtNode& shape, const Rect& rect)
{
    return Set(shape,
        {{"svg:x", Centimetres(rect.left)},
            {"svg:y", Centimetres(rect.top)},
            {"svg:width", Centimetres(rect.Width())}});
}

OdtNode& SetRect(OdtNode& shape, const Rect& rect)
{
    return SetTopEdge(shape, rect).SetAttribute("svg:height", Centimetres(rect.Height()));
}

void SetPoints(OdtNode& shape, std::span<const Point> points)
{
    const auto [left, right] = std::ranges::minmax(points, {}, &Point::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &Point::y);
    const Rect box{left.x, top.y, right.x, bottom.y};
    const auto thousandths = [](int length) { return std::to_string(length / (unitsPerCentimetre / 1000)); };
    std::string list;
    for (const auto [x, y] : points)
        list += thousandths(Minus(x, box.left)) + ',' + thousandths(Minus(y, box.top)) + ' ';
    const std::string viewBox = std::string("0 0 ") + thousandths(box.Width()) + ' ' + thousandths(box.Height());
    Set(SetRect(shape, box), {{"svg:viewBox", viewBox}, {"draw:points", list}});
}

void AddPieGeometry(OdtNode& shape, VPie::Angles angles)
{
    constexpr std::string_view formulas[] = {"10800*cos($0 *(pi/180))",
        "?f0 +10800",
        "10800*sin($0 *(pi/180))",
        "?f2 +10800",
        "10800*cos($1 *(pi/180))",
        "?f4 +10800",
        "10800*sin($1 *(pi/180))",
        "?f6 +10800"};
    const bool isSliver = angles.begin < angles.end && angles.begin / 10 == angles.end / 10; // equal ones fill it all
    const auto fromThreeOClock = [&](int angle) {
        return std::string(isSliver ? XmlNumber(angle / 10.0 - 90, 1) : XmlNumber(angle / 10 - 90));
    };
    OdtNode& geometry = AddInline(shape,
        "draw:enhanced-geometry",
        {{"draw:glue-point-type", "segments"},
            {"draw:type", "UserdefindedPie"},
            {"draw:modifiers", fromThreeOClock(angles.end) + ' ' + fromThreeOClock(angles.begin)},
            {"draw:enhanced-path", "V 0 0 21600 21600 ?f5 ?f7 ?f1 ?f3 L 10800 10800 Z N"}});
    for (unsigned number = 0; const std::string_view formula : formulas)
        AddInline(geometry, "draw:equation", {{"draw:name", Numbered("f", number++)}, {"draw:formula", formula}});
    for (const char* position : {"10800 $0", "10800 $1"})
        AddInline(geometry,
            "draw:handle",
            {{"draw:handle-position", position},
                {"draw:handle-polar", "10800 10800"},
                {"draw:handle-radius-range-minimum", "10800"},
                {"draw:handle-radius-range-maximum", "10800"}});
}

bool IsDecorated(const Frame& frame)
{
    return frame.fill.mode > BkgMode::Transparent || frame.fill.hatchStyle >= 0 || frame.cornerRadius > 0;
}

class CExportContextOdt : public CExportContext {
public:
    CExportContextOdt(RfwStream& stream, DocData& document)
        : CExportContext(stream, document), package(stream), styles(package, document.exportOptions.odt, objectNumber)
    {}

private:
    void BeginDocument() override {}
    void BeginPage(bool isLast) override;
    void EndPage(bool) override { package.AddPage(*page); }
    void EndDocument() override { package.Complete(); }

    void ExportLine(const Line& line) override;
    void ExportPolyLine(const PolyLine& line) override;
    void ExportPolygon(const VPolygon& polygon) override;
    void ExportFrame(const Frame& frame) override;
    void ExportEllipse(const VEllipse& ellipse) override;
    void ExportPie(const VPie& pie) override;
    void ExportText(const Text& text) override;
    void ExportRichText(const VRTF& text) override;
    void ExportPicture(const CTyxPicture& picture) override;
    void ExportChart(const VChart& chart) override { ExportAsPicture(chart); }
    void ExportUdo(const VUdo& object) override { ExportAsPicture(object); }
    void ExportBarcode(const Barcode& barcode) override { ExportAsPicture(barcode); }
    void ExportBarcode2D(const Bar2DBase& symbol) override { ExportAsPicture(symbol); }
    void ExportObject(const TyxObject&) override { ++objectNumber; }
    void ExportAsPicture(const TyxObject& object);

    bool Begins(const TyxObject& object); // gives it its number, if it is to be seen
    OdtNode& AddShape(OdtNode& parent, std::string_view name, std::string_view style);
    OdtNode& AddFilledShape(std::string_view name, const Frame& frame);
    OdtNode& AddRect(const Frame& frame);
    OdtNode& AddBoxFor(const Text& text);
    void AddTurnedLines(const Text& text, std::span<const TextLines::Line> lines);
    OdtNode& AddTextBox(const Rect& wanted, const FrameLook& look);
    void AddPictureFrame(const Rect& rect, const FrameLook& look, const std::string& reference);
    std::string AddFillPicture(const Frame& frame);

    OdtPackage package;
    unsigned objectNumber = 0;
    OdtStyleCache styles;
    WrittenPictures pictures;
    TextLines textLines{formatter.GetLayoutDpi()};
    std::optional<CCompactXMLDocument> pageTree;
    OdtNode* page = nullptr; // its paragraph
};

void CExportContextOdt::BeginPage(bool)
{
    const std::string& style = styles.GetPageStyle(document.layout.GetPage(), document.layout.GetPageNumber());
    page = &Add(pageTree.emplace(), "text:p", {{"text:style-name", style}});
}

bool CExportContextOdt::Begins(const TyxObject& object)
{
    if (!IsShown(object)) return false;
    ++objectNumber;
    return true;
}

// ---- Shapes

OdtNode& CExportContextOdt::AddShape(OdtNode& parent, std::string_view name, std::string_view style)
{
    return AddInline(parent,
        name,
        {{"draw:style-name", style}, {"text:anchor-type", "paragraph"}, {"draw:z-index", XmlNumber(objectNumber)}});
}

void CExportContextOdt::ExportLine(const Line& line)
{
    if (!Begins(line)) return;
    Set(AddShape(*page, "draw:line", styles.GetPenStyle(line.pen)),
        {{"svg:x1", Centimetres(line.from.x)},
            {"svg:y1", Centimetres(line.from.y)},
            {"svg:x2", Centimetres(line.to.x)},
            {"svg:y2", Centimetres(line.to.y)}});
}

void CExportContextOdt::ExportPolyLine(const PolyLine& line)
{
    if (!Begins(line)) return;
    const std::string& style = styles.GetPenStyle(line.pen);
    OdtNode& group = AddShape(*page, "draw:g", style);
    for (const auto& run : line.GetRuns()) SetPoints(AddShape(group, "draw:polyline", style), run);
}

void CExportContextOdt::ExportPolygon(const VPolygon& polygon)
{
    if (!Begins(polygon)) return;
    const std::string& style = styles.GetPolygonStyle(polygon.pen, polygon.fill);
    for (const auto& run : polygon.GetRuns()) SetPoints(AddShape(*page, "draw:polygon", style), run);
}

void CExportContextOdt::ExportFrame(const Frame& frame)
{
    if (Begins(frame)) AddRect(frame);
}

void CExportContextOdt::ExportEllipse(const VEllipse& ellipse)
{
    if (Begins(ellipse)) AddFilledShape("draw:ellipse", ellipse);
}

void CExportContextOdt::ExportPie(const VPie& pie)
{
    if (Begins(pie)) AddPieGeometry(AddFilledShape("draw:custom-shape", pie), pie.GetAngles());
}

OdtNode& CExportContextOdt::AddFilledShape(std::string_view name, const Frame& frame)
{
    const std::string& style = styles.GetFrameStyle(FrameLook::Of(frame), [&] { return AddFillPicture(frame); });
    return SetRect(AddShape(*page, name, style), frame.rect.Normalized());
}

OdtNode& CExportContextOdt::AddRect(const Frame& frame)
{
    OdtNode& shape = AddFilledShape("draw:rect", frame);
    return frame.cornerRadius > 0 ? shape.SetAttribute("draw:corner-radius", Centimetres(frame.cornerRadius)) : shape;
}

// ---- Texts

void CExportContextOdt::ExportText(const Text& text)
{
    if (text.font.rotation == 1800) return ExportAsPicture(text);
    if (!Begins(text)) return;
    if (IsSideways(text.font.rotation))
        if (const auto& lines = textLines.Break(text); lines.size() > 1) return AddTurnedLines(text, lines);
    WriteTextParagraphs(text, text.text, AddBoxFor(text), styles);
}

OdtNode& CExportContextOdt::AddBoxFor(const Text& text)
{
    if (!IsDecorated(text)) return AddTextBox(text.rect, FrameLook::Of(text));
    if (text.font.rotation == 0) return AddRect(text);
    ExportFrame(text); // the text of a shape cannot be turned
    return AddTextBox(text.rect, {});
}

// A word processor does not wrap turned characters: their one box would grow until it leaves the page.
void CExportContextOdt::AddTurnedLines(const Text& text, std::span<const TextLines::Line> lines)
{
    if (text.HasVisibleFrame()) AddRect(text);
    const Rect area = text.GetTextRect();
    const int lineHeight = textLines.GetLineHeight();
    for (std::int64_t passed = 0; const auto [line, width] : lines) {
        const int free = std::max(Minus(area.Height(), width), 0);
        const int indent = text.alignment == Alignment::Right    ? free
                           : text.alignment == Alignment::Center ? free / 2
                                                                 : 0;
        const Point corner = text.font.rotation == 900
                                 ? Point{Minus(area.right, passed + lineHeight), Plus(area.top, indent)}
                                 : Point{Plus(area.left, passed), Plus(area.top, free - indent)};
        ++objectNumber;
        WriteTextParagraphs(
            text, line, AddTextBox(Rect{0, 0, lineHeight, width}.Moved(corner.x, corner.y), {}), styles);
        passed += lineHeight;
    }
}

void CExportContextOdt::ExportRichText(const VRTF& text)
{
    if (Begins(text))
        WriteRichParagraphs(text, formatter.GetLayoutDpi(), AddTextBox(text.rect, FrameLook::Of(text)), styles);
}

OdtNode& CExportContextOdt::AddTextBox(const Rect& wanted, const FrameLook& look)
{
    // One that reaches below its page, or grows beyond it, would be moved to the next.
    const int pageBottom = document.layout.GetPage().size.height;
    Rect rect = wanted.Normalized();
    const bool mayGrow = document.exportOptions.odt.autoTextboxHeight && rect.bottom <= pageBottom;
    rect.bottom = std::max(std::min(rect.bottom, pageBottom), rect.top);
    OdtNode& frame = SetTopEdge(AddShape(*page, "draw:frame", styles.GetTextFrameStyle(look)), rect);
    OdtNode& box = AddInline(frame.SetAttribute("draw:name", Numbered("Textbox", objectNumber)), "draw:text-box");
    const std::string height = Centimetres(rect.Height());
    if (mayGrow) box.SetAttribute("fo:min-height", height);
    else frame.SetAttribute("svg:height", height);
    return box;
}

// ---- Pictures

void CExportContextOdt::ExportPicture(const CTyxPicture& picture)
{
    if (!Begins(picture) || !picture.image) return;
    const auto add = [&] { return package.AddPicture(PictureFile::For(picture, copiedTypes, document.exportOptions)); };
    AddPictureFrame(picture.rect.Normalized(), FrameLook::Of(picture), pictures.NameOf(picture, add));
}

void CExportContextOdt::ExportAsPicture(const TyxObject& object)
{
    if (!Begins(object)) return;
    const Rect rect = GetRenderedRect(object); // a host may remove what it paints
    AddPictureFrame(rect, {}, package.AddPicture({RenderObjectToPng(object)}));
}

void CExportContextOdt::AddPictureFrame(const Rect& rect, const FrameLook& look, const std::string& reference)
{
    if (reference.empty()) return;
    OdtNode& frame = SetRect(AddShape(*page, "draw:frame", styles.GetPictureStyle(look)), rect);
    LinkPicture(
        AddInline(frame.SetAttribute("draw:name", Numbered("Graphics", objectNumber)), "draw:image"), reference);
}

// The shape cuts its outline out of this picture, and draws its pen and shadow itself.
std::string CExportContextOdt::AddFillPicture(const Frame& frame)
{
    Frame fill(document, {});
    const Size paper = document.layout.GetPage().size;
    fill.rect = {0,
        0,
        std::min(frame.rect.Normalized().Width(), paper.width),
        std::min(frame.rect.Normalized().Height(), paper.height)};
    fill.flags = fill.pen.size = fill.cornerRadius = 0;
    fill.fill = frame.fill;
    fill.middleColor = frame.middleColor;
    fill.middle = frame.middle;
    fill.gradientRotation = frame.gradientRotation;
    return package.AddPicture({RenderObjectToPng(fill)});
}

}

TyxError WriteOdt(DocData& document, RfwStream& target, PageRange range)
{
    return CExportContextOdt(target, document).ExportPageRange(range);
}

}
