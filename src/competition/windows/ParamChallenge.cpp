#include "competition/windows/ParamChallenge.h"
#include "competition/CompetitionStore.h"
#include "competition/PointsGrids.h"

CParamChallenge::CParamChallenge(CBase& base, QWidget* parent)
    : CResizingDialog(1131, parent),
      base(base),
      before(base),
      competition(*base.GetTableRecord("Evenement")),
      race(*base.GetTableRecord("Epreuve"))
{
    cancel.SetText("Quitter (@Esc@)");
    nbCounted.required = false;
    Build(TitleFor("Paramètres Challenge / Combiné", base),
        Row("Organisateur", &organiser),
        Row("Evénement", &name),
        Row("Commentaire", &remark),
        Row(Group("Catégories", &categories), Group("Type", &kind), Group("Calcul", &sum)),
        Row("Nombre d'épreuves prises en compte", &nbCounted),
        Row("Grille Point Place", &pointsGrid),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);

    pointsGrid.SetTable(&LoadChallengeGrids(base), "Code", "Code,Ordre,Libelle");
    connect(&pointsGrid, &CComboTable::Refused, this, [this](const QString& why) { Refuse(&pointsGrid, why); });
    AddControlField(&organiser, &competition["Organisateur"]);
    AddControlField(&name, &competition["Nom"]);
    AddControlField(&remark, &competition["Remarque"]);
    AddControlField(&nbCounted, &race["Nombre_de_bateau"]);
    AddControlField(&pointsGrid, &race["Reserve1"]);

    const ChallengeOptions options = GetChallengeOptions(base);
    categories.SetValue(options.categories);
    kind.SetValue(options.kind);
    sum.SetValue(options.sum);
    connect(&kind.buttons, &QButtonGroup::idClicked, this, &CParamChallenge::EnableControls);
    EnableControls();
}

void CParamChallenge::EnableControls()
{
    sum.setEnabled(kind.Value() == ChallengeOptions::Combined);
    pointsGrid.setEnabled(kind.Value() == ChallengeOptions::Challenge);
}

QStringList CParamChallenge::GetTyped()
{
    QStringList typed = GetTexts();
    for (const Choice* choice : {&categories, &kind, &sum}) typed << QString::number(choice->Value());
    return typed;
}

void CParamChallenge::accept()
{
    if (!ReadControls()) return;
    if (kind.Value() == ChallengeOptions::Challenge && race.IsNull("Reserve1"))
        return Tell(this,
            "Grille Point Place Vide !\nLes grilles se créent dans le menu Configuration, Points Challenge.",
            "Information Challenge");
    SetChallengeOptions(base, {categories.Value(), kind.Value(), sum.Value()});
    if (!StoreChanges(base, before)) return;
    Tell(this, "Enregistrement Effectué ! ", "Information Course");
    QDialog::accept();
}
