#include "editions/dispatch/EditionDispatch.h"
#include "core/Notify.h"
#include "core/Profile.h"
#include "data/OpenDatabase.h"
#include "data/values/SqlText.h"
#include "editions/dispatch/EditionBoats.h"
#include "editions/freestyle/ReportFreestyleJugesDetail.h"
#include "editions/settings/LayoutFile.h"
#include "editions/slalom/ClubChallenge.h"
#include "editions/slalom/JudgeSheets.h"
#include "editions/slalom/SlalomLists.h"
#include "editions/slalom/SlalomResults.h"
#include "results/BoatCategories.h"
#include "results/FinalRun.h"
#include "results/FreestyleHeats.h"
#include "results/Progress.h"

namespace {

using enum EditionPlan::Output;

struct Answers {
    CSqlTableChrono::Selection selection;
    QString boat = {};
};

bool IsWhole(const CBase& race, const Reading& reading)
{
    if (!reading.IsWhole()) Notify(DescribeFailure(race, "Rien n'a été édité"), "Edition", Icon::Error);
    return reading.IsWhole();
}

bool HasBoats(const CBase& race, const Reading& reading, const CSqlTable& boats)
{
    if (!IsWhole(race, reading)) return false;
    if (boats.GetNbRows() == 0) Notify("Aucun bateau à éditer.", "Edition", Icon::Warning);
    return boats.GetNbRows() > 0;
}

// ---- Prompts

bool HasPhases(const CBase& race)
{
    if (race.GetTable("Epreuve_Freestyle_Categorie")->GetNbRows() > 0) return true;
    Notify("Ce freestyle n'a pas encore de phases : choisissez-les dans « Résultat » (F8).", "Edition", Icon::Warning);
    return false;
}

bool AskBoat(CBase& race, const EditionPlan& plan, EditionDesk& desk, Answers& answers)
{
    const Reading reading(race.driver);
    const auto boats = LoadResults(race, plan.Has(EditionPlan::OfRun));
    if (!HasBoats(race, reading, *boats)) return false;
    const auto boat = boats->GetNbRows() == 1 ? boats->GetCell(0, "Code_coureur") : desk.AskBoat(*boats);
    answers.boat = boat.value_or(QString());
    return boat.has_value();
}

// A start list is wanted of the run to come, results of that in whose window they are asked for, else of the last one.
int ProposeRun(const CSqlTableChrono& results, const EditionPlan& plan, const EditionDesk& desk)
{
    const int run = GetProgress(results).run;
    if (plan.output == StartList) return std::min(run + 1, results.nbRuns);
    return desk.IsInRun() ? results.base->currentRun : std::max(run, 1);
}

std::optional<Answers> Ask(CBase& race, const EditionPlan& plan, EditionDesk& desk)
{
    const Reading reading(race.driver);
    const auto everybody = LoadResults(race, false);
    if (!HasBoats(race, reading, *everybody)) return {};
    Answers answers;
    const auto ask = [&](EditionPlan::Prompt prompt) {
        switch (prompt) {
        case EditionPlan::Criteria: return desk.SelectCriteria(*everybody);
        case EditionPlan::Run: race.currentRun = ProposeRun(*everybody, plan, desk); return desk.AskRun(race);
        case EditionPlan::Phase: return HasPhases(race) && desk.AskPhase(race);
        case EditionPlan::Boat: return AskBoat(race, plan, desk, answers);
        case EditionPlan::FreestyleRun: break;
        }
        const std::optional<int> run = desk.AskFreestyleRun(race.GetFreestyleNbRuns(race.currentRun));
        race.currentFreestyleRun = run.value_or(0);
        return run.has_value();
    };
    if (!std::ranges::all_of(plan.prompts, ask)) return {};
    answers.selection = everybody->selection;
    return answers;
}

// ---- What is made

std::unique_ptr<CReportCourse> MakeReport(EditionPlan::Output output, const QString& boat)
{
    switch (output) {
    case Participants:
    case ClubPoints:
    case ClubStandings: return std::make_unique<CReportParticipantCanoe>();
    case StartList: return std::make_unique<CReportDepartCanoe>();
    case RegroupedStartList: return std::make_unique<CReportDepartRegroupInscritCategCanoe>();
    case RaceResult: return std::make_unique<CReportResultatCanoe>();
    case RunResult: return std::make_unique<CReportResultatMancheCanoe>();
    case CompleteResult: return std::make_unique<CReportResultatCompletCanoe>();
    case CompleteResultV2: return std::make_unique<CReportResultatCompletCanoeV2>();
    case TwoSheets: return std::make_unique<CReportCanoe2Fiches>();
    case TenSheets: return std::make_unique<CReportCanoe10Fiches>();
    case FreestyleParticipants: return std::make_unique<CReportParticipantFreestyle>();
    case FreestyleStartList: return std::make_unique<CReportDepartFreestyle>();
    case FreestyleRegroupedStartList: return std::make_unique<CReportDepartRegroupInscritCategFreestyle>();
    case FreestyleResult: return std::make_unique<CReportResultatFreestyle>();
    case FreestyleJudgesDetail: return std::make_unique<CReportFreestyleJugesDetail>(boat);
    default: return nullptr;
    }
}

// What the user makes of the layout is kept for when the report asks for it, which is after it got its boats. False: it was
// cancelled.
bool AskLayout(CBase& race, const QString& code, const EditionPlan& plan, ReportOptions& options)
{
    if (!options.editLayout) return true;
    const Reading reading(race.driver);
    const auto boats = LoadResults(race, false);
    if (!HasBoats(race, reading, *boats)) return false;
    CEditionSettings file;
    file.OpenOwn(EditionFileName(race, options.sharedFile));
    ReportDefinition layout = ReadLayout(file, code);
    layout.ofPhase = std::ranges::count(plan.prompts, EditionPlan::Phase) > 0;
    FitToRuns(layout, *boats);
    if (!options.editLayout(layout, *boats)) return false;
    options.editLayout = [=](ReportDefinition& given, const CSqlTable&) {
        given = layout;
        return true;
    };
    return true;
}

// The boats are read after the last prompt: they go on finishing under a dialog.
void Print(CBase& race, const QString& code, const EditionPlan& plan, const Answers& answers, ReportOptions options)
{
    if (!AskLayout(race, code, plan, options)) return;
    const Reading reading(race.driver);
    EditionBoats boats(race, plan, answers.selection);
    if (!HasBoats(race, reading, *boats.results)) return;
    if (const QString tie = DescribeUndecided(*boats.results); !tie.isEmpty()) Notify(tie, "Edition", Icon::Warning);
    if (plan.output == ClubPoints) GenerateClubChallenge(*boats.results, code);
    if (plan.output == ClubStandings) RankClubChallenge(*boats.results, code);
    options.nonFinalists = &boats.nonFinalists;
    options.entrants = &boats.entrants;
    const auto report = MakeReport(plan.output, answers.boat);
    if (!report || !report->OpenEdition(code, *boats.results, options)) return;
    if (plan.Has(EditionPlan::SelectLast)) boats.KeepSelected();
    if (HasBoats(race, reading, *boats.results) && report->Print()) boats.Store();
}

void Send(CBase& race, const QString& code, const EditionPlan& plan, const Answers& answers, EditionDesk& desk)
{
    const Reading reading(race.driver);
    const EditionBoats boats(race, plan, answers.selection);
    if (!HasBoats(race, reading, *boats.results)) return;
    if (plan.Has(EditionPlan::WarnObsolete)) Notify("Fonction obsolete !");
    if (plan.output == Handhelds) return desk.SendToHandhelds(*boats.results, code);
    boats.results->OrderBy(QString("Rang%1,Dossard").arg(race.currentRun));
    desk.SendToTimer(*boats.results);
}

void RunTemplateEdition(CBase& race, const TemplatePlan& plan, EditionDesk& desk)
{
    if (!plan.isChallenge) return void(desk.RunTemplate(race, plan.file, plan.parameters));
    const Reading reading(race.driver);
    race.LoadEventTable("Resultat");
    if (!IsWhole(race, reading)) return;
    auto boats = std::make_unique<CSqlTable>(*race.GetTable("Resultat"));
    boats->SetName("CHRONO");
    CompleteBoats(race, *boats);
    race.AddTable(std::move(boats));
    Transaction transaction(race.driver);
    if (desk.RunTemplate(race, plan.file, plan.parameters)) transaction.Commit();
}

EditionPlan PlanOf(const QString& code, const CBase& race)
{
    const QString activity = race.GetCodeActivite();
    if (activity == "FRE") return PlanFreestyleEdition(code);
    if (IsLongDistance(activity)) return PlanLongDistanceEdition(code);
    return PlanSlalomEdition(code, activity == "SLA" && IsTypeFinale(race));
}

}

void PrintEdition(CBase race, const QString& code, EditionDesk& desk, const ReportOptions& options)
{
    const Reading reading(race.driver);
    race.InitCurrentEvent();
    if (!IsWhole(race, reading)) return;
    if (const auto plan = PlanTemplateEdition(code)) return RunTemplateEdition(race, *plan, desk);
    const EditionPlan plan = PlanOf(code, race);
    if (plan.output == Nothing) return;

    const bool isOfThisRace = race.currentRun >= 1 && race.currentRun <= race.nbRuns; // it may be left from another
    const bool asksPhase = std::ranges::count(plan.prompts, EditionPlan::Phase) > 0;  // and proposes the current one
    if (!asksPhase) race.currentRun = plan.run ? plan.run : isOfThisRace ? race.currentRun : 1;
    if (plan.run == EditionPlan::lastRun) race.currentRun = race.nbRuns;

    const std::optional<Answers> answers = Ask(race, plan, desk);
    if (!answers) return;
    if (plan.output == Handhelds || plan.output == TimingDevice) Send(race, code, plan, *answers, desk);
    else Print(race, code, plan, *answers, options);
}

bool ShowsJudgeSheets(const CBase& race)
{
    return race.GetCodeActivite() == "FRE" || profile().Number("FICHE", "PREVIEW") != 0;
}

void PrintJudgeSheet(CBase race, const QString& boat, ReportOptions options)
{
    const QString code = race.GetCodeActivite() == "FRE"                ? "FRE_FICHES_DETAIL_RUN"
                         : profile().Number("FICHE", "VALEUR", 2) == 10 ? "SLALOM_RESULTAT_10FICHE"
                                                                        : "SLALOM_RESULTAT_2FICHE";
    options.preview = ShowsJudgeSheets(race);
    Answers answers{{}, boat};
    answers.selection.condition = "Code_coureur = " + SqlText(boat);
    Print(race, code, PlanOf(code, race), answers, options);
}
