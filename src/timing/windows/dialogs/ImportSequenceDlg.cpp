#include "timing/windows/dialogs/ImportSequenceDlg.h"

CImportSequenceDlg::CImportSequenceDlg(QWidget* parent) : CResizingDialog(1121, parent)
{
    ok.SetText("Valider");
    cancel.SetText("Annuler");
    for (QLineEdit* number : {&competition, &run}) number->setMaxLength(10);
    competition.setPlaceholderText("colonne Id");
    Build("Importation Séquence", Row("Course n°", &competition), Row("Manche n°", &run), Row(&ok, Gap, &cancel));
}
