#include "designer/preview/GridPage.h"
#include <span>

// As far as the grid has them: it may have lost rows since its pages were cut.
static CCellBlock Within(const CGridCtrl& grid, const CCellBlock& cells)
{
    return {std::max(cells.minRow, grid.rows.fixed),
        std::max(cells.minColumn, grid.columns.fixed),
        std::min(cells.maxRow, grid.GetRowCount() - 1),
        std::min(cells.maxColumn, grid.GetColumnCount() - 1)};
}

// The fixed ones, and those from the first to the last, that are not hidden.
static std::vector<int> Printed(const Axis& axis, int first, int last)
{
    std::vector<int> indexes;
    for (int i = 0; i < axis.fixed; ++i) indexes.push_back(i);
    for (int i = first; i <= last; ++i) indexes.push_back(i);
    std::erase_if(indexes, [&](int i) { return axis.Size(i) <= 0; });
    return indexes;
}

// On paper neighbours share the line between them, save rows that scroll.
static int PrintedWidth(const CGridCtrl& grid, const CCellBlock& cells)
{
    int width = 0;
    for (const int column : Printed(grid.columns, cells.minColumn, cells.maxColumn))
        width += grid.GetColumnWidth(column) - 1;
    return std::max(width, 1);
}

static int PrintedHeight(const CGridCtrl& grid, std::span<const int> rows)
{
    int height = 0;
    for (const int row : rows) height += grid.GetRowHeight(row) - (row < grid.rows.fixed);
    return height;
}

// The grid would scale each row to whole pixels, which leaves nothing of 500 rows on one page: the painter scales.
static void PrintAtOwnSize(CGridCtrl& grid, QSize source)
{
    grid.printMode = 2;
    grid.printArea = {{0, 0}, source};
    grid.SetPrintMargins(1, 1, 1, 1);
}

void GridPage::Print(QPainter& painter, const QRect& area) const
{
    if (!grid) return;
    const CCellBlock left = Within(*grid, cells);
    painter.save();
    painter.translate(area.topLeft());
    painter.scale(double(area.width()) / source.width(), double(area.height()) / source.height());
    PrintAtOwnSize(*grid, source);
    grid->PrintGrid(painter, left.minColumn, left.maxColumn, left.minRow, left.maxRow);
    painter.restore();
}

QList<QStringList> GridPage::CellTexts() const
{
    if (!grid) return {};
    const CCellBlock left = Within(*grid, cells);
    const std::vector<int> columns = Printed(grid->columns, left.minColumn, left.maxColumn);
    QList<QStringList> texts;
    for (const int row : Printed(grid->rows, left.minRow, left.maxRow)) {
        texts.emplace_back();
        for (const int column : columns) texts.back() << grid->GetItemText(row, column);
    }
    return texts;
}

QList<int> GridPage::Alignments() const
{
    if (!grid) return {};
    const CCellBlock left = Within(*grid, cells);
    QList<int> alignments;
    for (const int column : Printed(grid->columns, left.minColumn, left.maxColumn))
        alignments << int(grid->NeedOf({left.minRow, column}).format & (DT_CENTER | DT_RIGHT));
    return alignments;
}

PageRect GridPage::PlaceOfLine(int line, const PageRect& area) const
{
    if (!grid) return area;
    const std::vector<int> rows = Printed(grid->rows, cells.minRow, cells.maxRow);
    const auto below = [&](size_t lines) {
        const double height = PrintedHeight(*grid, std::span(rows).first(std::min(lines, rows.size())));
        return area.top + Rounded(height * area.Height() / source.height());
    };
    return {area.left, below(line), area.right, below(line + 1)};
}

std::vector<std::shared_ptr<GridPage>> CutIntoPages(CGridCtrl& grid, CCellBlock cells, QSize area, bool onOnePage)
{
    cells = Within(grid, cells);
    const int width = PrintedWidth(grid, cells);
    int height = width * area.height() / area.width(); // a few rows are not stretched over the page
    if (onOnePage) height = std::max(height, PrintedHeight(grid, Printed(grid.rows, cells.minRow, cells.maxRow)));
    const QSize source(width, std::max(height, 1));
    PrintAtOwnSize(grid, source);

    std::vector<std::shared_ptr<GridPage>> pages;
    CCellBlock part = cells;
    do {
        if (!onOnePage) part.maxRow = grid.FindPageEndRow(part.minColumn, part.maxColumn, part.minRow);
        pages.push_back(std::make_shared<GridPage>(grid, part, source));
        part.minRow = part.maxRow + 1;
    } while (part.minRow <= cells.maxRow);
    return pages;
}
