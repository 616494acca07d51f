#include "timing/windows/online/SequencePrompts.h"

static bool IsFilled(QLineEdit& edit, const QString& complaint)
{
    if (!edit.text().trimmed().isEmpty()) return true;
    Tell(edit.window(), complaint, "Erreur", Icon::Error);
    edit.setFocus();
    return false;
}

CDupliSequenceParam::CDupliSequenceParam(const SequenceReference& proposed, QWidget* parent, const QString& massCaption)
    : CResizingDialog(0, parent), reference(proposed)
{
    const bool isMass = !massCaption.isEmpty();
    profileSection.clear();
    Build(isMass ? massCaption : "Duplication Séquence",
        Row("Séquence de Référence", &number),
        isMass ? Item() : Row("Nombre de Séquences à dupliquer", &count),
        Row("Dossard Début", &firstBib),
        isMass ? Row("Dossard Fin", &lastBib) : Item(),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    number.SetValue(proposed.number);
    firstBib.required = isMass;
    NumberEdit& first = isMass ? firstBib : count;
    first.SetValue(isMass ? proposed.firstBib : 1);
    first.setFocus();
}

void CDupliSequenceParam::accept()
{
    if (!IsFilled(number, "Séquence de Référence Vide !")) return;
    reference.number = number.Value();
    CResizingDialog::accept();
}

CModifHeureMasse::CModifHeureMasse(const QString& time, QWidget* parent) : CResizingDialog(0, parent)
{
    profileSection.clear();
    for (QLineEdit* edit : {&oldTime, &newTime}) {
        edit->setMaxLength(16);
        edit->setText(time);
    }
    Build("Modification Impulsion Masse",
        Row("Ancienne Impulsion", &oldTime),
        Row("Nouvelle Impulsion", &newTime),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    newTime.setFocus();
}

void CModifHeureMasse::accept()
{
    if (IsFilled(oldTime, "Ancienne Heure Impulsion Vide !") && IsFilled(newTime, "Nouvelle Heure Impulsion Vide !"))
        CResizingDialog::accept();
}
