#pragma once
#include "data/Base.h"

/// The times and the statuses of a run that a person has typed or pasted, by boat. None: the database did not answer.
std::optional<QHash<QString, int>> ReadDecidedTimes(CSqlDriver& driver, int competition, int run);
