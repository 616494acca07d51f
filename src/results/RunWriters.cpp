#include "results/RunWriters.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"
#include "results/KeyedRow.h"
#include "results/Penalties.h"
#include <QSet>

static KeyedRow RunRow(const BoatRun& key) { return {"Resultat_Manche", key}; }

BoatRun GetBoatRun(const CSqlTableChrono& results, int row, int run)
{
    return {results.GetCellInt(row, "Code_evenement"), results.GetCell(row, "Code_coureur"), run};
}

BoatRun FollowBoat(CSqlDriver& driver, BoatRun key, int bib)
{
    key.boat = FollowBoats(driver, key.competition, {{bib, key.boat}})[bib];
    return key;
}

BoatCodes FollowBoats(CSqlDriver& driver, int competition, BoatCodes boats)
{
    const QString ofRace = " From Resultat Where Code_evenement = " + QString::number(competition) + " And ";
    const auto found =
        driver.SelectTable("Select Code_coureur" + ofRace + "Code_coureur In (" + SqlTexts(boats.values()) + ")");
    QSet<QString> registered;
    for (int row = 0; found && row < found->GetNbRows(); ++row) registered.insert(found->GetCell(row, 0));

    QStringList lost;
    for (const auto& [bib, code] : boats.asKeyValueRange())
        if (bib > 0 && !registered.contains(code)) lost << QString::number(bib);
    if (lost.isEmpty()) return boats;
    const auto wearers = driver.SelectTable("Select Dossard, Min(Code_coureur)" + ofRace + "Dossard In (" +
                                            lost.join(", ") + ") Group By Dossard Having Count(*) = 1");
    for (int row = 0; wearers && row < wearers->GetNbRows(); ++row)
        boats[wearers->GetCellInt(row, 0)] = wearers->GetCell(row, 1);
    return boats;
}

bool RunRowExists(CSqlDriver& driver, const BoatRun& key) { return RunRow(key).Exists(driver); }

bool UpdateRunColumns(CSqlDriver& driver, const BoatRun& key, const QString& assignments)
{
    return RunRow(key).Update(driver, assignments);
}

bool UpdateInterTime(CSqlDriver& driver, const BoatRun& key, int point, int time)
{
    const KeyedRow row = KeyedRow("Resultat_Inter", key).With("Code_inter", point);
    return row.Update(driver, "Tps_chrono = " + QString::number(time));
}

bool UpdateRunPenalties(CSqlDriver& driver, const BoatRun& key, const QString& text)
{
    return UpdateRunColumns(driver, key, "Penalite = " + SqlText(text));
}

std::optional<QString> ChangeRunPenalties(
    CSqlDriver& driver, const BoatRun& key, int length, const std::function<void(QString&)>& change)
{
    Transaction transaction(driver);
    const auto stored =
        driver.SelectTable("Select Penalite From Resultat_Manche" + RunRow(key).Where() + ForUpdate(driver));
    if (!stored) return {};
    QString text = (stored->GetNbRows() > 0 ? stored->GetCell(0, 0) : QString()).leftJustified(length);
    change(text);
    if (!UpdateRunPenalties(driver, key, text) || !transaction.Commit()) return {};
    return text;
}
