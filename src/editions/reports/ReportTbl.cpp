#include "editions/reports/ReportTbl.h"

void CReportTbl::Print()
{
    RdiOpenProgressBar(doc);
    BeginPage();
    for (int row = 0, count = table->GetNbRows(); row < count; ++row) {
        EveryRow(row);
        if (rowsOnPage++ == 0) RdiSetProgressBar(doc, 100 * row / count);
    }
    LastRow();
    Trailer();
    RdiCloseProgressBar(doc);
}

void CReportTbl::BeginPage()
{
    const int page = RdiGetCurrentPage(doc);
    const PageMargins margins = MarginsOf(page);
    doc->SetPageMargins(page, margins);
    doc->ResetPosition();
    body = {margins.left, margins.top, RdiGetPageWidth(doc) - margins.right, RdiGetPageHeight(doc) - margins.bottom};
    y = body.top;
    rowsOnPage = 0;
    RdiSetSection(doc, "Header");
    Header();
    RdiSetSection(doc, title);
}

void CReportTbl::CheckPageBreak(int height)
{
    if (rowsOnPage > 0 && !Fits(height)) PageBreak();
}

void CReportTbl::PageBreak()
{
    Trailer();
    RdiPageBreak(doc);
    BeginPage();
}

PageRect CReportTbl::NextLine(int height)
{
    const int top = std::exchange(y, Bounded(y + height));
    return {body.left, top, body.right, y};
}
