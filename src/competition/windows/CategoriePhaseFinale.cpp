#include "competition/windows/CategoriePhaseFinale.h"

CDialogCategoriePhaseFinale::CDialogCategoriePhaseFinale(CBase& base, QWidget* parent, int target)
    : CResizingDialog(1083, parent),
      base(base),
      counts(*base.GetTable("Epreuve_Manche_Categorie_Qualifie")),
      target(target)
{
    LoadQualifiedCounts(base, target);
    grid.resize(360, 300);
    grid.setAccessibleName("Catégories");
    Build(TitleFor("Sélection des Qualifications", base), &grid, Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    for (const auto& [column, title] :
        {std::pair("Code_categorie", "Cat."), {"Nombre_total", "Total"}, {"Nombre_qualifie", "Qualifiés"}}) {
        counts.SetColumnTitle(column, title);
        counts.SetColumnWidth(column, 8);
    }
    grid.SetTableColumns(&counts, "Code_categorie,Nombre_total,Nombre_qualifie");
    grid.SetSelectionMode(GridSelectionMode::Edit);
    grid.SetColumnInput("Nombre_qualifie", std::make_unique<CInputInfoEdit>(InputStyle::Digits, 4));
    if (counts.GetNbRows()) // once the dialog is there
        QMetaObject::invokeMethod(
            &grid, [this] { grid.StartEdit(0, grid.FindColumn("Nombre_qualifie")); }, Qt::QueuedConnection);
}

void CDialogCategoriePhaseFinale::accept()
{
    grid.StopInPlaceEdit();
    if (counts.FindColumnWithNull({counts.GetColumnIndex("Nombre_qualifie")}) >= 0)
        return Tell(this, "Vous devez saisir une valeur pour toutes les lignes.", "Erreur Nombre de Qualifiés");
    if (SaveQualifiedCounts(base, target)) CResizingDialog::accept();
}
