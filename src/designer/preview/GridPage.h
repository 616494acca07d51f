#pragma once
#include "grid/GridCtrl.h"
#include "report/entities/ReportEntityGrid.h"

/// The rows and columns of a grid that stand on one page, after its fixed ones. It reads the grid whenever it is drawn.
class GridPage : public BoundGrid {
public:
    /// `source` is how much of the grid, in its own pixels, fills the area on the page.
    GridPage(CGridCtrl& grid, const CCellBlock& cells, QSize source) : grid(&grid), cells(cells), source(source) {}
    void Print(QPainter& painter, const QRect& area) const override;
    QList<QStringList> CellTexts() const override;
    QList<int> Alignments() const override;
    PageRect PlaceOfLine(int line, const PageRect& area) const; // of those of CellTexts

private:
    const QPointer<CGridCtrl> grid;
    const CCellBlock cells;
    const QSize source;
};

/// Cuts these cells into pages with such an area: all on one, or at the scale that makes them as wide as the area.
std::vector<std::shared_ptr<GridPage>> CutIntoPages(CGridCtrl& grid, CCellBlock cells, QSize area, bool onOnePage);
