#pragma once
#include "editions/reports/ReportCourse.h"

/// From the code of a report to its pages. Both functions work on a copy of the competition, so that printing never
/// changes the run that a window is timing.

/// The person who asked for a report, and the devices at hand. A prompt that is cancelled answers false or none.
class EditionDesk {
public:
    virtual bool SelectCriteria(CSqlTableChrono& boats) = 0; // fills their selection
    virtual bool IsInRun() const = 0;                        // in the window of the current run
    virtual bool AskRun(CBase& race) = 0;                    // sets its current run, which is proposed
    virtual bool AskPhase(CBase& race) = 0;                  // the same, with the label of the phase
    virtual std::optional<int> AskFreestyleRun(int highest) = 0;
    virtual std::optional<QString> AskBoat(const CSqlTable& boats) = 0; // its Code_coureur

    virtual void SendToHandhelds(const CSqlTableChrono& boats, const QString& code) = 0;
    virtual void SendToTimer(const CSqlTable& boats) = 0;
    virtual bool RunTemplate(CBase& race, const QString& file, const QStringList& parameters) = 0; // false: it failed

protected:
    ~EditionDesk() = default;
};

void PrintEdition(CBase competition, const QString& code, EditionDesk& desk, const ReportOptions& options);

/// The judges' sheet of one boat in the current run, without a question. That of a freestyle is shown; that of a slalom is as
/// the section FICHE of the settings says: VALEUR=10 for the form of ten boats, PREVIEW=1 to see it in place of printing it
/// at once.
void PrintJudgeSheet(CBase competition, const QString& boat, ReportOptions options);
bool ShowsJudgeSheets(const CBase& competition);
