#pragma once
#include "editions/reports/ReportCourse.h"

/// A report of a race that is timed: slalom, descent, marathon.
class CReportCanoe : public CReportCourse {
protected:
    void PrepareColumns() override;
    void SortByOrderText() override;
};
