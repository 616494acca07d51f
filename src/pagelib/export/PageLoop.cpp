#include "pagelib/export/PageLoop.h"

namespace tyx {

ExportProgress::ExportProgress(DocView* view) : view(view)
{
    if (view) view->BeginExport();
}

ExportProgress::~ExportProgress()
{
    if (view) view->EndExport();
}

void ExportProgress::Show(PageRange range, int page, int pagesDone) const
{
    const double step = 100.0 / std::max(range.to - range.from, 1);
    if (view) view->ShowExport(page, pagesDone ? std::min(Truncated((pagesDone + 1) * step), 100) : 0);
}

TyxError ForEachPage(
    DocData& document, PageRange range, const std::function<TyxError(const TyxPage&, bool isLast)>& use, Progress shown)
{
    TyxLayout& layout = document.layout;
    const int before = layout.GetPageNumber();
    const auto [from, to] = ClampPageRange(range, layout.GetPageCount());
    TyxError error = TyxError::None;
    try {
        const ExportProgress progress(shown == Progress::Shown ? document.view.get() : nullptr);
        for (int number = from; number <= to && error == TyxError::None; ++number) {
            progress.Show({from, to}, number, number - from);
            error = layout.GotoPage(number) ? use(layout.GetPage(), number == to) : document.lastError;
        }
        if (error == TyxError::None) progress.Show({from, to}, to, to - from + 1);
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
