#pragma once
#include "timing/steps/BibTime.h"

// When each boat of a team cuts the beam, the first start counts, and the last finish; and while one of them is missing,
// that the team has given up.

const QString& GetTeam(const Sequence& row);

/// Of the boat with this bib. In a slalom all are teams, or none; in other races they start among single boats.
int GetNbBoats(const TimedRun& run, const QString& bib);

bool IsOtherBoat(const TimedRun& run, const Sequence& row, const Sequence& counting); // of the same team and attempt

/// The row that counts in place of this one, which has the bib: one that had to give it up before.
std::optional<Sequence> FindCounting(TimedRun& run, const Sequence& holder);

bool AwaitsBoat(const TimedRun& run, const BibTime& team); // others of it have finished: it may still give up

/// A team that started before it was registered went as a single boat, whose last start counts.
void FollowTeams(TimedRun& run);
