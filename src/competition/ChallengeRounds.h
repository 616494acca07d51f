#pragma once
#include "results/SqlTableChrono.h"

/// A challenge adds up other competitions: each is a round, a race of the challenge behind its own first one. The results
/// of a round are runs whose number is the Id of that race.

/// By their dates. Code_origine is the number of the competition added.
void LoadRounds(CBase& base, int challenge, CSqlTable& rounds);

/// Adds the boats of a competition, which is the current one of their database object, with their totals (run -1) or
/// their results of one run.
bool AddRound(const CSqlTableChrono& results, int run, int challenge, const QString& comment);
bool HasRound(CBase& base, int challenge, int competition); // one that was made of this competition
QString FindCopiedRound(
    CBase& base, int challenge, int competition);        // the number of another one, of which it is a copy
QString DescribeEmptyRound(CBase& base, int challenge);  // why the round added last counts for nobody; empty: it does
bool RemoveRound(CBase& base, int challenge, int round); // its boats stay

/// Of the grid by which rounds get their points; empty when there are some, or none are needed.
QString DescribeMissingPlaces(CBase& base, int challenge);
