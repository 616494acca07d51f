#include "editions/dispatch/EditionPlan.h"
#include "data/documents/IniDocument.h"
#include "editions/dispatch/EditionList.h"
#include "User.h"

using enum EditionPlan::Output;
using enum EditionPlan::Prompt;
using enum EditionPlan::Step;
using PlanCase = std::pair<const char*, EditionPlan>;

TEST(EditionPlan, OfASlalom)
{
    for (const auto& [code, plan] :
        std::initializer_list<PlanCase>{{"CHRONO_DEPART", {TimingDevice, {Criteria}, OfRun}},
            {"CHRONO_RESULTAT", {}},
            {"PALMPILOT_DEPART", {Handhelds, {Criteria}, WarnObsolete}},
            {"GROUPE_DEPART", {}},
            {"RESULTAT_HOMOLOGATION", {}},
            {"SLALOM_ETIQUETTE", {}},
            {"slalom_resultat", {}},
            {"ETIQUETTE_PARTICIPANT", {Participants, {Criteria}}},
            {"PARTICIPANT_DEPART", {StartList, {EditionPlan::Run, Criteria}, OfRun}},
            {"SLALOM_DEPART_STARTER", {StartList, {EditionPlan::Run, Criteria}, OfRun | FillBibs}},
            {"SLALOM_DEPART_FINALE_DEMI_FINALE", {StartList, {Criteria}, 0, 1}},
            {"SLALOM_DEPART_FINALE_FINALE", {StartList, {Criteria}, OfRun, EditionPlan::lastRun}},
            {"SLALOM_RESULTAT_COURSE_COMPLET_V2", {CompleteResultV2, {Criteria}}},
            {"SLALOM_RESULTAT_2FICHE_BIS", {RaceResult, {Criteria}, SelectLast}},
            {"SLALOM_RESULTAT_MANCHE_CLUB",
                {RunResult, {Criteria, EditionPlan::Run}, OfRun | DropUntimed | SelectLast}},
            {"RESULTAT_OFFICIEL", {RaceResult, {Criteria}, DropNonStarters | StoreRanking | SelectLast}},
            {"CANOE_RESULTAT_COURSE_OFFICIEL_FINALE",
                {RaceResult, {Criteria}, DropNonStarters | OfRun, EditionPlan::lastRun}},
            {"SLALOM_RESULTAT_QUALIF_FINALE", {RaceResult, {Criteria}, AddQualification | SelectLast, 1}},
            {"SLALOM_CLUB_RESULTAT_EDITION", {ClubStandings}}})
        EXPECT_TRUE(PlanSlalomEdition(code, false) == plan) << code;
    EXPECT_EQ(PlanSlalomEdition("SLALOM_RESULTAT_COURSE", true).run, 1);
    EXPECT_EQ(PlanSlalomEdition("SLALOM_DEPART_FINALE_FINALE", true).run, EditionPlan::lastRun);
}

TEST(EditionPlan, OfOtherRaces)
{
    for (const auto& [code, plan] : std::initializer_list<PlanCase>{
             {"DES_RESULTAT_MANCHE", {RunResult, {Criteria, EditionPlan::Run}, OfRun | SelectLast}},
             {"DES_RESULTAT_COURSE_COMPLET_MANCHE", {CompleteResult, {Criteria, EditionPlan::Run}, OfRun}},
             {"DES_DEPART_CATEGORIE", {StartList, {Criteria}}},
             {"DES_DEPART_STARTER", {StartList, {EditionPlan::Run, Criteria}, OfRun | FillBibs | CopyCategory}},
             {"PALMPILOT_DEPART", {Handhelds, {Criteria}}}})
        EXPECT_TRUE(PlanLongDistanceEdition(code) == plan) << code;
    for (const auto& [code, plan] :
        std::initializer_list<PlanCase>{{"FRE_RESULTAT", {FreestyleResult, {Criteria}, SelectLast, 32}},
            {"FRE_RESULTAT_MANCHE_RUN", {FreestyleResult, {Phase, Criteria, FreestyleRun}, OfRun | SelectLast, 32}},
            {"FRE_DEPART_CATEGORIE_MANCHE", {FreestyleStartList, {Phase, Criteria}, OfRun, 32}},
            {"FRE_FICHES_DETAIL_RUN", {FreestyleJudgesDetail, {Phase, FreestyleRun, Boat}, OfRun, 32}},
            {"FRE_PARTICIPANT_FICHES_RUN", {}}})
        EXPECT_TRUE(PlanFreestyleEdition(code) == plan) << code;
}

TEST(EditionList, EndsAtTheFirstMissingKeyAndFindsAPreselection)
{
    CIniDocument file;
    for (const auto& [section, key, value] : {std::array{"EDITION", "Section1", "Departs"},
             {"EDITION", "Section2", "R|Résultats | tous"},
             {"EDITION", "Section3", "V|Vide"},
             {"EDITION", "Section5", "R|Perdue"},
             {"R", "Edition1", "CANOE_RESULTAT_MANCHE|Manche"},
             {"R", "Edition2", "SLALOM_RESULTAT_COURSE|Course"},
             {"V", "Edition1", "-"},
             {"V", "Edition2", "PERDUE|Perdue"}})
        file.SetString(section, key, value);
    const EditionList list(file);
    ASSERT_EQ(list.groups.size(), 2u);
    EXPECT_EQ(list.groups[0].label, "Résultats | tous");
    EXPECT_TRUE(list.groups[1].editions.empty());
    EXPECT_EQ(list.FindCode("SLALOM_RESULTAT"), "SLALOM_RESULTAT_COURSE");
    EXPECT_EQ(list.FindCode("SLA_RESULTAT"), "CANOE_RESULTAT_MANCHE");
    EXPECT_EQ(list.FindCode("AUTRE"), "");
}
