#include "competition/windows/ListeCateg.h"
#include "competition/CompetitorFilter.h"
#include "competition/windows/Filtrage.h"

CListeCateg::CListeCateg(CBase& base, const CSqlTableChrono& results, bool several, QWidget* parent)
    : CResizingDialog(1054, parent), results(results), several(several)
{
    grid.setAccessibleName("Embarcations");
    grid.resize(380, 260);
    Build(TitleFor("Liste des Embarcations", base), &grid, Row(&all, Gap, &filter), Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &all, &ok);
    AddAnchor(Right | Bottom, &filter, &cancel);
    AddKey("F2", &ok);
    AddKey("F5", &all);
    AddKey("F6", &filter);
    connect(&all, &QPushButton::clicked, this, [this] { CResizingDialog::accept(); });
    connect(&filter, &QPushButton::clicked, this, [this] { Filter(); });
    connect(&grid, &CGridTable::Activated, this, [this] {
        if (QApplication::activeModalWidget() != this) return; // Enter: it has closed by now, or tells what is missing
        grid.SetCurRow(grid.GetFocusRow());                    // the second click has unselected it
        accept();
    });

    if (CSqlTable* categories = base.GetTable("CritereEvenement")) {
        categories->SetColumnTitle("Code_categorie", "Categorie");
        grid.SetTableColumns(categories, "Code_categorie");
        grid.SetSelectionMode(several ? GridSelectionMode::Rows : GridSelectionMode::OneRow);
    }
}

void CListeCateg::accept()
{
    const std::vector<int> rows = several ? grid.GetSelection() : std::vector{grid.GetCurRow()};
    if (!grid.GetTable() || rows.empty() || rows[0] < 0)
        return Tell(this, "Aucune Embarcation sélectionnée ! ", "Information");
    QStringList codes;
    for (int row : rows) codes << grid.GetTable()->GetCell(row, "Code_categorie");
    selection.condition = MakeCategoryFilter(codes);
    selection.title = codes.join(", ");
    if (!several) selection.categoryCode = codes[0];
    CResizingDialog::accept();
}

void CListeCateg::Filter()
{
    CFiltrage dialog(results, true, this);
    if (!dialog.exec()) return;
    selection.condition = dialog.filter;
    selection.title = dialog.title.text();
    CResizingDialog::accept();
}
