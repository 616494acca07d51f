#include "timing/windows/dialogs/ChoixManche.h"
#include "core/Profile.h"
#include "results/LoadResults.h"
#include "results/RunToTime.h"

static const char* const wrongRun = "Numéro de Manche incorrect !";

CChoixManche::CChoixManche(CBase& base, bool withBoxes, QWidget* parent)
    : CResizingDialog(1028, parent), base(base), withBoxes(withBoxes)
{
    base.InitCurrentEvent();
    base.currentInter = -1;
    if (withBoxes) {
        results = LoadResults(race, false);
        progress.resize(
            fontMetrics().size(0, "Manche 1 : 1000 bateaux sur 1000 ont un résultat complet")); // and stays so
    }
    Build(TitleFor("Sélection de la Manche", base),
        Row(QString("Entrer le Numéro de Manche (1-%1) : ").arg(base.nbRuns), &run, withBoxes ? &progress : Item()),
        withBoxes ? Column(&onLine, &atInter, Row(&interCaption, &inter)) : Item(),
        Row(&ok, Gap, &cancel));
    atInter.setToolTip("À un poste intermédiaire : les temps reçus ou tapés sont ceux de ce poste");
    AddKey("F2", &ok);
    connect(&atInter, &QCheckBox::toggled, this, &CChoixManche::ShowInter);
    run.installEventFilter(this);

    run.SetValue(base.currentRun);
    onLine.setChecked(profile().Number("CHRONO_ONLINE", "CHRONO") != 0);
    if (withBoxes) {
        connect(&onLine, &QCheckBox::toggled, this, [this] {
            ProposeRun();
            if (run.text().isEmpty()) run.setFocus(); // it is asked now
        });
        connect(&run, &QLineEdit::textChanged, this, &CChoixManche::ShowProgress);
        ProposeRun();
    }
    inter.SetValue(1);
    inter.setAccessibleName("Temps Intermédiaire");
    ShowInter(false);
}

int CChoixManche::exec()
{
    if (withBoxes || base.nbRuns > 1) return CResizingDialog::exec();
    base.currentRun = 1;
    return Accepted;
}

void CChoixManche::ProposeRun()
{
    const int clear = FindRunToTime(*results, IsOnLine());
    if (!run.isModified()) run.setText(clear > 0 ? QString::number(clear) : "");
    ShowProgress();
}

void CChoixManche::ShowProgress()
{
    progress.setText(DescribeRunToTime(*results, IsRunValid() ? run.Value() : 0, IsOnLine()));
}

void CChoixManche::ShowInter(bool isShown)
{
    interCaption.setVisible(isShown);
    inter.setVisible(isShown);
}

bool CChoixManche::IsRunValid() const { return run.Value() >= 1 && run.Value() <= base.nbRuns; }

void CChoixManche::RefuseNumber(NumberEdit& edit, const QString& why, const QString& caption)
{
    Tell(this, why, caption);
    edit.setFocus();
    edit.selectAll();
}

// On the way to a button nothing is said: one checks for itself, and the other must not be barred. Nor where nobody has
// typed: the tick may tell the run.
bool CChoixManche::eventFilter(QObject* control, QEvent* event)
{
    const auto check = [this] {
        if (run.isModified() && !IsRunValid() && qobject_cast<QCheckBox*>(focusWidget()))
            RefuseNumber(run, wrongRun, "Information Sélection Manche");
    };
    if (control == &run && event->type() == QEvent::FocusOut)
        QMetaObject::invokeMethod(this, check, Qt::QueuedConnection);
    return CResizingDialog::eventFilter(control, event);
}

void CChoixManche::accept()
{
    if (!IsRunValid()) return RefuseNumber(run, wrongRun);
    if (atInter.isChecked() && inter.Value() < 1) return RefuseNumber(inter, "Valeur Temps Intermédiaire incorrect !");
    if (atInter.isChecked() && base.GetCodeActivite() == "SLA") {
        atInter.setFocus();
        return Tell(this,
            "Dans un slalom, les temps de ce poste remplaceraient ceux de l'arrivée.\nDécochez le poste "
            "intermédiaire.");
    }
    if (atInter.isChecked() && IsOnLine()) {
        onLine.setFocus();
        return Tell(this,
            "En base de temps, les impulsions de ce poste seraient des arrivées.\nDécochez « Chronométrage Base de "
            "Temps », ou le poste intermédiaire.");
    }
    base.currentRun = run.Value();
    if (atInter.isChecked()) base.currentInter = inter.Value();
    if (withBoxes) profile().Write("CHRONO_ONLINE", {{"CHRONO", int(IsOnLine())}});
    CResizingDialog::accept();
}
