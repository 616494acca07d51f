#pragma once
#include "results/SqlTableChrono.h"

/// What the timing windows store of one boat. Each writer makes the row when it is missing and touches only its own
/// columns, since other stations write theirs. The results in memory follow, and the other computers are told, afterwards:
///
///     if (UpdateRunPenalties(driver, GetBoatRun(results, row, run), "02050")) SetPenaltyText(results, bib, run, "02050");

struct BoatRun {
    int competition;
    QString boat; // Code_coureur
    int run;
};
BoatRun GetBoatRun(const CSqlTableChrono& results, int row, int run);

/// The same as the boat is registered by now. Its code changes when somebody completes a licence while it is timed; then it
/// is whoever wears the bib.
BoatRun FollowBoat(CSqlDriver& driver, BoatRun key, int bib);
using BoatCodes = QHash<int, QString>; // Code_coureur by bib
BoatCodes FollowBoats(CSqlDriver& driver, int competition, BoatCodes boats);

bool RunRowExists(CSqlDriver& driver, const BoatRun& key);
bool UpdateRunColumns(CSqlDriver& driver, const BoatRun& key, const QString& assignments); // "Rang = 3, Info = null"

bool UpdateInterTime(CSqlDriver& driver, const BoatRun& key, int point, int time);
bool UpdateRunPenalties(CSqlDriver& driver, const BoatRun& key, const QString& text);

/// Changes the text as it is stored now, filled with blanks up to `length`. Answers the new text.
std::optional<QString> ChangeRunPenalties(
    CSqlDriver& driver, const BoatRun& key, int length, const std::function<void(QString& text)>& change);
