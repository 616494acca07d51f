// The positions of a document, and the objects that are made from them and from its style.
#include "core/Folders.h"
#include "image/RasterImage.h"
#include "report/drawing/TextLayout.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "report/ReportDocument.h"
#include "report/StyledObjects.h"

using enum PositionCode;

// ---- Positions

PageMargins ReportDocument::CurrentMargins() const
{
    return FindPage(currentPage) ? FindPage(currentPage)->margins : style.margins;
}

int ReportDocument::GetProperty(Position code)
{
    if (!code.Code()) return code.Value();
    const PageMargins margins = CurrentMargins();
    const auto orElse = [](int& position, int start) { return position < 0 ? position = start : position; };
    switch (*code.Code()) {
    case LEFTMARGIN: return margins.left;
    case TOPMARGIN: return margins.top;
    case RIGHTMARGIN: return GetPageWidth() - margins.right;
    case BOTTOMMARGIN: return GetPageHeight() - margins.bottom;
    case LEFT: return orElse(last.left, margins.left);
    case TOP: return orElse(last.top, margins.top);
    case RIGHT: return orElse(last.right, GetPageWidth() - margins.right);
    case BOTTOM: return last.bottom < 0 ? int(FREE) : last.bottom;
    case XCURSOR: return orElse(cursor.rx(), margins.left);
    case YCURSOR: return orElse(cursor.ry(), margins.top);
    case RENDERWIDTH: return rendered.width();
    case RENDERHEIGHT: return rendered.height();
    case WIDTH: return last.Width();
    case HEIGHT: return last.Height();
    default: return code.Value();
    }
}

void ReportDocument::SetProperty(Position code, int value)
{
    value = Bounded(value);
    const auto setMargin = [&](int PageMargins::* side, int distance) {
        PageMargins margins = CurrentMargins();
        margins.*side = style.margins.*side = distance;
        SetPageMargins(currentPage, margins);
    };
    switch (code.Code().value_or(FREE)) {
    case LEFTMARGIN: return setMargin(&PageMargins::left, value);
    case TOPMARGIN: return setMargin(&PageMargins::top, value);
    case RIGHTMARGIN: return setMargin(&PageMargins::right, GetPageWidth() - value);
    case BOTTOMMARGIN: return setMargin(&PageMargins::bottom, GetPageHeight() - value);
    case LEFT: last.left = value; return;
    case TOP: last.top = value; return;
    case RIGHT: last.right = value; return;
    case BOTTOM: last.bottom = value; return;
    case XCURSOR: return cursor.setX(value);
    case YCURSOR: return cursor.setY(value);
    case RENDERWIDTH: return rendered.setWidth(value);
    case RENDERHEIGHT: return rendered.setHeight(value);
    default: return;
    }
}

void ReportDocument::ResetPosition()
{
    cursor = {CurrentMargins().left, CurrentMargins().top};
    last = {cursor.x(), cursor.y(), cursor.x(), cursor.y()};
}

void ReportDocument::UpdateCursor(int mode)
{
    switch (mode == CURSOR_OF_STYLE ? style.cursorMode : mode) {
    case CURSOR_LEFTTOP: cursor = {last.left, last.top}; break;
    case CURSOR_RIGHTTOP: cursor = {last.right, last.top}; break;
    case CURSOR_LEFTBOTTOM: cursor = {last.left, last.bottom}; break;
    case CURSOR_RIGHTBOTTOM: cursor = {last.right, last.bottom}; break;
    case CURSOR_NEWLN: cursor = {CurrentMargins().left, last.bottom}; break;
    }
}

ReportDocument::Place ReportDocument::Resolve(Position width, Position height, Position x, Position y)
{
    const auto start = [&](Position at, PositionCode atCursor) {
        const int value = GetProperty(at);
        return Bounded(at == MAX || value == int(FREE) ? GetProperty(atCursor) : value);
    };
    const auto size = [&](Position given, int from, PositionCode margin) -> std::optional<int> {
        const int value = given == MAX ? GetProperty(margin) - from : GetProperty(given);
        return value == int(FREE) ? std::nullopt : std::optional(Bounded(value));
    };
    const int left = start(x, XCURSOR), top = start(y, YCURSOR);
    return {left, top, size(width, left, RIGHTMARGIN), size(height, top, BOTTOMMARGIN)};
}

void ReportDocument::MovePast(const Place& place, int cursorMode)
{
    last = {place.x, place.y, place.x + *place.width, place.y + *place.height};
    UpdateCursor(cursorMode);
}

PageRect ReportDocument::PixelRect(int width, int height, int x, int y) const
{
    return {ToPixels(x), ToPixels(y), ToPixels(Bounded(qint64(x) + width)), ToPixels(Bounded(qint64(y) + height))};
}

// ---- Measuring

TextLook ReportDocument::LookAt(int size) const
{
    return {style.font, unit == UNIT_PIXEL ? size : PointsToPixels(size)};
}

QSize ReportDocument::RenderText(const StyledText& text)
{
    const StyleScope scope(style, text.style);
    const QSize pixels = LookAt(style.font.size).Extent(text.text);
    return rendered = {FromPixels(pixels.width()), FromPixels(pixels.height())};
}

int ReportDocument::FitFontSize(const StyledText& text, int width, int height)
{
    const StyleScope scope(style, text.style);
    const QString line = QString(text.text).replace('\n', ' ');
    return LargestFitting(style.font.size, [&](int size) {
        const QSize pixels = LookAt(size).Extent(line);
        return pixels.width() <= ToPixels(width) && pixels.height() <= ToPixels(height);
    });
}

static QSize RoomAround(const CArvContext& style)
{
    using enum CArvContext::Border;
    if (!style.borders) return 2 * style.spacing;
    const auto sides = [&](int first, int second) {
        return bool(style.borders & first) + bool(style.borders & second);
    };
    return {(style.borderSpacing.width() + Bounded(style.penSize)) * sides(LeftBorder, RightBorder),
        (style.borderSpacing.height() + Bounded(style.penSize)) * sides(TopBorder, BottomBorder)};
}

// The text with its spacing, and no less than what shows it whole wherever its edges are rounded to.
QSize ReportDocument::FreeSize(const QString& text, const Place& place) const
{
    const TextLook look = LookAt(style.font.size);
    const QSize inset = StyledLabel()->Inset();
    QSize pixels = TurnedExtent(look.Extent(text), style.rotation);
    if (place.width && text.contains('\n') && !style.rotation) {
        const PageRect room = PixelRect(*place.width, 0, place.x, place.y).Shrunk(inset.width(), 0);
        pixels.setHeight(
            Bounded(PlacedText(text, look, room, 0, LineBreaks::AtWords).lines.size() * look.LineHeight()));
    }
    const auto covering = [&](int length) {
        return unit == UNIT_PIXEL ? length : Bounded((length * 254LL + dpi - 1) / dpi);
    };
    const QSize needed = pixels + 2 * inset;
    const QSize size = QSize(FromPixels(pixels.width()), FromPixels(pixels.height())) + RoomAround(style);
    return size.expandedTo({covering(needed.width()), covering(needed.height())});
}

// ---- Texts

std::unique_ptr<CReportEntityLabel> ReportDocument::StyledLabel() const
{
    auto label = LabelInStyle(style);
    label->rotation = style.rotation;
    label->alignment |= style.verticalAlign == 'C'   ? TextAlign::VCenter
                        : style.verticalAlign == 'B' ? TextAlign::Bottom
                                                     : TextAlign::Top;
    label->border = {style.borders != 0, style.penSize, style.penStyle, style.penColor};
    label->borderSpacing = ToPixels(style.borderSpacing.width());
    label->spacing = {ToPixels(style.spacing.width()), ToPixels(style.spacing.height())};
    return label;
}

int ReportDocument::AddLabel(const QString& text, int width, int height, int x, int y)
{
    auto label = StyledLabel();
    const PageRect edges = PixelRect(width, height, x, y);
    label->SetText(text);
    label->SetRect(edges);
    label->fitAllowance = {
        edges.Width() - ToPixels(width), edges.Height() - ToPixels(height)}; // equal cells, equal fonts
    return AddObject(std::move(label));
}

int ReportDocument::WriteText(
    const StyledText& text, Position width, Position height, Position x, Position y, int cursorMode)
{
    const StyleScope scope(style, text.style);
    Place place = Resolve(width, height, x, y);
    const bool isFree = !place.width || !place.height;
    if (isFree || style.verticalAlign != 'T') RenderText({{}, text.text});
    if (isFree) place.Complete(FreeSize(text.text, place));
    MovePast(place, cursorMode);
    return AddLabel(text.text, *place.width, *place.height, place.x, place.y);
}

int ReportDocument::Text(const QString& text, Position width, Position height, Position x, Position y, int cursorMode)
{
    const int before = GetObjectCount();
    qsizetype start = 0;
    for (qsizetype end = std::min<qsizetype>(1, text.size()); end <= text.size(); ++end) {
        if (end < text.size() && (text[end] != '[' || text[end - 1] == '\\')) continue;
        StyledText piece(text.sliced(start, end - start));
        piece.text.replace("\\[", "[");
        WriteText(piece, width, height, x, y, cursorMode);
        start = end;
    }
    return GetObjectCount() - before;
}

// ---- Pictures and lines

int ReportDocument::AddPicture(const QString& file, int width, int height, int x, int y)
{
    auto picture = PictureInStyle(style, file);
    picture->SetStyle(style);
    picture->SetRect(PixelRect(std::max(width, 0), std::max(height, 0), x, y));
    if (height < 1) {
        picture->adjustMode = ADJUST_PICTURE_HEIGHT;
        picture->AdjustHeightToImage(false);
    } else if (width < 1) {
        picture->adjustMode = ADJUST_PICTURE_WIDTH;
        picture->AdjustWidthToImage();
    }
    return AddObject(std::move(picture));
}

int ReportDocument::Picture(
    const StyledText& file, Position width, Position height, Position x, Position y, int cursorMode)
{
    const StyleScope scope(style, file.style);
    Place place = Resolve(width, height, x, y);
    if (!place.width || !place.height) {
        const QSize pixels = CRasterImage::ReadSize(FindFile(file.text));
        place.Complete({FromPixels(pixels.width()), FromPixels(pixels.height())});
    }
    MovePast(place, cursorMode);
    return AddPicture(file.text, *place.width, *place.height, place.x, place.y);
}

int ReportDocument::AddLine(int x1, int y1, int x2, int y2)
{
    auto line = std::make_unique<CReportEntityLine>();
    line->SetRect({ToPixels(x1), ToPixels(y1), ToPixels(x2), ToPixels(y2)});
    line->pen = {true, ToPixels(style.penSize), style.penStyle, style.penColor};
    line->section = style.section;
    return AddObject(std::move(line));
}

int ReportDocument::Line(Position x1, Position y1, Position x2, Position y2)
{
    if (x2 == FREE) x2 = std::exchange(x1, XCURSOR);
    if (y2 == FREE) y2 = std::exchange(y1, YCURSOR);
    return AddLine(GetProperty(x1), GetProperty(y1), GetProperty(x2), GetProperty(y2));
}
