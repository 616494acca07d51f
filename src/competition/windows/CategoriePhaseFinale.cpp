#include "competition/windows/CategoriePhaseFinale.h"
#include "competition/windows/ColumnLook.h"
#include "ui/Later.h"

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

    ShowForTyping(grid,
        counts,
        {{"Code_categorie", "Cat.", 8},
            {"Nombre_total", "Total", 8},
            {"Nombre_qualifie", "Qualifiés", 8, 4, InputStyle::Digits}});
    connect(&grid, &CGridTable::RowTyped, this, [this](int row) {
        if (row + 1 < counts.GetNbRows()) StartTyping(grid, row + 1, grid.FindColumn("Nombre_qualifie"));
    });
    Later(&grid, [this] { // once the dialog is there: a digit opens the cell, and Escape leaves
        grid.setFocus();
        grid.SetFocusCell(0, grid.FindColumn("Nombre_qualifie"));
    });
}

QStringList CDialogCategoriePhaseFinale::GetTyped()
{
    grid.StopInPlaceEdit();
    QStringList typed;
    for (int row = 0; row < counts.GetNbRows(); ++row) typed << counts.GetCell(row, "Nombre_qualifie");
    return typed;
}

void CDialogCategoriePhaseFinale::accept()
{
    grid.StopInPlaceEdit();
    if (counts.FindColumnWithNull({counts.GetColumnIndex("Nombre_qualifie")}) >= 0)
        return Tell(this, "Vous devez saisir une valeur pour toutes les lignes.", "Erreur Nombre de Qualifiés");
    if (SaveQualifiedCounts(base, target)) CResizingDialog::accept();
}
