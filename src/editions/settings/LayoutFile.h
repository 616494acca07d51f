#pragma once
#include "editions/ReportDefinition.h"

class CBase;
class CEditionSettings;

/// The file that lists the reports of an activity holds their layouts too, each in the section named by its code:
///
///     [SLALOM_RESULTAT_COURSE]
///     Titre=Résultats
///     Column1=Cltc|Clt|R|3
///     OrderBy=Code_categorie,Tps
///
/// A key that the section lacks comes from [DEFAULT], else from the paper, margins and fonts of CEditionSettings.

/// Of the current competition, for FindFile: EDITION_SLA.INI, EDITION_SLA2.INI when the best run counts; the personal one
/// is EDITION_SLA.PER.
QString EditionFileName(const CBase& base, bool shared = true);

ReportDefinition ReadLayout(CEditionSettings& file, const QString& code);

/// What stands among these columns and not among those before is somebody's own.
void MarkAdded(std::vector<CEditionCourse>& columns, const std::vector<CEditionCourse>& before);

/// A shipped layout serves races of up to four runs. Those that this race lacks go, and the penalties where it has no gates;
/// from the third on, each run has one column for its time with its penalties. A column that somebody has added stays.
void FitToRuns(ReportDefinition& layout, const CSqlTable& results);

bool WriteLayout(CEditionSettings& file, const QString& code, const ReportDefinition& layout); // and saves the file
