#pragma once
#include "results/SqlTableChrono.h"

/// Writes what was computed back to the database. Each of these writes all or, answering false, nothing; several can be
/// joined in a transaction of the caller.
///
///     Transaction transaction(base.driver);
///     if (SaveResults(results) && SaveRunResults(results, 1)) transaction.Commit();

bool SaveResults(CSqlTableChrono& results); // ranks, points and total of each boat; sorts the rows by total
bool SaveRowResult(const CSqlTableChrono& results, int row);
bool SaveResultsByColumns(const CSqlTableChrono& results, int time, int rank, int categoryRank); // total from others
bool SaveRunResults(const CSqlTableChrono& results, int run);
bool SaveRunStart(const CSqlTableChrono& results, int run); // start rank and time of each boat

/// Only these columns of a boat's run, which is made when it is not there: others may be timing it.
bool SaveRunColumns(const CSqlTableChrono& results, int row, int run, std::initializer_list<const char*> columns);

/// How a boat is registered, as far as another competition takes it over with its results.
inline constexpr std::initializer_list<const char*> registrationColumns{"Bateau",
    "Club",
    "Numero_club",
    "Comite_dept",
    "Numero_comite_dept",
    "Comite_reg",
    "Numero_comite_reg",
    "Point",
    "Code_embarcation",
    "Embarcation",
    "Code_age",
    "Age",
    "Code_categorie",
    "Categorie",
    "Division"};

/// Makes the totals (run below 1) or one run of this race a run of another competition, where boats are registered as
/// needed; the codes are those that they have there, by row. With points, each gets those of its place in the other
/// competition's grid.
bool CopyResultsToChallenge(
    const CSqlTableChrono& results, int run, int targetRun, int competition, const QStringList& codes, bool withPoints);
bool GiveChallengePoints(CBase& base, int challenge, int targetRun = -1); // -1: anew, in all its rounds
