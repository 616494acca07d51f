#include "pagelib/preview/print/PrintPlan.h"

namespace tyx {

std::vector<int> PagesOf(PageRange range, Parity parity)
{
    std::vector<int> pages;
    for (int page = range.from; page <= range.to; ++page)
        if (parity != (page % 2 ? Parity::Even : Parity::Odd)) pages.push_back(page);
    return pages;
}

PrintPlan::PrintPlan(const std::vector<int>& pages, const DevMode& mode, bool printerMakesCopies)
{
    if (pages.empty()) return;
    range = {std::ranges::min(pages), std::ranges::max(pages)};
    (printerMakesCopies && !(mode.collate && pages.size() > 1) ? copiesByPrinter : copiesByLoop) = mode.copies;
    if (!mode.collate) {
        for (const int page : pages)
            for (int copy = 1; copy <= copiesByLoop; ++copy) sides.push_back({page, copy});
        return;
    }
    for (int copy = 1; copy <= copiesByLoop; ++copy) {
        for (const int page : pages) sides.push_back({page, copy});
        if (mode.copies > 1 && pages.size() % 2 && mode.IsTwoSided()) sides.push_back({0, copy});
    }
}

}
