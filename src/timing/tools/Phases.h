#pragma once
#include "data/Base.h"

/// The phases of a freestyle competition that can be chosen: from the first one, those that were judged and one more.
/// Columns: Code, Libelle, Code_manche.
CSqlTable ReadOpenPhases(CBase& base);
