#include "editions/freestyle/ReportFreestyle.h"
#include "editions/freestyle/FreestyleMacros.h"
#include "results/Points.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"

void CReportFreestyle::PrepareColumns()
{
    ExpandFreestyleColumns(layout, *results);
    MarkAbsentBoats(layout.columns, *results);
}

void CReportFreestyle::SortByOrderText()
{
    layout.orderBy = ExpandFreestyleOrder(layout.orderBy, *results);
    if (!layout.orderBy.contains("@BEST_TIME")) return results->OrderBy(layout.orderBy);

    // The best time stands in for the total while the boats are sorted and ranked.
    groupColumn = results->GetColumnIndex("@BEST_TIME");
    results->CopyColumn(results->GetColumnIndex("Tps"), groupColumn);
    SortByTime(*results, -1);
    ComputeRank(*results, -1);
    ComputeTotalTimes(*results);
}

QStringList CReportFreestyle::PointsLine() const
{
    const CSqlTableChrono::RacePoints& points = results->points;
    if (!points.baseTime) return {};
    return {"Temps de base inter-catégorie : " + FormatPointsValue(points.baseTime),
        "Coefficient correcteur : " + FormatPointsValue(points.coefficient)};
}

void CReportFreestyle::NamePhase()
{
    if (!base->phaseLabel.isEmpty()) subtitle += "  " + base->phaseLabel;
}

bool CReportParticipantFreestyle::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportFreestyle::OpenEdition(code, race, given)) return false;
    AskPageBreaks();
    return true;
}

bool CReportDepartFreestyle::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportParticipantFreestyle::OpenEdition(code, race, given)) return false;
    NamePhase();
    return true;
}

bool CReportResultatFreestyle::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (code.contains("FRE_RESULTAT")) FillFinalCategoryRank(race);
    if (!CReportFreestyle::OpenEdition(code, race, given)) return false;
    NamePhase();
    if (code.contains("RUN")) subtitle += "  Run N° " + QString::number(base->currentFreestyleRun);
    return true;
}
