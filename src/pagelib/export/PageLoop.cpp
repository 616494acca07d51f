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

}
