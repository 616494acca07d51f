#pragma once
#include "data/tables/SqlTable.h"
#include "report/Rdi.h"

/// A table printed in bands: a header and a trailer on each page, and between them a band for each row. A band writes at
/// `y` within `body`, and moves `y` down.
class CReportTbl {
public:
    virtual ~CReportTbl() = default;

protected:
    void Print(); // into `doc`, which has its paper

    virtual void Header() {}
    virtual void EveryRow(int row) = 0;
    virtual void LastRow() {}
    virtual void Trailer() {}
    virtual PageMargins MarginsOf(int page) const = 0;
    virtual int TrailerHeight() const { return 0; }

    bool Fits(int height) const { return y + height <= body.bottom - TrailerHeight(); }
    void CheckPageBreak(int height); // never before the first row of a page
    void PageBreak();
    PageRect NextLine(int height); // over the whole width

    RdiDoc doc = nullptr;
    const CSqlTable* table = nullptr;
    QString title, subtitle; // the code of the report, and what its reader calls it
    PageRect body;           // of the current page, within its margins
    int y = 0;
    int rowsOnPage = 0;

private:
    void BeginPage();
};
