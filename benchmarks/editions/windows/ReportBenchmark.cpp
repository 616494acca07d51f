// The complete result of a slalom of two runs and 25 gates, from its loaded table; the list from which it is chosen.
#include "designer/preview/Previews.h"
#include "editions/FullRace.h"
#include "editions/slalom/SlalomResults.h"
#include "editions/windows/CourseEdition.h"
#include "report/BareHaru.h"
#include "report/output/DocumentFiles.h"
#include "ui/Look.h"

namespace {

void Print(CSqlTableChrono& results, const ReportOptions& options)
{
    CReportResultatCompletCanoe report;
    Require(report.OpenEdition("SLALOM_RESULTAT_COURSE_COMPLET", results, options) && report.Print(), "the report");
}

struct Race : FullRace {
    explicit Race(int boats) : FullRace({.boats = boats}) {}
    Work ToPdf()
    {
        return {[this] {
                    Print(results, {[this](const QString&) { return document.get(); }});
                    Require(WritePdf(*document, HomeFolder() + "a.pdf"), "the PDF");
                },
            [this] {
                results = loaded;
                document = std::make_unique<ReportDocument>();
            }};
    }
    const CSqlTableChrono loaded = Load();
    CSqlTableChrono results;
    std::unique_ptr<ReportDocument> document;
};

std::vector<QByteArray> TextsOf(const ReportDocument& document)
{
    std::vector<QByteArray> texts;
    for (int id = 0; id < document.GetObjectCount(); ++id)
        if (const QString text = document.GetObjectText(id); !text.isEmpty()) texts.push_back(text.toLatin1());
    return texts;
}

}

void Measure()
{
    ApplyLook();
    Race race(300), tenfold(3000);
    Time(race.ToPdf());
    const std::vector<QByteArray> texts = TextsOf(*race.document);
    const auto bare = [&] { BareHaru(texts, HomeFolder() + "a.pdf"); };
    Compare("complete result of 300 boats to PDF, beside libharu", race.ToPdf(), bare, Ratio(10));
    Compare("the same of 3,000 boats, beside 300", tenfold.ToPdf(), race.ToPdf(), Ratio(12));

    const auto show = [&] {
        race.results = race.Load();
        Print(race.results, {[](const QString& title) { return RdiOpenDoc(nullptr, title); }});
        QApplication::processEvents();
    };
    Report({"the same from the database to its preview", Time({show, CloseAllPreviews})}, AtMost(200));
    CloseAllPreviews();

    tenfold.base.GetTable("Liste_Coureur")->SetNbRows(60000);
    const auto list = [](const Race& ofRace) { CCourseEdition(ofRace.base, {}, nullptr).grab(); };
    Compare(
        "the list of reports, 60,000 licensees in memory / none",
        [&] { list(tenfold); },
        [&] { list(race); },
        Ratio(1.5));
}
