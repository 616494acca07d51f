#pragma once
#include "results/SqlTableChrono.h"

/// The codes that the boats of a race have in a challenge, by row. One that is there already is known by its licences and
/// its type, or where one side has no licence, by its names; and by its category where one race had two of that name. Once
/// its licence is known, it has that there too.
std::optional<QStringList> FindInChallenge(const CSqlTableChrono& results, int challenge); // none: the database refused

/// Which row of a race each of these boats of a challenge is there; -1: none.
std::vector<int> FindInRace(const CSqlTable& boats, const CSqlTable& race);

/// Boats that turn out to be the same, as when a name was corrected, become one, with the rounds of both.
bool JoinSameBoats(CBase& base, int challenge);
