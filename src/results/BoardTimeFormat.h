#pragma once
#include "core/Profile.h"

/// How a board shows the running time that another computer sends. The run times of a slalom read the same.
inline QString BoardTimeFormat() { return profile().Text("TABLEAU", "FORMAT", "[P10]%xs,%2f"); }
