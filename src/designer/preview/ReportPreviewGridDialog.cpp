#include "designer/preview/ReportPreviewGridDialog.h"
#include "designer/preview/Previews.h"
#include "report/entities/ReportEntityGrid.h"

namespace {

// As far as the grid has them: it may have lost rows since its pages were cut.
CCellBlock Within(const CGridCtrl& grid, CCellBlock cells)
{
    cells.maxRow = std::min(cells.maxRow, grid.GetRowCount() - 1);
    cells.maxColumn = std::min(cells.maxColumn, grid.GetColumnCount() - 1);
    return cells;
}

// The fixed ones, and those from the first to the last, that are not hidden.
std::vector<int> Printed(const Axis& axis, int first, int last)
{
    std::vector<int> indexes;
    for (int i = 0; i < axis.fixed; ++i) indexes.push_back(i);
    for (int i = first; i <= last; ++i) indexes.push_back(i);
    std::erase_if(indexes, [&](int i) { return axis.Size(i) <= 0; });
    return indexes;
}

int PrintedLength(const Axis& axis, int first, int last)
{
    int length = 0;
    for (const int i : Printed(axis, first, last)) length += axis.Size(i);
    return length;
}

class GridPage : public BoundGrid {
public:
    // `source` is how much of the grid, in its own pixels, the area of the page takes.
    GridPage(CGridCtrl& grid, const CCellBlock& cells, QSize source) : grid(&grid), cells(cells), source(source) {}

    void Print(QPainter& painter, const QRect& area) const override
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

    QList<QStringList> CellTexts() const override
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

    // The grid scales each row to whole pixels, which leaves nothing of 500 rows on one page: the painter scales.
    static void PrintAtOwnSize(CGridCtrl& grid, QSize page)
    {
        grid.printMode = 2;
        grid.printArea = {{0, 0}, page};
        grid.SetPrintMargins(1, 1, 1, 1);
    }

private:
    const QPointer<CGridCtrl> grid;
    const CCellBlock cells;
    const QSize source;
};

}

CReportPreviewGridDialog::CReportPreviewGridDialog(const QString& title, CGridCtrl& grid, GridFit fit, int orientation)
    : CReportPreviewDialog(title), grid(&grid), fit(fit), inView(grid.VisibleCells())
{
    setScreen(grid.screen());
    document.SetOrientation(orientation);
    CutIntoPages();
    connect(&grid, &QObject::destroyed, this, [this] { CloseUnasked(); });
}

std::array<int, 4> CReportPreviewGridDialog::Shape() const
{
    return {grid->GetRowCount(), grid->GetRowsHeight(), grid->GetColumnCount(), grid->GetColumnsWidth()};
}

// The user may have added boats meanwhile, and the last ones would be missing.
void CReportPreviewGridDialog::changeEvent(QEvent* event)
{
    CReportPreviewDialog::changeEvent(event);
    if (event->type() != QEvent::ActivationChange || !isVisible() || !grid || Shape() == cutShape) return;
    const int shown = document.GetVisualPage();
    RemoveAllPages();
    CutIntoPages();
    document.SetVisualPage(shown);
}

void CReportPreviewGridDialog::CutIntoPages()
{
    cutShape = Shape();
    CCellBlock cells{grid->rows.fixed, grid->columns.fixed, INT_MAX, INT_MAX};
    if (fit == GridFit::VisibleCells || fit == GridFit::VisibleColumns)
        cells.minColumn = std::max(cells.minColumn, inView.minColumn), cells.maxColumn = inView.maxColumn;
    if (fit == GridFit::VisibleCells)
        cells.minRow = std::max(cells.minRow, inView.minRow), cells.maxRow = inView.maxRow;
    cells = Within(*grid, cells);

    const QSize page = document.GetVirtualSize();
    const PageRect area = PageRect{0, 0, page.width(), page.height()}.Shrunk(5, 5);
    const bool isOnePage = fit == GridFit::Whole || fit == GridFit::VisibleCells;
    const int width = std::max(1, PrintedLength(grid->columns, cells.minColumn, cells.maxColumn));
    const int height =
        isOnePage ? PrintedLength(grid->rows, cells.minRow, cells.maxRow) : width * area.Height() / area.Width();
    const QSize source(width, std::max(1, height));
    GridPage::PrintAtOwnSize(*grid, source);

    CCellBlock part = cells;
    do {
        if (!isOnePage) part.maxRow = grid->FindPageEndRow(part.minColumn, part.maxColumn, part.minRow);
        auto entity = std::make_unique<CReportEntityGrid>();
        entity->SetRect(area);
        entity->BindGridControl(std::make_shared<GridPage>(*grid, part, source));
        document.AddObject(std::move(entity));
        part.minRow = part.maxRow + 1;
    } while (part.minRow <= cells.maxRow && document.PageBreak());
}

// ---- The menu

static QString TitleAround(const QWidget* control)
{
    while (control->windowTitle().isEmpty() && control->parentWidget()) control = control->parentWidget();
    return control->windowTitle().trimmed();
}

void AppendPreviewMenu(QMenu& menu, CGridCtrl& grid)
{
    static constexpr std::pair<const char*, GridFit> ways[]{
        {"Ajustement Horizontal (1 page largeur / n pages hauteur", GridFit::Width},
        {"Ajustement Colonnes Visibles (1 page largeur / n pages hauteur)", GridFit::VisibleColumns},
        {"Ajustement Colonnes et Lignes Visibles (1 page largeur / 1 page hauteur)", GridFit::VisibleCells},
        {"Ajustement Total (1 page largeur / 1 page hauteur)", GridFit::Whole}};
    QMenu* previews = menu.addMenu("Prévisualisation");
    for (const auto& [text, fit] : ways) {
        QMenu* way = previews->addMenu(text);
        for (const auto& [side, orientation] :
            {std::pair("Paysage", ReportDocument::Landscape), {"Portrait", ReportDocument::Portrait}})
            way->addAction(side, &grid, [&grid, fit = fit, orientation = orientation] {
                OpenPreview<CReportPreviewGridDialog>(TitleAround(&grid), grid, fit, orientation).ShowCentered();
            });
    }
}
