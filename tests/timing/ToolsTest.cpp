#include "timing/run/Ouvreurs.h"
#include "timing/Timing.h"
#include "timing/tools/MedalLimits.h"
#include "timing/tools/Phases.h"
#include "timing/tools/TimeSum.h"

TEST(TimeSum, EachTermFollowsFromTheTwoOthers)
{
    using enum TimeSum::Term;
    const struct {
        TimeSum::Term unknown;
        QString typed, shown;
    } cases[] = {{Time, "10:00:00.000|10:01:30.5|x", "10h00:00.000|10h01:30.500|00h01:30.500"},
        {Time, "10:00:00.000|9:00:00.000|x", "10h00:00.000|09h00:00.000|"},
        {Time, "Abs|10:00:00.000|", "Abs|10h00:00.000|"},
        {Finish, "10:00:05||1:30", "10h00:05.000|10h01:35.000|00h01:30.000"},
        {Time, "||", "||"},
        {Start, "|10:01:30.500|1:30.500", "10h00:00.000|10h01:30.500|00h01:30.500"},
        {Start, "x|1:00.000|1:00.001", "|00h01:00.000|00h01:00.001"},
        {Start, "|1:00.000|1:00.000", "Nt|00h01:00.000|00h01:00.000"},
        {Finish, "10:00:00.000||1:30.500", "10h00:00.000|10h01:30.500|00h01:30.500"},
        {Finish, "||", "|Nt|"}};
    for (const auto& [unknown, typed, shown] : cases) {
        const QStringList texts = typed.split('|');
        TimeSum sum{{texts[0], texts[1], texts[2]}};
        sum.Solve(unknown, "%2hh%2m:%2s.%3f");
        EXPECT_EQ(QStringList(sum.texts.begin(), sum.texts.end()).join('|'), shown);
    }
}

TEST(MedalLimits, FollowTheBestOpener)
{
    Timing race;
    int order = 0;
    for (const auto& [label, bound] : {std::pair{"Or", 13}, {"Argent", 20}, {"", 30}, {"Bronze", 40}})
        race.Insert("Medaille", {{"Code_evenement", 1}, {"Ordre", ++order}, {"Libelle", label}, {"Borne_sup", bound}});
    const auto shown = [&] {
        race.Open();
        Ouvreurs(race->GetBase()).Table().SetColumnFormat("Base", "%xs.%3f");
        const MedalLimits limits(race->GetBase());
        QStringList texts{limits.ouvreur, limits.handicap, limits.time, limits.baseTime};
        for (const auto& [label, bound, limit] : limits.medals) texts << label + bound + " " + limit;
        return texts.join('|');
    };
    EXPECT_EQ(shown(), "||||Or 13.00% |Argent 20.00% ");

    for (const auto& [name, time, handicap] : {std::tuple{"LENT", 105000, 0}, {"VIF", 110000, 10}})
        race.Insert("Epreuve_Alpine_Manche_Ouvreur",
            {{"Code_evenement", 1}, {"Code_epreuve", 1}, {"Code_manche", 1}, {"Code", ++order}},
            {{"Nom", name}, {"Prenom", "Luc"}, {"Tps", time}, {"Handicap", handicap}});
    EXPECT_EQ(shown(), "VIF Luc| 10.00|110.000|100.000|Or 13.00% 113.000|Argent 20.00% 120.000");
    race.driver.Execute("Update Epreuve Set Id_discipline = 'SAUT'");
    race.base.InitCurrentEvent();
    EXPECT_EQ(shown(), "VIF Luc| 10.00|110.000|100.000|Or 13.00% 87.000|Argent 20.00% 80.000");
}

TEST(Phases, OneMoreOpensWithEachThatIsJudged)
{
    Database database;
    const int id = database.AddCompetition("FRE");
    for (const auto& [category, level, label] :
        {std::tuple{"K1H", 1, "Finale"}, {"K1H", 2, "Demi"}, {"K1D", 2, "Demie"}, {"K1H", 32, "Q"}, {"K1D", 32, "Q"}})
        database.Insert("Epreuve_Freestyle_Categorie",
            {{"Id_evenement", id}, {"Code_categorie", category}, {"Code_manche", level}, {"Libelle", label}});
    for (const auto& [judged, offered] :
        {std::pair{32, "Q"}, {2, "Q, Demi, Demie"}, {1, "Q, Demi, Demie, Finale"}, {4, "Q, Demi, Demie, Finale"}}) {
        EXPECT_EQ(Timing::Column(ReadOpenPhases(database.base), "Libelle"), offered);
        for (const int judge : {1, 2})
            database.Insert("Resultat_manche_run_juges",
                {{"Code_evenement", id}, {"Code_coureur", "A"}, {"Code_manche", judged}},
                {{"Code_run", 1}, {"Code_juge", judge}});
    }
}
