#pragma once
#include "data/engines/SqlDriver.h"
#include <QHash>

/// The bib of each boat, by its code, but for those that several boats wear. None: the database did not answer.
std::optional<QHash<QString, int>> ReadBibs(CSqlDriver& driver, int competition);

/// What is timed and said in a run is stored by bibs, beside whose they were. When boats have got others since, it goes with
/// the boats: whoever opens the run asks for that first. Answers how many had another bib; none: the database refused.
std::optional<int> FollowBibs(CSqlDriver& driver, int competition, int run);
