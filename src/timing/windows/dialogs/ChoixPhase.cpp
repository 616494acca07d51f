#include "timing/windows/dialogs/ChoixPhase.h"
#include "timing/tools/Phases.h"

CChoixPhase::CChoixPhase(CBase& base, QWidget* parent) : CResizingDialog(1067, parent), phases(ReadOpenPhases(base))
{
    Build("Sélection de la phase :", Row("Choisir la phase :", &choice), Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    choice.SetTable(&phases, "Libelle", "Libelle");
    const int shown = phases.FindRow(phases.GetColumnIndex("Code_manche"), CSqlLong(base.currentRun));
    choice.SetCurrentRow(shown < 0 ? phases.GetNbRows() - 1 : shown);
}

void CChoixPhase::accept()
{
    if (choice.GetCurrentRow() >= 0) CResizingDialog::accept();
}
