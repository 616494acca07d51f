#pragma once
#include "results/SqlTableChrono.h"

/// The result of a final that ranks everybody: in each category the finalists, then those who stayed in the qualification.

/// The boats of the qualification that are not in this final, with the times that they had there: those of the
/// competition that Code_evt_qualif names, else those of the last round that was kept with the final.
CSqlTable LoadNonFinalists(const CSqlTableChrono& final);

/// Fills @CLTC_QUALIFFINALE, and puts the non-finalists that have a time behind the finalists of their category. Where
/// the first run of the final chose who starts in the second, the second alone ranks the finalists, and the total becomes
/// the time that ranks. Nothing happens without that column.
void ComputeQualifFinaleRanks(CSqlTableChrono& final, const CSqlTable* nonFinalists);
QString DescribeRound(const CSqlTable& boats, int row); // where a boat was eliminated; empty: it is a finalist
