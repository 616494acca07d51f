#include "timing/run/RunBibs.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <QMap>

static constexpr const char* wearers = "Resultat_Chrono_Dossard";

/// A column that names boats by their bibs. Where it is part of a key, what a boat that is gone has left there gives way.
struct BibColumn {
    const char *table, *name;
    bool isKey;
};
static constexpr BibColumn columns[] = {{"Resultat_Chrono", "Dossard", false},
    {"Resultat_Chrono", "Dossard_anc", false},
    {"Resultat_Chrono_Saisie", "Dossard", true},
    {"Resultat_Manche_Dit", "Dossard", true},
    {wearers, "Dossard", true}};

// Two boats may have exchanged theirs: so each new bib has a sign until all are written.
static bool Move(CSqlDriver& driver, const QString& ofRun, const QMap<QString, QString>& bibs)
{
    QString cases;
    QStringList signedBibs;
    for (const auto& [former, bib] : bibs.asKeyValueRange()) {
        signedBibs << '-' + bib;
        cases += " When " + SqlText(former) + " Then " + SqlText(signedBibs.last());
    }
    return std::ranges::all_of(columns, [&](const BibColumn& column) {
        const QString name = column.name, update = QString("Update %1 Set %2 = ").arg(column.table, name);
        const auto where = [&](const QStringList& in) { return ofRun + " And " + name + " In (" + SqlTexts(in) + ")"; };
        return driver.Execute(update + "Case " + name + cases + " End" + where(bibs.keys())) &&
               (!column.isKey || driver.Execute(QString("Delete From ") + column.table + where(bibs.values()))) &&
               driver.Execute(update + "Substr(" + name + ", 2)" + where(signedBibs));
    });
}

std::optional<QHash<QString, int>> ReadBibs(CSqlDriver& driver, int competition)
{
    const auto worn = driver.SelectTable(
        "Select Min(Code_coureur), Dossard From Resultat Where Code_evenement = " + QString::number(competition) +
        " And Dossard > 0 Group By Dossard Having Count(*) = 1");
    if (!worn) return {};
    QHash<QString, int> bibs;
    for (int row = 0; row < worn->GetNbRows(); ++row) bibs.insert(worn->GetCell(row, 0), worn->GetCellInt(row, 1));
    return bibs;
}

std::optional<int> FollowBibs(CSqlDriver& driver, int competition, int run)
{
    const QString ofRun = QString(" Where Code_evenement = %1 And Code_manche = %2").arg(competition).arg(run);
    const auto known = driver.SelectTable(QString("Select Code_coureur, Dossard From ") + wearers + ofRun);
    auto bibs = ReadBibs(driver, competition);
    if (!known || !bibs) return {};
    QMap<QString, QString> moved;
    for (int row = 0; row < known->GetNbRows(); ++row)
        if (const int former = known->GetCellInt(row, 1), bib = bibs->take(known->GetCell(row, 0));
            bib && bib != former)
            moved.insert(QString::number(former), QString::number(bib));
    if (moved.isEmpty() && bibs->isEmpty()) return 0;

    QStringList added;
    for (const auto& [code, bib] : bibs->asKeyValueRange())
        added << QString("(%1, %2, %3, ").arg(competition).arg(run).arg(bib) + SqlText(code) + ")";
    const QString add =
        QString("Replace Into %1 (Code_evenement, Code_manche, Dossard, Code_coureur) Values ").arg(wearers);
    const bool isStored = TryTransaction(driver, [&] {
        return (moved.isEmpty() || Move(driver, ofRun, moved)) &&
               (added.isEmpty() || driver.Execute(add + added.join(", ")));
    });
    return isStored || moved.isEmpty() ? std::optional(int(moved.size())) : std::nullopt;
}
