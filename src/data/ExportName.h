#pragma once
#include "data/Base.h"

int GetNbRoundsBefore(const CBase& final); // that led to the current competition, and are kept with it

/// What a final is called that was made of the current competition, or is to be made of it: "Coupe - Finale".
QString FinalName(const CBase& base);

/// The name of the current competition, for its readers: a final tells that it is one, even where it has the name of its
/// qualification.
QString CompetitionName(const CBase& base);
QString CompetitionName(const QString& name, int roundsBefore); // of any other

/// The file name proposed for the current competition, without extension: "20240517_Slalom de la Vallée". Empty
/// without one.
QString ExportName(const CBase& base);
