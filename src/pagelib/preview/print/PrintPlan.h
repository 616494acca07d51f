#pragma once
#include "pagelib/core/TyxLayout.h"
#include "pagelib/preview/print/DevMode.h"

namespace tyx {

enum class Parity { All, Odd, Even };

std::vector<int> PagesOf(PageRange range, Parity parity);

/// The sides of paper of one job, in their order.
struct PrintPlan {
    struct Side {
        int page; // 0 is a blank one, after which the next copy begins on a sheet of its own
        int copy; // from 1
    };

    /// Copies are left to a printer that makes them, unless they are collated sets of several pages.
    PrintPlan(const std::vector<int>& pages, const DevMode& mode, bool printerMakesCopies);

    std::vector<Side> sides;
    int copiesByLoop = 1, copiesByPrinter = 1;
    PageRange range{1, 1}; // the lowest and the highest page
};

}
