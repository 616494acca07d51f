#include "competition/CompetitionList.h"
#include "core/Notify.h"
#include "data/engines/LiveWrites.h"
#include "data/OpenDatabase.h"
#include "data/values/SqlText.h"
#include <QScopedValueRollback>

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
    const QString query = "Select * From Evenement Where Id >= 0" + condition + " Order By Id";
    const bool isLoaded = [&] {
        const QScopedValueRollback quiet(base.driver.GetEngine().showErrors, false); // they speak of SQL
        return base.driver.LoadTable(competitions, query) >= 0;
    }();
    if (!isLoaded && !isOutageKnown)
        Notify("Les compétitions n'ont pas pu être lues. Leur liste se remplira dès que la base répondra.\n" +
                   DescribeRefusal(base.driver),
            "ONDALIS",
            Icon::Error);
    return isLoaded;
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
