#pragma once
#include "editions/reports/RegroupedList.h"

/// A report of a freestyle race, whose phases stand where other races have runs.
class CReportFreestyle : public CReportCourse {
protected:
    void PrepareColumns() override;
    void SortByOrderText() override;
    QStringList PointsLine() const override;
    void NamePhase(); // in the subtitle, when one was chosen
};

/// The boats of the race. It asks whether each group is to have its page.
class CReportParticipantFreestyle : public CReportFreestyle {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

/// The start list of a phase.
class CReportDepartFreestyle : public CReportParticipantFreestyle {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

using CReportDepartRegroupInscritCategFreestyle = RegroupedList<CReportFreestyle>;

/// The result of the race, of a phase or, when its code holds "RUN", of one run.
class CReportResultatFreestyle : public CReportFreestyle {
public:
    CReportResultatFreestyle() { isResult = true; }
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};
