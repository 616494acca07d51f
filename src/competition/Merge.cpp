#include "competition/Merge.h"
#include "competition/Deletion.h"
#include <QHash>

static QString Rows(int competition) { return QString("Code_evenement = %1").arg(competition); }

static QString Rows(int competition, TimePlace place)
{
    const QString run = Rows(competition) + QString(" And Code_manche = %1").arg(place.run);
    return place.split ? run + QString(" And Code_inter = %1").arg(place.split) : run;
}

// Replaces the rows of the boats that the source has too.
static bool Replace(CBase& base, const QString& from, const QString& source, const QString& to, const QString& target,
    const QMap<QString, int>& set)
{
    if (from == to && source == target) return true;
    return base.driver.Execute("Delete From " + to + " Where " + target +
                               " And Code_coureur In (Select Code_coureur From (Select Code_coureur From " + from +
                               " Where " + source + ") boats)") && // a server deletes from no table that it reads
           base.CopyRows(from, to, source, set);
}

static std::unique_ptr<CSqlTable> FindBoatsAtRisk(CBase& base, int source, int target)
{
    return base.driver.SelectTable(
        QString("Select t.Code_coureur, t.Bateau From Resultat t, Resultat s Where t.%1 And s.%2 "
                "And t.Code_coureur Like 'EXT%' And s.Code_coureur = t.Code_coureur And s.Bateau <> t.Bateau "
                "Order By t.Bateau")
            .arg(Rows(target), Rows(source)));
}

QStringList ListBoatsAtRisk(CBase& base, int source, int target)
{
    const auto boats = FindBoatsAtRisk(base, source, target);
    QStringList names;
    for (int row = 0; boats && row < boats->GetNbRows(); ++row)
        names << boats->GetCell(row, 0) + " : " + boats->GetCell(row, 1);
    return names;
}

bool MergeRegistrations(CBase& base, int source, int target)
{
    const auto replaced = FindBoatsAtRisk(base, source, target);
    if (!replaced) return false;
    QStringList codes;
    for (int row = 0; row < replaced->GetNbRows(); ++row) codes << replaced->GetCell(row, 0);
    Transaction transaction(base.driver);
    if (!DeleteBoats(base, target, codes)) return false; // another boat must not get their times
    const QMap<QString, int> set{{"Code_evenement", target}};
    return Replace(base, "Resultat_Equipe", Rows(source), "Resultat_Equipe", Rows(target), set) &&
           Replace(base, "Resultat", Rows(source), "Resultat", Rows(target), set) && transaction.Commit();
}

bool MergeTimes(CBase& base, int source, TimePlace from, int target, TimePlace to)
{
    const auto table = [](TimePlace place) { return place.split ? "Resultat_Inter" : "Resultat_Manche"; };
    QMap<QString, int> set{{"Code_evenement", target}, {"Code_manche", to.run}};
    if (to.split) set["Code_inter"] = to.split;
    Transaction transaction(base.driver);
    return Replace(base, table(from), Rows(source, from), table(to), Rows(target, to), set) && transaction.Commit();
}

bool MergeRunByBib(CBase& base, int source, int run, int target, int targetRun)
{
    CSqlTable* times = base.GetTable("Resultat_Manche");
    if (!times) return false;
    const auto bibs = [&](int competition) {
        return base.driver.SelectTable("Select Code_coureur, Dossard From Resultat Where " + Rows(competition) +
                                       " And Dossard > 0 Order By Dossard");
    };
    const auto wearers = bibs(target), worn = bibs(source);
    if (!wearers || !worn) return false;
    QHash<int, QString> boatOfBib;
    for (int row = wearers->GetNbRows() - 1; row >= 0; --row)
        boatOfBib[wearers->GetCellInt(row, 1)] = wearers->GetCell(row, 0);
    QHash<QString, QString> boatOfSource;
    for (int row = 0; row < worn->GetNbRows(); ++row)
        if (const auto boat = boatOfBib.constFind(worn->GetCellInt(row, 1)); boat != boatOfBib.constEnd())
            boatOfSource[worn->GetCell(row, 0)] = *boat;

    Transaction transaction(base.driver);
    if (base.driver.LoadTable(*times, "Select * From Resultat_Manche Where " + Rows(source, {run})) < 0) return false;
    const int code = times->GetColumnIndex("Code_coureur");
    for (int row = 0; row < times->GetNbRows(); ++row) {
        const auto boat = boatOfSource.constFind(times->GetCell(row, code));
        if (boat == boatOfSource.constEnd()) continue;
        times->SetCellInt(row, "Code_evenement", target);
        times->SetCellInt(row, "Code_manche", targetRun);
        times->SetCellString(row, code, *boat);
        if (!base.driver.FlushRow(*times, row)) return false;
    }
    return transaction.Commit();
}
