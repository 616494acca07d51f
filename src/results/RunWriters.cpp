#include "results/RunWriters.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"
#include "results/KeyedRow.h"
#include "results/Penalties.h"

static KeyedRow RunRow(const BoatRun& key) { return {"Resultat_Manche", key}; }

BoatRun GetBoatRun(const CSqlTableChrono& results, int row, int run)
{
    return {results.GetCellInt(row, "Code_evenement"), results.GetCell(row, "Code_coureur"), run};
}

BoatRun FollowBoat(CSqlDriver& driver, BoatRun key, int bib)
{
    const auto find = [&](const QString& condition) {
        return driver.SelectString("Select Case When Count(*) = 1 Then Min(Code_coureur) End From Resultat "
                                   "Where Code_evenement = " +
                                   QString::number(key.competition) + " And " + condition);
    };
    if (bib < 1 || !find("Code_coureur = " + SqlText(key.boat)).isEmpty()) return key;
    if (const QString wearer = find("Dossard = " + QString::number(bib)); !wearer.isEmpty()) key.boat = wearer;
    return key;
}

bool RunRowExists(CSqlDriver& driver, const BoatRun& key) { return RunRow(key).Exists(driver); }

bool UpdateRunColumns(CSqlDriver& driver, const BoatRun& key, const QString& assignments)
{
    return RunRow(key).Update(driver, assignments);
}

EnteredTime ReadRunTime(CSqlDriver& driver, const BoatRun& key)
{
    const auto stored =
        driver.SelectTable("Select Tps_chrono, Modif_manuel From Resultat_Manche" + RunRow(key).Where());
    if (!stored || stored->GetNbRows() == 0) return {};
    return {stored->GetCellInt(0, 0), !stored->IsCellNull(0, 1)};
}

bool UpdateRunTime(CSqlDriver& driver, const BoatRun& key, int time, bool manual)
{
    return UpdateRunColumns(
        driver, key, QString("Tps_chrono = %1, Modif_manuel = %2").arg(time).arg(manual ? "'X'" : "null"));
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

std::optional<QString> UpdateRunPenalty(CSqlDriver& driver, const BoatRun& key, int position, int seconds, int length)
{
    return ChangeRunPenalties(driver, key, length, [=](QString& text) {
        if (position >= 0 && position < length) text[position] = PenaltyCharacter(seconds);
    });
}
