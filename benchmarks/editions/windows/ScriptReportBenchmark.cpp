// The results by category of 300 boats, from the database: by the menu's script, and by the classic report.
#include "Bench.h"
#include "designer/preview/Previews.h"
#include "editions/FullRace.h"
#include "editions/slalom/SlalomResults.h"
#include "editions/windows/MenuEntryReport.h"
#include "report/output/DocumentFiles.h"
#include "ui/Look.h"

void Measure()
{
    ApplyLook();
    const QString key = "SLALOM_RESULTAT_COURSE";
    FullRace race({.boats = 300});
    std::unique_ptr<CLuaReport> report;
    const auto scripted = [&] {
        report = std::make_unique<MenuEntryReport>(race.base, "SLALOM", key);
        Require(report->Print(key), "the script");
    };
    const auto classic = [&] {
        CSqlTableChrono results = race.Load();
        CReportResultatCanoe printing;
        const ReportOptions options{[](const QString& title) { return RdiOpenDoc(nullptr, title); }};
        Require(printing.OpenEdition(key, results, options) && printing.Print(), "the classic report");
    };
    const auto then = [&](auto print, auto use) { return Work([=] { print(), use(); }, CloseAllPreviews); };
    const auto show = [] { QApplication::processEvents(); };
    const auto write = [] { Require(WritePdf(OpenPreviewList().last()->document, HomeFolder() + "a.pdf"), "the PDF"); };

    Compare("script report of 300 boats to its preview, beside the classic one",
        then(scripted, show),
        then(classic, show),
        Ratio(2));
    Compare("the same to PDF", then(scripted, write), then(classic, write), Ratio(2));
    CloseAllPreviews();
}
