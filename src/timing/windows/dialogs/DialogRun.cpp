#include "timing/windows/dialogs/DialogRun.h"

CDialogRun::CDialogRun(int highest, QWidget* parent) : CResizingDialog(1076, parent), highest(highest)
{
    const QString range = highest < 1 ? QString() : QString(" (1-%1)").arg(highest);
    Build("Sélection du Run", Row("Entrer le Numéro du Run" + range + " :", &run), Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    run.SetValue(1);
}

void CDialogRun::accept()
{
    if (highest < 0 || run.Value() <= highest) return CResizingDialog::accept();
    Tell(this, "Numéro de run incorrecte.");
    run.setFocus();
    run.selectAll();
}
