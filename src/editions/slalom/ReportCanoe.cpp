#include "editions/slalom/ReportCanoe.h"
#include "editions/slalom/PointsLine.h"
#include "editions/slalom/QualifFinale.h"
#include "editions/slalom/SlalomMacros.h"
#include "results/Ranks.h"
#include "results/SplitTimes.h"

bool CReportCanoe::OpenEdition(const QString& code, CSqlTableChrono& race, const ReportOptions& given)
{
    if (!CReportCourse::OpenEdition(code, race, given)) return false;
    pointsLine = RacePointsLine(race);
    ComputeQualifFinaleRanks(race, options.nonFinalists);
    return true;
}

void CReportCanoe::PrepareColumns()
{
    if (layout.orderBy.contains("@BEST_TIME")) ComputeBestRun(*results);
    ExpandSlalomColumns(layout.columns, *results, Run(), groupColumn);
    if (layout.initInter > 0) ComputeSplitTimes(*results, layout.initInter, 2);
}

void CReportCanoe::SortByOrderText() { ApplySlalomOrder(layout.orderBy, *results, Run()); }

QStringList CReportCanoe::PointsLine() const { return pointsLine.isEmpty() ? QStringList() : QStringList{pointsLine}; }

QString CReportCanoe::GroupHeading(int row) const
{
    const QString heading = CReportCourse::GroupHeading(row), round = DescribeRound(*table, row);
    return round.isEmpty() ? heading : heading + " : " + round;
}
