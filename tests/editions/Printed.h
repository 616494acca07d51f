#pragma once
#include "editions/reports/ReportCourse.h"
#include "OwnHome.h"
#include "User.h"

/// A report in a document without a window, printed on 26 May 2024 at 17h05:09:
///
///     Printed printed;
///     ASSERT_TRUE(printed.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE", results));
///     ExpectGoodPages(printed.document);
struct Printed {
    ReportDocument document;
    ReportOptions options{.openDocument = [this](const QString&) { return &document; },
        .clock = [] { return QDateTime({2024, 5, 26}, {17, 5, 9}); }};

    template <class Report> bool Print(const QString& code, CSqlTableChrono results)
    {
        Report report;
        return report.OpenEdition(code, results, options) && report.Print();
    }
};

/// Results by category and scratch with the columns that a test counts on, whatever the shipped layouts hold.
struct KnownColumns : OwnHome {
    KnownColumns();
};

/// The lines of a document, or of one page, without their empty cells: "1|12|MARTIN Zoé|95,31". The body is what stands
/// between the column titles and the footer.
QStringList LinesOf(const ReportDocument& document, int page = 0);
QStringList BodyOf(const ReportDocument& document, int page = 0);

/// No page is empty or ends with a heading; no text is cut, too small to read, overlaps another or a picture, or leaves the
/// margins. With PICTURES=<folder> in the environment the document is left there as a PDF of that name.
void ExpectGoodPages(const ReportDocument& document, const QString& name = {});
