#pragma once
#include "editions/ReportDefinition.h"
#include "results/SqlTableChrono.h"

/// The words beginning with "@" in the layout of a freestyle race. They are about the current phase of its base, and the
/// current run of that phase.

/// Gives each entry the name of its column, which is added and filled when it has to be. "@TOT_1" turns the page upright
/// when fewer than five phases have their total on it.
void ExpandFreestyleColumns(ReportDefinition& layout, CSqlTableChrono& results);

QString ExpandFreestyleOrder(const QString& order, const CSqlTableChrono& results);

/// @CLTC_FINAL_FREESTYLE: the place of each boat in the last phase that ranked it, behind all those that went further.
void FillFinalCategoryRank(CSqlTableChrono& results);

/// A total has no room for a status: the entries that print one get a column of texts, with "Abs" for who was absent.
void MarkAbsentBoats(std::vector<CEditionCourse>& entries, CSqlTableChrono& results);
