#pragma once
#include "editions/ReportDefinition.h"
#include "results/SqlTableChrono.h"

/// The words beginning with "@" in the layout of a timed race: a column of the run that is printed, or what only reports
/// compute.

/// Gives each entry the name of its column, which is added and filled when it has to be. Gaps and percentages within a
/// group are those of the rows that follow each other with the same text in the group column.
void ExpandSlalomColumns(std::vector<CEditionCourse>& entries, CSqlTableChrono& results, int run, int groupColumn);

void CompareAnew(CSqlTableChrono& results); // the gaps and percentages of no group, once boats have left

void ApplySlalomOrder(QString& order, CSqlTableChrono& results, int run); // its macros become column names
