#include "pagelib/export/PageLoop.h"

namespace tyx {

TyxError ForEachPage(
    DocData& document, PageRange range, const std::function<TyxError(const TyxPage&, bool isLast)>& use)
{
    TyxLayout& layout = document.layout;
    const int before = layout.GetPageNumber();
    const auto [from, to] = ClampPageRange(range, layout.GetPageCount());
    TyxError error = TyxError::None;
    try {
        for (int number = from; number <= to && error == TyxError::None; ++number)
            error = layout.GotoPage(number) ? use(layout.GetPage(), number == to) : document.lastError;
    } catch (const std::exception&) {
        error = TyxError::Failed;
    }
    if (!layout.GotoPage(before) && error == TyxError::None) return document.lastError;
    return error;
}

static TyxError TakePage(DocData& document, std::optional<TyxPage> page, bool isFirst)
{
    TyxLayout& layout = document.layout;
    if (!page) return TyxError::ReadFailed;
    if (!layout.GotoPage(layout.GetPageCount())) return document.lastError;
    const bool takesItsPlace = isFirst && !layout.IsOnFile() && layout.GetPage().objects.empty();
    if (!takesItsPlace && !layout.AddPage()) return document.lastError;
    layout.ChangePage() = std::move(*page);
    document.OutputHeaderAndFooter();
    return TyxError::None;
}

TyxError TakePages(DocData& document, int count, const std::function<std::optional<TyxPage>(int index)>& read)
{
    const int before = document.layout.GetPageNumber();
    TyxError error = TyxError::None;
    for (int index = 0; index < count && error == TyxError::None; ++index)
        error = TakePage(document, read(index), index == 0);
    return document.layout.GotoPage(before) ? error : document.lastError;
}

}
