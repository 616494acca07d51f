#pragma once
#include "editions/ReportDefinition.h"
#include "results/SqlTableChrono.h"
#include <span>

/// The columns and headings that the reports of every activity compute in the same way.

int EnsureColumn(CSqlTable& table, const CSqlField& field); // the one of that name, added when missing

/// A macro and what it stands for; %1 is the run.
struct MacroName {
    const char *macro, *name;
};
QString OfRun(const char* name, int run);
QString ReplaceMacros(QString order, std::span<const MacroName> macros, int run); // one after the other

void ResolveAliases(ReportDefinition& layout); // the column dialog has names of its own, such as Identite

/// Gives the entry the name of its column, which is added and filled when it has to be. False for other names than these:
///
///     @TPS_MANCHE  @TPS_CHRONO_MANCHE  @TPSC_MANCHE  @PENALITE_MANCHE  @DSQ_MANCHE  @RANG_MANCHE  @HEURE_DEPART_MANCHE
///     @CLTCAT_MANCHE  @CLTCAT_TOTAL  @CLTCATSMALL_MANCHE  @CLTCATSMALL_TOTAL  @VALEURCLT  @VIDE...  @2LIGNES_...
///     @NAISSANCE_CONCURRENT  @HEUREDEPART_ECART  Nom  Prenom
bool ExpandCommonMacro(CEditionCourse& entry, CSqlTableChrono& results, int run);

/// "3/K1-H" in the entries CltCat<run> and CltCatT, "3/K1" in CltCatS<run> and CltCatST.
void FillCategoryRankTexts(CSqlTableChrono& results, const std::vector<CEditionCourse>& entries);

QString PointValueText(const QString& points); // "(  85)"

/// The columns that an entry prints: its own, or for "@2LIGNES_..." one for each member of a crew; none when it is unknown.
std::vector<int> SourcesOf(const CSqlTable& table, const QString& name);

QString StatusHeading(int time); // of the boats with that status; empty for a time
