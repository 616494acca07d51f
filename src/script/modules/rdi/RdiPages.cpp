// The module rdi: paper, pages, positions, the style, and what writes.
#include "script/modules/rdi/RdiTypes.h"
#include "ui/Pictures.h"

namespace {

using Doc = ReportDocument;
using Style = CArvContext;
using Cursor = std::optional<int>;
using enum PositionCode;

template <auto... path> void SetStyle(RdiDoc doc, FieldOf<Style, path...> value) { (doc->style.*....*path) = value; }
template <auto... path> auto GetStyle(RdiDoc doc) { return (doc->style.*....*path); }

template <int PageMargins::* side> int GetPageMargin(RdiDoc doc, int page)
{
    return doc->FindPage(page) ? doc->FindPage(page)->margins.*side : doc->style.margins.*side;
}

template <int PageMargins::* side> void SetPageMargin(RdiDoc doc, int page, int distance)
{
    PageMargins margins = doc->GetPage(page).margins;
    margins.*side = distance;
    doc->SetPageMargins(page, margins);
}

void SetDefaultMargins(RdiDoc doc, int left, int right, int top, int bottom)
{
    doc->style.margins = {Bounded(left), Bounded(right), Bounded(top), Bounded(bottom)};
}

template <class Content> auto Placing(int (Doc::*write)(const Content&, Position, Position, Position, Position, int))
{
    return [write](RdiDoc doc, Content content, Position width, Position height, Position x, Position y, Cursor mode) {
        return (doc->*write)(content, width, height, x, y, mode.value_or(CURSOR_OF_STYLE));
    };
}

std::optional<QSize> GetPictureSize(const QString& file)
{
    const QSize pixels = GetImageSize(file);
    return pixels.isEmpty() ? std::nullopt : std::optional(pixels);
}

}

const LuaModule& RdiPagesModule()
{
    static const LuaModule module{"rdi",
        {
            // Paper and pages
            {"UNIT_PIXEL", Doc::UNIT_PIXEL},
            {"UNIT_10MM", Doc::UNIT_10MM},
            {"A2", Doc::A2},
            {"A3", Doc::A3},
            {"A4", Doc::A4},
            {"A5", Doc::A5},
            {"PORTRAIT", Doc::Portrait},
            {"LANDSCAPE", Doc::Landscape},
            {"SetUnit", OfDocument(&Doc::SetUnit)},
            {"GetUnit", OfDocument(&Doc::GetUnit)},
            {"ToPixels", OfDocument(&Doc::ToPixels)},
            {"FromPixels", OfDocument(&Doc::FromPixels)},
            {"SetPaperFormat", OfDocument(&Doc::SetPaperFormat)},
            {"SetOrientation", RdiSetPageOrientation},
            {"GetPaperWidth", [](RdiDoc doc) { return doc->GetPaperSize().width(); }},
            {"GetPaperHeight", [](RdiDoc doc) { return doc->GetPaperSize().height(); }},
            {"GetPageWidth", RdiGetPageWidth},
            {"GetPageHeight", RdiGetPageHeight},
            {"GetPageCount", RdiGetPageCount},
            {"GetCurrentPage", RdiGetCurrentPage},
            {"SetCurrentPage", RdiGotoPage},
            {"GetVisualPage", RdiGetVisualPage},
            {"SetVisualPage", OfDocument(&Doc::SetVisualPage)},
            {"PageBreak", RdiPageBreak},
            {"RemoveAllPages", OfDocument(&Doc::Reset)},
            {"SetDefaultMargins", SetDefaultMargins},
            {"SetPageLeftMargin", SetPageMargin<&PageMargins::left>},
            {"SetPageRightMargin", SetPageMargin<&PageMargins::right>},
            {"SetPageTopMargin", SetPageMargin<&PageMargins::top>},
            {"SetPageBottomMargin", SetPageMargin<&PageMargins::bottom>},
            {"GetPageLeftMargin", GetPageMargin<&PageMargins::left>},
            {"GetPageRightMargin", GetPageMargin<&PageMargins::right>},
            {"GetPageTopMargin", GetPageMargin<&PageMargins::top>},
            {"GetPageBottomMargin", GetPageMargin<&PageMargins::bottom>},

            // Positions
            NAMED(LEFTMARGIN),
            NAMED(RIGHTMARGIN),
            NAMED(TOPMARGIN),
            NAMED(BOTTOMMARGIN),
            NAMED(LEFT),
            NAMED(RIGHT),
            NAMED(TOP),
            NAMED(BOTTOM),
            NAMED(WIDTH),
            NAMED(HEIGHT),
            NAMED(XCURSOR),
            NAMED(YCURSOR),
            NAMED(RENDERWIDTH),
            NAMED(RENDERHEIGHT),
            NAMED(FREE),
            NAMED(MAX),
            NAMED(CURSOR_NULL),
            NAMED(CURSOR_LEFTTOP),
            NAMED(CURSOR_RIGHTTOP),
            NAMED(CURSOR_LEFTBOTTOM),
            NAMED(CURSOR_RIGHTBOTTOM),
            NAMED(CURSOR_NEWLN),
            {"GetProperty", OfDocument(&Doc::GetProperty)},
            {"SetProperty", OfDocument(&Doc::SetProperty)},
            {"ResetPosition", OfDocument(&Doc::ResetPosition)},
            {"UpdateCursor", OfDocument(&Doc::UpdateCursor)},

            // The style
            {"PS_SOLID", Stroke::Solid},
            {"PS_DASH", Stroke::Dash},
            {"PS_DOT", Stroke::Dot},
            {"PS_DASHDOT", Stroke::DashDot},
            {"PS_DASHDOTDOT", Stroke::DashDotDot},
            {"PS_NULL", Stroke::Null},
            {"PS_INSIDEFRAME", Stroke::InsideFrame},
            NAMED(ADJUST_PICTURE_NIL),
            NAMED(ADJUST_PICTURE_WIDTH),
            NAMED(ADJUST_PICTURE_HEIGHT),
            NAMED(ADJUST_PICTURE_ALL),
            {"RGB", MakeColorRef},
            {"SetStyle", [](RdiDoc doc, const QString& words) { doc->style.Apply(words); }},
            {"SetFont", RdiSetFont},
            {"SetFontName", RdiSetFontName},
            {"SetFontSize", RdiSetFontSize},
            {"SetFitFontSize", SetStyle<&Style::fitFontSize>},
            {"SetBold", RdiSetBold},
            {"SetItalic", RdiSetItalic},
            {"SetUnderline", RdiSetUnderline},
            {"SetRotation", RdiSetRotation},
            {"SetAlign", RdiSetAlign},
            {"SetTextColor", RdiSetTextColor},
            {"GetTextColor", GetStyle<&Style::font, &ReportFont::color>},
            {"SetBkgMode", SetStyle<&Style::background, &Backdrop::mode>},
            {"GetBkgMode", GetStyle<&Style::background, &Backdrop::mode>},
            {"SetBkgColor", RdiSetBkgColor},
            {"GetBkgColor", GetStyle<&Style::background, &Backdrop::color>},
            {"SetBkgGradientStartColor", RdiSetBkgGradientStartColor},
            {"GetBkgGradientStartColor", GetStyle<&Style::background, &Backdrop::gradientStart>},
            {"SetBkgGradientEndColor", RdiSetBkgGradientEndColor},
            {"GetBkgGradientEndColor", GetStyle<&Style::background, &Backdrop::gradientEnd>},
            {"SetPen", RdiSetPen},
            {"NoPen", RdiNoPen},
            {"SetPenSize", RdiPenSize},
            {"GetPenSize", GetStyle<&Style::penSize>},
            {"SetPenStyle", RdiPenStyle},
            {"GetPenStyle", GetStyle<&Style::penStyle>},
            {"SetPenColor", RdiPenColor},
            {"GetPenColor", GetStyle<&Style::penColor>},
            {"SetPictureAdjust", SetStyle<&Style::pictureAdjust>},
            {"SetSection", RdiSetSection},
            {"GetSection", RdiGetSection},
            {"SaveContext", OfDocument(&Doc::SaveContext)},
            {"RestoreContext", OfDocument(&Doc::RestoreContext)},

            // Writing by size and place
            {"SetSimulation", [](RdiDoc doc, bool on) { doc->simulation = on; }},
            {"Text", Placing(&Doc::Text)},
            {"WriteText", Placing(&Doc::WriteText)},
            {"Picture", Placing(&Doc::Picture)},
            {"Line", OfDocument(&Doc::Line)},
            {"AddLabel", OfDocument(&Doc::AddLabel)},
            {"AddPicture", OfDocument(&Doc::AddPicture)},
            {"AddLine", OfDocument(&Doc::AddLine)},
            {"RenderText", OfDocument(&Doc::RenderText)},
            {"FitFontSize", OfDocument(&Doc::FitFontSize)},
            {"GetPictureSize", GetPictureSize},

            // Writing by two corners, as the classic reports do
            NAMED(RdiWrite),
            NAMED(RdiWriteBox),
            NAMED(RdiRenderWrite),
            NAMED(RdiRenderWriteBox),
            NAMED(RdiBox),
            NAMED(RdiLine),
            NAMED(RdiPicture),
            NAMED(RdiGet),
            NAMED(RdiSet),
            NAMED(RdiSetOutRect),
            NAMED(RdiSetPageFormat),
            NAMED(RdiSetBkgMode),
            NAMED(RdiSetPictureAdjust),
            NAMED(RdiSaveContext),
            NAMED(RdiRestoreContext),
            NAMED(RdiGetEdition),
        }};
    return module;
}
