#pragma once
#include "data/Base.h"

/// The name of the current competition, for its readers: a final, which has that of its qualification, tells that it is
/// one.
QString CompetitionName(const CBase& base);

/// The file name proposed for the current competition, without extension: "20240517_Slalom de la Vallée". Empty
/// without one.
QString ExportName(const CBase& base);
