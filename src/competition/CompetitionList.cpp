#include "competition/CompetitionList.h"
#include "data/values/SqlText.h"

bool LoadCompetitions(CBase& base, const CompetitionChoice& choice, CSqlTable& competitions)
{
    QString condition;
    if (!choice.activity.isEmpty()) condition += " And Code_activite = " + SqlText(choice.activity);
    if (!choice.level.isEmpty()) condition += " And Code_niveau = " + SqlText(choice.level);
    if (!choice.kind.isEmpty())
        condition += QString(" And Id In (Select Id_evenement From Epreuve Where Reserve2 %1 'CMB')")
                         .arg(choice.kind == "CMB" ? "=" : "<>");
    return base.driver.LoadTable(competitions, "Select * From Evenement Where Id >= 0" + condition + " Order By Id") >=
           0;
}

QString NameCompetition(CBase& base, int competition)
{
    const QString id = QString::number(competition);
    return QString("n°" + id + " " + base.driver.SelectString("Select Nom From Evenement Where Id = " + id))
        .simplified();
}
