#include "pagelib/core/DocData.h"
#include "pagelib/core/PaperFormats.h"

namespace tyx {

DocData::DocData() { state.bookmark.area = {0, 0, settings.pageSize.width, settings.pageSize.height}; }

DocData::~DocData()
{
    view.reset(); // while all that it shows is still there
    layout.Close();
}

bool DocData::Check(TyxError error)
{
    if (error != TyxError::None) lastError = error;
    return error == TyxError::None;
}

void DocData::RefreshView() const
{
    if (view) view->Refresh();
}

int DocData::ToInternalCoordinate(double value) const
{
    constexpr double firstCode = -2147483549.0;
    return value <= firstCode ? Truncated(value - firstCode - 1) : ToInternal(value);
}

Rect DocData::ToInternalRect(double left, double top, double right, double bottom) const
{
    return {ToInternalCoordinate(left),
        ToInternalCoordinate(top),
        ToInternalCoordinate(right),
        ToInternalCoordinate(bottom)};
}

bool DocData::PageBreak()
{
    if (!layout.AddPage()) return false;
    OutputHeaderAndFooter();
    return true;
}

void DocData::OutputHeaderAndFooter()
{
    for (const RunningText* text : {&header, &footer})
        if (*text) layout.AppendAside((*text)(layout.GetPageNumber()));
}

void DocData::SetPageSize(Size size)
{
    TyxPage& page = layout.ChangePage();
    page.outRect =
        page.outRect.Adjusted(0, 0, Minus(size.width, page.size.width), Minus(size.height, page.size.height));
    page.size = settings.pageSize = size;
    page.landscape = landscape;
    settings.outRect = page.outRect;
    RefreshView();
}

void DocData::SetPageFormat(int code)
{
    const PaperFormat* format = FindPaperFormat(code);
    if (format) SetPageSize(landscape ? Size{format->size.height, format->size.width} : format->size);
}

void DocData::SetLandscape(bool turned)
{
    if (turned == landscape) return;
    landscape = turned;
    SetPageSize({settings.pageSize.height, settings.pageSize.width});
}

// Files do not say how new pages are turned, and their size must not contradict it.
void DocData::TakeSettings(const DocSettings& ofFile)
{
    if (ofFile.pageSize != settings.pageSize) landscape = ofFile.pageSize.width > ofFile.pageSize.height;
    settings = ofFile;
}

}
