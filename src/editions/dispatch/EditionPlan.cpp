#include "editions/dispatch/EditionPlan.h"
#include "results/HeatLevels.h"
#include <span>

namespace {

using enum EditionPlan::Output;
using enum EditionPlan::Prompt;
using enum EditionPlan::Step;

/// A word that a code holds; with "^" it begins the code, with "$" it ends it.
bool Matches(const QString& code, QString word)
{
    const bool begins = word.startsWith('^'), ends = word.endsWith('$');
    word = word.sliced(begins).chopped(ends);
    return begins && ends ? code == word : begins ? code.startsWith(word) : code.contains(word);
}

/// The first row of a table whose two words a code holds gives its plan: so the kinds stand in the order in which they
/// prevail, and within a kind the special before the general.
struct Rule {
    const char *kind, *word;
    EditionPlan plan;
};

const Rule kindsBeforeResults[] = {
    {"^SLALOM_CLUB", "GENERATION", {ClubPoints}},
    {"^SLALOM_CLUB", "EDITION", {ClubStandings}},
    {"^SLALOM_CLUB", "", {}},
    {"^CHRONO", "DEPART", {TimingDevice, {Criteria}, OfRun}},
    {"^CHRONO", "", {}},
    {"^PALMPILOT", "", {Handhelds, {Criteria}}},
    {"^GROUPE", "", {}},
    {"HOMOLOGATION", "", {}},
};

const Rule slalomRules[] = {
    {"RESULTAT", "^SLALOM_RESULTAT_2FICHE$", {TwoSheets, {Criteria, Run}, OfRun}},
    {"RESULTAT", "^SLALOM_RESULTAT_10FICHE$", {TenSheets, {Criteria, Run}, OfRun}},
    {"RESULTAT", "^CANOE_RESULTAT_MANCHE$", {RunResult, {Criteria, Run}, OfRun}},
    {"RESULTAT", "^CANOE_RESULTAT_COURSE_OFFICIEL_DEMI_FINALE$", {RaceResult, {Criteria}, 0, 1}},
    {"RESULTAT", "^CANOE_RESULTAT_COURSE_OFFICIEL_FINALE$", {RaceResult, {Criteria}, OfRun, EditionPlan::lastRun}},
    {"RESULTAT", "SLALOM_RESULTAT_COURSE_COMPLET_MANCHE", {CompleteResult, {Criteria, Run}, OfRun}},
    {"RESULTAT", "SLALOM_RESULTAT_COURSE_COMPLET_V2", {CompleteResultV2, {Criteria}}},
    {"RESULTAT", "SLALOM_RESULTAT_COURSE_COMPLET", {CompleteResult, {Criteria}}},
    {"RESULTAT", "^SLALOM_RESULTAT_MANCHE", {RunResult, {Criteria, Run}, OfRun | DropUntimed | SelectLast}},
    {"RESULTAT", "_OFFICIEL", {RaceResult, {Criteria}, StoreRanking | SelectLast}},
    {"RESULTAT", "", {RaceResult, {Criteria}, SelectLast}},
    {"DEPART", "^SLALOM_DEPART_REGROUP_INSCRIT_CATEG$", {RegroupedStartList}},
    {"DEPART", "SLALOM_DEPART_FINALE_DEMI_FINALE", {StartList, {Criteria}, 0, 1}},
    {"DEPART", "SLALOM_DEPART_FINALE", {StartList, {Criteria}, OfRun, EditionPlan::lastRun}},
    {"DEPART", "SLALOM_DEPART_CATEGORIE", {StartList, {Criteria}}},
    {"DEPART", "", {StartList, {Run, Criteria}, OfRun}},
    {"PARTICIPANT", "", {Participants, {Criteria}}},
};

const Rule longDistanceRules[] = {
    {"RESULTAT", "RESULTAT_2FICHE", {TwoSheets, {Criteria, Run}, OfRun}},
    {"RESULTAT", "RESULTAT_10FICHE", {TenSheets, {Criteria, Run}, OfRun}},
    {"RESULTAT", "RESULTAT_MANCHE", {RunResult, {Criteria, Run}, OfRun | SelectLast}},
    {"RESULTAT", "RESULTAT_COURSE_COMPLET_MANCHE", {CompleteResult, {Criteria, Run}, OfRun}},
    {"RESULTAT", "RESULTAT_COURSE_COMPLET", {CompleteResult, {Criteria}}},
    {"RESULTAT", "_OFFICIEL", {RaceResult, {Criteria}, StoreRanking | SelectLast}},
    {"RESULTAT", "", {RaceResult, {Criteria}, SelectLast}},
    {"DEPART", "DEPART_REGROUP_INSCRIT_CATEG", {RegroupedStartList}},
    {"DEPART", "DEPART_CATEGORIE", {StartList, {Criteria}}},
    {"DEPART", "", {StartList, {Run, Criteria}, OfRun}},
    {"PARTICIPANT", "", {Participants, {Criteria}}},
};

const Rule freestyleRules[] = {
    {"RESULTAT", "RUN", {FreestyleResult, {Criteria, FreestyleRun}, SelectLast}},
    {"RESULTAT", "", {FreestyleResult, {Criteria}, SelectLast}},
    {"DEPART", "DEPART_REGROUP_INSCRIT_CATEG", {FreestyleRegroupedStartList}},
    {"DEPART", "", {FreestyleStartList, {Criteria}, OfRun}},
    {"FICHES", "_DETAIL", {FreestyleJudgesDetail, {Boat}}},
    {"FICHES", "", {}},
    {"PARTICIPANT", "", {FreestyleParticipants, {Criteria}}},
};

std::optional<EditionPlan> FindPlan(const QString& code, std::span<const Rule> rules)
{
    for (const auto& [kind, word, plan] : rules)
        if (Matches(code, kind) && Matches(code, word)) return plan;
    return {};
}

EditionPlan PlanTimedRace(const QString& code, std::span<const Rule> rules)
{
    EditionPlan plan = FindPlan(code, kindsBeforeResults).value_or(FindPlan(code, rules).value_or(EditionPlan()));
    if (code.contains("OFFICIEL")) plan.steps |= DropNonStarters;
    if (code.contains("STARTER")) plan.steps |= FillBibs;
    return plan;
}

}

EditionPlan PlanSlalomEdition(const QString& code, bool isFinal)
{
    EditionPlan plan = PlanTimedRace(code, slalomRules);
    if (plan.output == Handhelds) plan.steps |= WarnObsolete;
    if (code.startsWith("SLALOM_RESULTAT_QUALIF_FINALE")) plan.steps |= AddQualification;
    const bool asksRun = std::ranges::count(plan.prompts, Run) > 0;
    if (!plan.run && !asksRun && (isFinal || plan.Has(AddQualification))) plan.run = 1;
    return plan;
}

EditionPlan PlanLongDistanceEdition(const QString& code)
{
    EditionPlan plan = PlanTimedRace(code, longDistanceRules);
    if (plan.Has(FillBibs)) plan.steps |= CopyCategory;
    return plan;
}

EditionPlan PlanFreestyleEdition(const QString& code)
{
    EditionPlan plan = FindPlan(code, freestyleRules).value_or(EditionPlan());
    if (plan.output == Nothing) return plan;
    plan.run = firstLevel;
    if (plan.output == FreestyleJudgesDetail && code.contains("RUN")) plan.prompts = {FreestyleRun, Boat};
    if (code.contains("MANCHE") || code.contains("RUN")) {
        plan.prompts.insert(plan.prompts.begin(), Phase);
        plan.steps |= OfRun;
    }
    return plan;
}

std::optional<TemplatePlan> PlanTemplateEdition(const QString& code)
{
    if (!code.contains("_ARV_")) return {};
    const QString file = code.section("_ARV_", 1) + ".ARV";
    if (!code.contains("CHA_ARV_CHALLENGE")) return TemplatePlan{file};
    if (code == "CHA_ARV_CHALLENGE_DETAIL") return TemplatePlan{"CHALLENGE.ARV", {"2", "", ""}, true};
    if (code == "CHA_ARV_CHALLENGE_NORDIC") return TemplatePlan{"CHALLENGE_PAYSAGE.ARV", {"2", "", ""}, true};
    return TemplatePlan{file, {"1", "", ""}, true};
}
