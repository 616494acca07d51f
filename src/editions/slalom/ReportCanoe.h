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
};
