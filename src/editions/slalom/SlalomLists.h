#pragma once
#include "editions/reports/RegroupedList.h"
#include "editions/slalom/ReportCanoe.h"

/// The boats of a timed race, and its clubs in a challenge. It asks whether each group is to have its page.
class CReportParticipantCanoe : public CReportCanoe {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

/// The start list of a run, of the categories or of a final. After the first run its time takes the place of the points.
class CReportDepartCanoe : public CReportParticipantCanoe {
public:
    bool OpenEdition(const QString& code, CSqlTableChrono& results, const ReportOptions& options) override;
};

using CReportDepartRegroupInscritCategCanoe = RegroupedList<CReportCanoe>;
