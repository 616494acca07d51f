#include "editions/slalom/ReportCanoe.h"
#include "editions/slalom/SlalomMacros.h"
#include "results/Ranks.h"
#include "results/SplitTimes.h"

void CReportCanoe::PrepareColumns()
{
    if (layout.orderBy.contains("@BEST_TIME")) ComputeBestRun(*results);
    ExpandSlalomColumns(layout.columns, *results, Run(), groupColumn);
    if (layout.initInter > 0) ComputeSplitTimes(*results, layout.initInter, 2);
}

void CReportCanoe::SortByOrderText() { ApplySlalomOrder(layout.orderBy, *results, Run()); }
