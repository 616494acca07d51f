// Pages and bookmarks.
#include "pagelib/api/Property.h"
#include "pagelib/core/objects/VBookmark.h"

using namespace tyx;
using namespace tyx::form;

int32_t TyxPageBreak(TyxHandle doc)
{
    return Attempt(doc, [](DocData& document) { document.PageBreak(); });
}

int32_t TyxGotoPage(TyxHandle doc, int32_t page)
{
    return Attempt(doc, [&](DocData& document) { document.layout.GotoPage(page); });
}

void TyxInsertPage(TyxHandle doc)
{
    Attempt(doc, [](DocData& document) { document.layout.InsertPage(); });
}

void TyxRemovePage(TyxHandle doc)
{
    Attempt(doc, [](DocData& document) { document.layout.RemovePage(); });
}

void TyxClearPage(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) { document.layout.ClearPage(); });
}

int32_t TyxGetPageCount(TyxHandle doc)
{
    return OnDocument(doc, [](DocData& document) { return document.layout.GetPageCount(); });
}

int32_t TyxGetCurrentPage(TyxHandle doc)
{
    return OnDocument(doc, [](DocData& document) { return document.layout.GetPageNumber(); });
}

void TyxSetPageFormat(TyxHandle doc, int32_t format)
{
    OnDocument(doc, [&](DocData& document) { document.SetPageFormat(format); });
}

static void SetPageSide(TyxHandle doc, int Size::* side, double length)
{
    OnDocument(doc, [&](DocData& document) {
        Size size = document.settings.pageSize;
        size.*side = document.ToInternal(length);
        if (size.*side >= 0) document.SetPageSize(size);
    });
}

static double GetPageSide(TyxHandle doc, int Size::* side)
{
    return OnDocument(
        doc, [&](DocData& document) { return document.ToExternal(document.layout.GetPage().size.*side); });
}

void TyxSetPageWidth(TyxHandle doc, double width) { SetPageSide(doc, &Size::width, width); }
void TyxSetPageHeight(TyxHandle doc, double height) { SetPageSide(doc, &Size::height, height); }
double TyxGetPageWidth(TyxHandle doc) { return GetPageSide(doc, &Size::width); }
double TyxGetPageHeight(TyxHandle doc) { return GetPageSide(doc, &Size::height); }

void TyxSetPageOrientation(TyxHandle doc, int32_t orientation)
{
    if (orientation != TYX_PORTRAIT && orientation != TYX_LANDSCAPE) return;
    OnDocument(doc, [&](DocData& document) { document.SetLandscape(orientation == TYX_LANDSCAPE); });
}

int32_t TyxGetPageOrientation(TyxHandle doc)
{
    return OnDocument(
        doc, [](DocData& document) { return document.layout.GetPage().landscape ? TYX_LANDSCAPE : TYX_PORTRAIT; });
}

void TyxSetPaperBin(TyxHandle doc, int32_t bin)
{
    OnDocument(doc, [&](DocData& document) {
        document.paperBin = std::int8_t(bin);
        document.layout.ChangePage().SetPaperBin(bin);
    });
}

int32_t TyxGetPaperBin(TyxHandle doc)
{
    return OnDocument(doc, [](DocData& document) { return document.layout.GetPage().paperBin; });
}

// ---- Bookmarks

PROPERTY(BookmarkStyle, Number, &BookmarkSettings::style)
PROPERTY(BookmarkColor, Colour, &BookmarkSettings::color)

void TyxSetBookmarkDestination(TyxHandle doc, int32_t kind, double x1, double y1, double x2, double y2, double zoom)
{
    OnDocument(doc, [&](DocData& document) {
        BookmarkSettings& bookmark = document.state.bookmark;
        bookmark.destination = kind;
        bookmark.area = document.ToInternalRect(x1, y1, x2, y2);
        bookmark.zoom = zoom;
    });
}

TyxHandle TyxAddBookmark(TyxHandle doc, TyxHandle parent, const char* title)
{
    return OnDocument(doc, [&](DocData& document) {
        auto bookmark = std::make_unique<VBookmark>(document, parent, TextOf(title));
        const TyxHandle handle = bookmark->IssueHandle(&document);
        document.layout.AppendAside(std::move(bookmark));
        return handle;
    });
}
