// The Rdi functions that measure and draw. They convert and measure in a way of their own, on which the widths of all
// stored layouts rely.
#include "core/Folders.h"
#include "image/RasterImage.h"
#include "report/drawing/TextLayout.h"
#include "report/entities/ReportShapes.h"
#include "report/Rdi.h"
#include "report/StyledObjects.h"

using enum PositionCode;

namespace {

PageRect Pixels(const PageRect& edges)
{
    const auto pixel = [](int position) { return Bounded(qint64(position) * dpi / 254 + 1); };
    return {pixel(edges.left), pixel(edges.top), pixel(edges.right), pixel(edges.bottom)};
}

Stroke PenOf(const CArvContext& style)
{
    return {true, std::max(Bounded(style.penSize) * dpi / 254, 1), style.penStyle, style.penColor};
}

/// Two corners whose codes are resolved. The second may still be free, or a size.
struct Corners {
    Corners(RdiDoc doc, Position x1, Position y1, Position x2, Position y2)
        : x1(Bounded(RdiGet(doc, x1))), y1(Bounded(RdiGet(doc, y1))), x2(RdiGet(doc, x2)), y2(RdiGet(doc, y2))
    {}
    bool IsFree() const { return x2 == int(FREE) || y2 == int(FREE); }
    PageRect Edges(QSize content = {0, 0}) const
    {
        return {x1, y1, Edge(x1, x2, content.width()), Edge(y1, y2, content.height())};
    }
    static int Edge(int from, int to, int content)
    {
        return Bounded(to == int(FREE) ? from + content : to < 0 ? from - to : to);
    }

    int x1, y1, x2, y2;
};

QSize Measure(RdiDoc doc, const QString& text, QSize around)
{
    const QSize pixels = TextLook(doc->style.font, PointsToPixels(doc->style.font.size)).Extent(text);
    const QSize size = QSize(pixels.width() * 274 / dpi, pixels.height() * 274 / dpi) + 2 * around;
    doc->SetProperty(RENDERWIDTH, size.width());
    doc->SetProperty(RENDERHEIGHT, size.height());
    return size;
}

// A text at the top of a given place needs no measure, and leaves the last one.
QSize MeasureFor(RdiDoc doc, bool isFree, const QString& text, QSize around = {0, 0})
{
    return isFree || doc->style.verticalAlign != 'T' ? Measure(doc, text, around) : QSize(0, 0);
}

int SetLast(RdiDoc doc, const PageRect& edges)
{
    doc->SetProperty(LEFT, edges.left);
    doc->SetProperty(TOP, edges.top);
    doc->SetProperty(RIGHT, edges.right);
    doc->SetProperty(BOTTOM, edges.bottom);
    return edges.bottom;
}

void Add(RdiDoc doc, std::unique_ptr<CDiagramEntity> object, const PageRect& edges)
{
    object->SetRectFromCorners(Pixels(edges));
    object->section = doc->style.section;
    doc->AddObject(std::move(object));
}

// The label begins where its text does.
PageRect AddLabel(RdiDoc doc, PageRect edges, const QString& text, int textHeight)
{
    const int spare = std::max(edges.Height() - textHeight, 0);
    if (doc->style.verticalAlign == 'C') edges.top += (spare + 1) / 2;
    if (doc->style.verticalAlign == 'B') edges.top += spare;
    auto label = LabelInStyle(doc->style);
    label->SetText(text);
    label->SetRect(Pixels(edges));
    doc->AddObject(std::move(label));
    return edges;
}

void AddBox(RdiDoc doc, const PageRect& edges)
{
    auto box = std::make_unique<CReportEntityBox>();
    box->border = PenOf(doc->style);
    box->fill = {doc->style.background.color != paperWhite, doc->style.background.color};
    Add(doc, std::move(box), edges);
}

}

QSize RdiRenderWrite(RdiDoc doc, const StyledText& text)
{
    if (!doc) return {0, 0};
    const StyleScope scope(doc->style, text.style);
    return Measure(doc, text.text, {0, 0});
}

QSize RdiRenderWriteBox(RdiDoc doc, const StyledText& text)
{
    if (!doc) return {0, 0};
    const StyleScope scope(doc->style, text.style);
    return Measure(doc, text.text, doc->style.borderSpacing);
}

int RdiWrite(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const StyledText& text)
{
    if (!doc) return 0;
    const StyleScope scope(doc->style, text.style);
    const Corners corners(doc, x1, y1, x2, y2);
    const QSize size = MeasureFor(doc, corners.IsFree(), text.text);
    return SetLast(doc, AddLabel(doc, corners.Edges(size), text.text, size.height()));
}

int RdiWriteBox(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const StyledText& text)
{
    if (!doc) return 0;
    const StyleScope scope(doc->style, text.style);
    const Corners corners(doc, x1, y1, x2, y2);
    const QSize spacing = doc->style.borderSpacing;
    const PageRect frame = corners.Edges(MeasureFor(doc, corners.IsFree(), text.text, spacing));
    AddBox(doc, frame);
    AddLabel(
        doc, frame.Shrunk(spacing.width(), spacing.height()), text.text, MeasureFor(doc, false, text.text).height());
    return SetLast(doc, frame);
}

void RdiBox(RdiDoc doc, Position x1, Position y1, Position x2, Position y2)
{
    if (!doc) return;
    const PageRect edges = Corners(doc, x1, y1, x2, y2).Edges();
    AddBox(doc, edges);
    SetLast(doc, edges);
}

void RdiLine(RdiDoc doc, Position x1, Position y1, Position x2, Position y2)
{
    if (!doc) return;
    const auto orTop = [&](Position y) { return RdiGet(doc, y) == int(FREE) ? Position(TOP) : y; };
    const PageRect ends = Corners(doc, x1, orTop(y1), x2, orTop(y2)).Edges();
    auto line = std::make_unique<CReportEntityLine>();
    line->pen = PenOf(doc->style);
    Add(doc, std::move(line), ends);
    SetLast(doc, ends);
}

int RdiPicture(RdiDoc doc, Position x1, Position y1, Position x2, Position y2, const QString& file)
{
    if (!doc) return 0;
    const Corners corners(doc, x1, y1, x2, y2);
    const QSize pixels = corners.IsFree() ? CRasterImage::ReadSize(FindFile(file)) : QSize();
    const int height =
        pixels.width() < 1 ? 100 : Bounded(qint64(corners.Edges().Width()) * pixels.height() / pixels.width());
    const PageRect edges = corners.Edges({0, height});
    auto picture = PictureInStyle(doc->style, file);
    picture->dockable = doc->style.section == "LOGO";
    Add(doc, std::move(picture), edges);
    return edges.bottom;
}
