#include "competition/windows/Activite.h"

CActivite::CActivite(CBase& base, QWidget* parent)
    : CResizingDialog(1000, parent), activities(*base.GetTable("Activite"))
{
    grid.resize(360, 220);
    Build("Sélection de l'Activité", &grid, Row(&ok, Gap, &cancel));
    AddAnchor(Wide | High, &grid);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);

    activities.SetColumnTitle("Libelle", "Libellé");
    grid.setAccessibleName("Activités");
    grid.SetListMode(true);
    grid.singleRow = true;
    grid.frameFocusCell = false;
    grid.SetTableColumns(&activities, "Code,Libelle");
    const auto update = [this] { ok.setEnabled(grid.GetCurrentRow() >= 0); };
    grid.onNotice = [=, this](const GridDispInfo& notice) {
        if (notice.code == GCN_SELCHANGED) update();
        if (notice.code == NM_DBLCLK && notice.row > 0) ok.click();
        return 0;
    };
    update();
}

void CActivite::accept()
{
    const int row = grid.GetCurrentRow();
    if (row < 0) return Tell(this, "Aucune Ligne sélectionnée !", "Information Course");
    code = activities.GetCell(row, "Code");
    label = activities.GetCell(row, "Libelle");
    CResizingDialog::accept();
}
