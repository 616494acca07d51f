#pragma once
#include "designer/preview/ReportPreviewDialog.h"
#include "grid/GridCtrl.h"

/// Which rows and columns of a grid go onto paper.
enum class GridFit {
    Width = 1,          // all, on as many pages as the rows need
    Whole = 3,          // all, on one page
    VisibleCells = 4,   // those in view, on one page
    VisibleColumns = 5, // the columns in view, on as many pages as all rows need
};

/// The pages of one of the program's grids. It draws from the grid itself, and closes with it.
class CReportPreviewGridDialog : public CReportPreviewDialog {
public:
    CReportPreviewGridDialog(const QString& title, CGridCtrl& grid, GridFit fit, int orientation);

private:
    void changeEvent(QEvent* event) override;
    void AddPages();
    std::array<int, 4> Shape() const;

    CGridCtrl* grid; // null once it is being destroyed
    const GridFit fit;
    const CCellBlock inView; // as it was opened
    std::array<int, 4> cutShape;
};

void AppendPreviewMenu(QMenu& menu, CGridCtrl& grid); // "Prévisualisation", with the eight ways
