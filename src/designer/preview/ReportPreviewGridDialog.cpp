#include "designer/preview/ReportPreviewGridDialog.h"
#include "designer/preview/GridPage.h"
#include "designer/preview/Previews.h"

CReportPreviewGridDialog::CReportPreviewGridDialog(const QString& title, CGridCtrl& grid, GridFit fit, int orientation)
    : CReportPreviewDialog(title), grid(&grid), fit(fit), inView(grid.VisibleCells())
{
    setScreen(grid.screen());
    document.SetOrientation(orientation);
    AddPages();
    connect(&grid, &QObject::destroyed, this, [this] {
        this->grid = nullptr; // a QPointer would still lead to what is left of it
        CloseUnasked();
    });
}

std::array<int, 4> CReportPreviewGridDialog::Shape() const
{
    return {grid->GetRowCount(), grid->GetRowsHeight(), grid->GetColumnCount(), grid->GetColumnsWidth()};
}

using Drawn = std::vector<std::pair<int, std::unique_ptr<CDiagramEntity>>>; // with the numbers of their pages

static Drawn WhatTheUserDrew(const ReportDocument& document)
{
    Drawn drawn;
    for (int page = 1; page <= document.GetPageCount(); ++page)
        for (const CDiagramEntity* entity : document.FindPage(page)->GetData())
            if (entity->dockable) drawn.emplace_back(page, entity->Clone());
    return drawn;
}

// The user may have added boats meanwhile, and the last ones would be missing.
void CReportPreviewGridDialog::changeEvent(QEvent* event)
{
    CReportPreviewDialog::changeEvent(event);
    if (event->type() != QEvent::ActivationChange || !isVisible() || !grid || Shape() == cutShape) return;
    const int shown = document.GetVisualPage();
    const bool wasModified = document.IsModified();
    Drawn drawn = WhatTheUserDrew(document);
    RemoveAllPages();
    AddPages();
    for (auto& [page, entity] : drawn) {
        document.SetCurrentPage(std::min(page, document.GetPageCount()));
        document.AddObject(std::move(entity));
    }
    document.SetVisualPage(shown);
    editor.SetModified(wasModified);
}

void CReportPreviewGridDialog::AddPages()
{
    constexpr int margin = dpi / 4; // beyond the rim that printers leave white
    cutShape = Shape();
    CCellBlock cells = fit == GridFit::VisibleCells ? inView : CCellBlock{0, 0, INT_MAX, INT_MAX};
    if (fit == GridFit::VisibleColumns) cells.minColumn = inView.minColumn, cells.maxColumn = inView.maxColumn;
    const QSize paper = document.GetVirtualSize();
    const PageRect area = PageRect{0, 0, paper.width(), paper.height()}.Shrunk(margin, margin);
    const bool onOnePage = fit == GridFit::Whole || fit == GridFit::VisibleCells;
    for (const auto& page : CutIntoPages(*grid, cells, area.ToQRect().size(), onOnePage)) {
        if (document.GetObjectCount() > 0 && !document.PageBreak()) return;
        auto entity = std::make_unique<CReportEntityGrid>();
        entity->SetRect(area);
        entity->BindGridControl(page);
        document.AddObject(std::move(entity));
    }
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
