#pragma once
#include "core/Profile.h"
class CBase;

/// How a board shows the running time that another computer sends. The run times of a slalom read the same.
inline QString BoardTimeFormat() { return profile().Text("TABLEAU", "FORMAT", "[P10]%xs,%2f"); }

QString GetRunTimeFormat(const CBase& race); // as its times are typed and shown while it is timed
