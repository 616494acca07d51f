#pragma once
#include "data/Base.h"

/// The file name proposed for the current competition, without extension: "20240517_Slalom de la Vallée". A final has the
/// name and the date of its qualification, and tells that it is one. Empty without a competition.
QString ExportName(const CBase& base);
