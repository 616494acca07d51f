#pragma once
#include "results/SqlTableChrono.h"

/// How the race points of the column @POINT_COURSE came out, for the header of a result. Empty without that column, or
/// without a method to compute them.
QString RacePointsLine(const CSqlTableChrono& results);
