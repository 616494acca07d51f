#pragma once
#include "editions/reports/ReportCourse.h"

/// A report of a race that is timed: slalom, descent, marathon.
class CReportCanoe : public CReportCourse {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;

protected:
    void PrepareColumns() override;
    void SortByOrderText() override;
    QStringList PointsLine() const override;
    QString GroupHeading(int row) const override;

private:
    QString pointsLine; // it counts the boats that the points came from, of which some may not be printed
};
