#include "editions/reports/Cells.h"
#include "report/drawing/PictureFile.h"
#include "report/drawing/TextLayout.h"
#include "report/entities/ReportShapes.h"
#include "report/StyledObjects.h"
#include <cmath>

// ---- Fonts

static TextLook LookOf(const ReportFont& font) { return {font, PointsToPixels(font.size)}; }

BandFont::BandFont(const QString& style)
{
    CArvContext context;
    context.Apply(style);
    font = context.font;
    align = context.align;
    isFramed = context.borders != 0;
}

BandFont BandFont::Bold(bool on) const
{
    BandFont other = *this;
    other.font.bold = on;
    return other;
}

BandFont BandFont::Unframed() const
{
    BandFont other = *this;
    other.isFramed = false;
    return other;
}

BandFont BandFont::Resized(int points) const
{
    BandFont other = *this;
    other.font.size = std::max(font.size + points, 2);
    return other;
}

int BandFont::Height() const { return LookOf(font).LineHeight() * 274 / dpi; } // as RdiRenderWrite gives it

// With the pixel that the rounding of two edges may take.
int BandFont::Width(const QString& text) const
{
    return Rounded((std::ceil(LookOf(font).Width(text)) + 1) * 254 / dpi);
}

// A name or a club shrinks down to 7 points before it is broken; a crew hardly does.
static bool StaysOnOneLine(const BandFont& font, const QString& text, int width, bool mayShrink)
{
    if (!mayShrink) return font.Width(text) <= width;
    const bool isCrew = text.left(text.size() - 1).contains('/');
    return font.Width(text) * (isCrew ? 0.9 : std::clamp(7.0 / font.font.size, 0.7, 0.9)) <= width;
}

// Lines that end with the first separator; those that are still too long are broken at the next ones.
static QStringList Broken(const BandFont& font, const QString& text, int width, QStringView separators, bool mayShrink)
{
    if (separators.isEmpty() || StaysOnOneLine(font, text, width, mayShrink)) return {text};
    QStringList packed;
    for (qsizetype start = 0, end = 0; start < text.size(); start = end) {
        end = text.indexOf(separators[0], start) + 1;
        if (end == 0) end = text.size();
        const QString piece = text.sliced(start, end - start);
        if (packed.isEmpty() || font.Width((packed.last() + piece).trimmed()) > width) packed << piece;
        else packed.last() += piece;
    }
    QStringList lines;
    for (QString line : packed) {
        line = line.trimmed();
        const QString name = line.endsWith('/') ? line.chopped(1).trimmed() : line;
        if (font.Width(line) > width && font.Width(name) <= width) line = name; // the stroke would stand alone below
        lines << Broken(font, line, width, separators.sliced(1), mayShrink);
    }
    return lines;
}

CellLines BandFont::Lines(const QString& text, int width, bool mayShrink) const
{
    constexpr int aboutMostLines = 10; // a row has to fit on a page
    if (StaysOnOneLine(*this, text, width, mayShrink)) return {{text}};
    return {Broken(*this, text, std::max(width, Width(text) / aboutMostLines), u"/ -", mayShrink), text};
}

BandFont BandFont::ForAll(const QStringList& texts, int width) const
{
    constexpr int stillEasy = 1, least = 6;
    const auto mostFit = [&](const BandFont& tried) {
        return std::ranges::count_if(texts, [&](const QString& text) { return tried.Width(text) > width; }) <=
               texts.size() / 10;
    };
    const auto allFitBroken = [&](const BandFont& tried) {
        return std::ranges::all_of(texts, [&](const QString& text) {
            return std::ranges::all_of(
                tried.Lines(text, width, false).lines, [&](const QString& line) { return tried.Width(line) <= width; });
        });
    };
    int smaller = 0;
    while (smaller < stillEasy && !mostFit(Resized(-smaller))) ++smaller;
    if (!mostFit(Resized(-smaller))) smaller = 0; // many go on below in any case
    while (font.size - smaller > least && !allFitBroken(Resized(-smaller))) ++smaller;
    return Resized(-smaller);
}

char AlignOf(const QString& justification) { return BandFont(justification).align; }

// ---- Objects

static void Add(RdiDoc doc, std::unique_ptr<CDiagramEntity> object, const PageRect& place)
{
    object->SetRectFromCorners(
        {doc->ToPixels(place.left), doc->ToPixels(place.top), doc->ToPixels(place.right), doc->ToPixels(place.bottom)});
    doc->AddObject(std::move(object));
}

CReportEntityLabel& WriteCell(RdiDoc doc, const PageRect& place, const BandFont& font, char align, const QString& text)
{
    CArvContext style;
    style.font = font.font;
    style.align = align;
    style.section = doc->style.section;
    auto label = LabelInStyle(style);
    label->alignment |= TextAlign::VCenter;
    label->SetText(QString(text).replace('\n', ' '));
    CReportEntityLabel& written = *label;
    Add(doc, std::move(label), place);
    if (font.isFramed) DrawFrame(doc, place);
    if (font.Width(text) <= place.Width() && font.Height() <= place.Height()) return written;
    const PageRect room = written.GetRect().Shrunk(written.Inset().width(), written.Inset().height());
    written.font.size = written.FitFontSize({room.Width(), room.Height()}, written.GetText());
    return written;
}

void WriteCell(RdiDoc doc, const PageRect& place, BandFont font, char align, const CellLines& cell, int count)
{
    const auto& [lines, broken] = cell;
    if (std::exchange(font.isFramed, false)) DrawFrame(doc, place);
    if (lines.size() > 1)
        font.font.size = LargestFitting(font.font.size, [&](int size) {
            const BandFont tried = font.Resized(size - font.font.size);
            return std::ranges::all_of(lines, [&](const QString& line) { return tried.Width(line) <= place.Width(); });
        });
    const auto edge = [&](int line) { return place.top + int(qint64(place.Height()) * line / count); };
    qsizetype end = 0;
    for (int line = 0; line < count; ++line) {
        const QString text = lines.value(line);
        CReportEntityLabel& label =
            WriteCell(doc, {place.left, edge(line), place.right, edge(line + 1)}, font, align, text);
        const qsizetype begin = std::max(broken.indexOf(text, end), end);
        if (line > 0 && !broken.isEmpty()) label.joint = broken.mid(end, begin - end);
        end = begin + text.size();
    }
}

int LineCount(std::span<const CellLines> cells)
{
    qsizetype count = 1;
    for (const CellLines& cell : cells) count = std::max(count, cell.lines.size());
    return int(count);
}

void DrawRule(RdiDoc doc, int left, int right, int y, ColorRef color)
{
    auto line = std::make_unique<CReportEntityLine>();
    line->pen = {.width = 1, .color = color};
    Add(doc, std::move(line), {left, y, right, y});
}

static void DrawBox(RdiDoc doc, const PageRect& place, const Stroke& border, const ShapeFill& fill)
{
    auto box = std::make_unique<CReportEntityBox>();
    box->border = border;
    box->fill = fill;
    Add(doc, std::move(box), place);
}

void DrawFrame(RdiDoc doc, const PageRect& place) { DrawBox(doc, place, {.width = 1}, {}); }
void DrawShade(RdiDoc doc, const PageRect& place) { DrawBox(doc, place, {.on = false}, {true, shadeGrey}); }

void DrawLogo(RdiDoc doc, const PageRect& place, const QString& file, char align)
{
    CArvContext style;
    style.penSize = 0;
    style.section = "LOGO";
    auto picture = PictureInStyle(style, file);
    const PictureFile* image = picture->Image(); // the page keeps it: a poster takes seconds to read
    if (!image || place.Width() < 1 || place.Height() < 1) return;
    const QSize size = image->size.scaled(place.Width(), place.Height(), Qt::KeepAspectRatio);
    const int spare = place.Width() - size.width();
    const int x = place.left + (align == 'L' ? 0 : align == 'R' ? spare : spare / 2);
    const int y = place.top + (place.Height() - size.height()) / 2;
    picture->dockable = true;
    Add(doc, std::move(picture), {x, y, x + size.width(), y + size.height()});
}
