#pragma once
#include "results/SqlTableChrono.h"

/// The result of a final that ranks everybody: in each category the finalists, then those who stayed in the qualification.

/// The boats of the qualification that are not in this final, with the times that they had there: those of the
/// competition that Code_evt_qualif names, else those of the last round that was kept with the final.
CSqlTable LoadNonFinalists(const CSqlTableChrono& final);

/// Fills @CLTC_QUALIFFINALE in the order that the rows have, and puts the non-finalists that have a time, in the order
/// of the report, behind the finalists of their category. Nothing happens without that column.
void ComputeQualifFinaleRanks(CSqlTableChrono& final, const CSqlTable* nonFinalists, const QString& order);
