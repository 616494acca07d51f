#include "competition/CompetitionList.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"

bool LoadCompetitions(CBase& base, const CompetitionChoice& choice, CSqlTable& competitions, bool isOutageKnown)
{
    std::optional<BriefWaits> brief;
    if (isOutageKnown) brief.emplace(base.driver);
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

QStringList NameThoseWithResults(CBase& base, const std::vector<int>& competitions)
{
    QStringList names;
    for (const int competition : competitions)
        if (base.driver.SelectInt(QString("Select Count(*) From Resultat_Manche Where Code_evenement = %1 And "
                                          "(Coalesce(Tps_chrono, 0) <> 0 Or Total_freestyle Is Not Null)")
                                      .arg(competition)))
            names << NameCompetition(base, competition);
    return names;
}
