#include "competition/windows/ParamChallenge.h"
#include "competition/CompetitionStore.h"

CParamChallenge::CParamChallenge(CBase& base, QWidget* parent)
    : CResizingDialog(1131, parent),
      base(base),
      competition(*base.GetTableRecord("Evenement")),
      race(*base.GetTableRecord("Epreuve"))
{
    cancel.SetText("Quitter (@Esc@)");
    nbCounted.required = false;
    Build("Paramètres Challenge / Combiné",
        Row("Organisateur", &organiser),
        Row("Evénement", &name),
        Row("Commentaire", &remark),
        Row(Group("Catégories", &categories), Group("Type", &kind), Group("Calcul", &sum)),
        Row("Nombre d'épreuves prises en compte", &nbCounted),
        Row("Grille Point Place", &pointsGrid),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);

    CSqlTable& grids = *base.GetTable("Grille_Point_Place");
    base.driver.LoadTable(grids, "Select * From Grille_Point_Place Where Code_activite = 'CHA-CMB' Order By Ordre");
    pointsGrid.SetTable(&grids, "Code", "Code,Ordre,Libelle");
    AddControlField(&organiser, &competition["Organisateur"]);
    AddControlField(&name, &competition["Nom"]);
    AddControlField(&remark, &competition["Remarque"]);
    AddControlField(&nbCounted, &race["Nombre_de_bateau"]);
    AddControlField(&pointsGrid, &race["Reserve1"]);

    categories.SetValue(race.IsNull("Presentation_heure_reel") ? 1 : race.GetLong("Presentation_heure_reel"));
    kind.SetValue(race.GetString("Reserve2") == "CMB" ? Combined : Challenge);
    sum.SetValue(race.GetLong("Dossard_couleur_freestyle"));
    connect(&kind.buttons, &QButtonGroup::idClicked, this, &CParamChallenge::EnableControls);
    EnableControls();
}

void CParamChallenge::EnableControls()
{
    sum.setEnabled(kind.Value() == Combined);
    pointsGrid.setEnabled(kind.Value() == Challenge);
}

void CParamChallenge::accept()
{
    if (!ReadControls()) return;
    if (kind.Value() == Challenge && race.IsNull("Reserve1"))
        return Tell(this, "Grille Point Place Vide !", "Information Challenge");

    competition.SetString("Code_activite", "CHA-CMB");
    race.SetString("Code_activite", "CHA-CMB");
    for (const char* column : {"Code_entite", "Code_origine"}) {
        competition.SetString(column, "QZV");
        race.SetString(column, "Orpa");
    }
    race.SetString("Sexe", "T");
    race.SetString("Reserve2", kind.Value() == Combined ? "CMB" : "CHA");
    race.SetLong("Dossard_couleur_freestyle", sum.Value());
    race.SetLong("Presentation_heure_reel", categories.Value());
    if (race.IsNull("Date_epreuve")) static_cast<CSqlGenericDate&>(race["Date_epreuve"].GetData()).SetNow();

    if (!StoreCompetition(base)) return;
    Tell(this, "Enregistrement Effectué ! ", "Information Course");
    QDialog::accept();
}
