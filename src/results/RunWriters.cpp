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

std::optional<QString> UpdateRunPenalty(CSqlDriver& driver, const BoatRun& key, int position, int seconds, int length)
{
    return ChangeRunPenalties(driver, key, length, [=](QString& text) {
        if (position >= 0 && position < length) text[position] = PenaltyCharacter(seconds);
    });
}

// A 0 says little: meanwhile the gate seemed open, and somebody may have given 0 to all of those.
static void ReturnPenalties(QString& text, const QString& former)
{
    text = text.leftJustified(former.size());
    for (qsizetype gate = 0; gate < former.size(); ++gate)
        if (PenaltyOf(former[gate]) && PenaltyOf(text[gate]).value_or(0) == 0) text[gate] = former[gate];
}

static QString TakeFormerPenalties(QString& text, const Restart& restart)
{
    QString former = text;
    for (qsizetype gate = 0; gate < text.size(); ++gate)
        (restart.isJudgedSince && restart.isJudgedSince(gate) ? former : text)[gate] = PenaltyCharacter({});
    return former;
}

// It has started again earlier than was known: what was judged in between is of this attempt, unless it was judged anew.
static void ReturnJudgedSince(QString& text, QString& former, const Restart& restart)
{
    text = text.leftJustified(former.size());
    for (qsizetype gate = 0; gate < former.size(); ++gate)
        if (!PenaltyOf(text[gate]) && restart.isJudgedSince && restart.isJudgedSince(gate))
            text[gate] = std::exchange(former[gate], PenaltyCharacter({}));
}

std::optional<QString> ChangeRunPenalties(CSqlDriver& driver, const BoatRun& key, const Restart& restart)
{
    Transaction transaction(driver);
    const KeyedRow ofBoat("Resultat_Manche_Essai", key);
    const QString from = "Heure >= " + QString::number(restart.formerStart);
    const auto former = driver.SelectTable(
        "Select Penalite, Heure From Resultat_Manche_Essai" + ofBoat.Where() + " And " + from + " Order By Heure Desc");
    if (!former) return {};
    const bool isKnown = former->GetNbRows() > 0, isPast = former->GetCellInt(0, 1) > restart.formerStart;
    bool isStored = true;
    const auto text = ChangeRunPenalties(driver, key, 0, [&](QString& penalties) {
        if (restart.isTrue && isPast) return; // it has started once more since
        if (restart.isTrue) {
            QString before = isKnown ? former->GetCell(0, 0) : TakeFormerPenalties(penalties, restart);
            if (isKnown) ReturnJudgedSince(penalties, before, restart);
            isStored = ofBoat.With("Heure", restart.formerStart).Update(driver, "Penalite = " + SqlText(before));
        } else if (isKnown) {
            isStored = ofBoat.Delete(driver, from);
            for (int row = 0; row < former->GetNbRows(); ++row) ReturnPenalties(penalties, former->GetCell(row, 0));
        }
    });
    return isStored && text && transaction.Commit() ? text : std::nullopt;
}
