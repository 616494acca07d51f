#pragma once
#include "data/Base.h"

/// Competitions and boats with every row that belongs to them, in whatever table. Each answers false, and changes nothing,
/// when one table refuses.

bool DeleteCompetition(CBase& base, int competition);
bool DeleteCompetitions(CBase& base, const std::vector<int>& competitions);
bool DeleteBoats(CBase& base, int competition, const QStringList& codes);            // the rounds before stay here too
int CountTimed(CBase& base, int competition, const QStringList& codes, int run = 0); // who has one in a run, or in any
bool RenameBoat(CBase& base, int competition, const QString& code, const QString& newCode);
bool RenameBoats(CBase& base, int competition, const QMap<QString, QString>& codes); // who may also exchange theirs

/// What a competition has timed and judged: runs, splits, impulses, start times. Its boats and the rounds before stay.
bool DeleteRunResults(CBase& base, int competition);
