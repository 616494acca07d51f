// A timer and an office without a link, whose competitions are merged afterwards.
#include "competition/Merge.h"
#include "timing/Timing.h"

using enum Channel;

namespace {

/// The race of the office, and a copy of it in which the run is timed.
struct Apart : Timing {
    explicit Apart(CSqlDriver::Code engine = CSqlDriver::Sqlite)
        : Timing(3, engine), timer(base.DuplicateEvenement(1, true))
    {}
    void Select(int competition)
    {
        base.SelectEvenement(competition);
        base.LoadEpreuves(competition);
    }
    void Register(const char* code, int bib)
    {
        Insert("Resultat", {{"Code_evenement", 1}, {"Code_coureur", code}, {"Dossard", bib}, {"Bateau", "ZOLA Anne"}});
    }
    void Judge(const char* code)
    {
        Insert("Resultat_Manche",
            {{"Code_evenement", 1}, {"Code_coureur", code}, {"Code_manche", 1}, {"Penalite", "020"}});
    }
    void Merge(int source, int target, const ChangedBibs& bibs = {})
    {
        timing.reset();
        Select(target);
        EXPECT_TRUE(MergeBoatsAndAllTimes(base, source, target, KnownBy::Code, bibs));
    }
    QString Results(int competition)
    {
        return Query(QString("Select r.Code_coureur, r.Dossard, m.Tps_chrono, Trim(m.Penalite) From Resultat r Left "
                             "Join Resultat_Manche m On m.Code_evenement = r.Code_evenement And m.Code_coureur = "
                             "r.Code_coureur And m.Code_manche = 1 And (m.Tps_chrono <> 0 Or Trim(m.Penalite) <> '') "
                             "Where r.Code_evenement = %1 And r.Code_coureur Not In ('B1', 'B2') Order By 1")
                .arg(competition));
    }
    const int timer;
};

}

static void TakeOver(CSqlDriver::Code engine)
{
    for (const bool isAtTheTimer : {false, true})
        for (const char* code : {"Late", "EXT-46"}) { // the latter was unnamed at the office too, and has got its name
            SCOPED_TRACE(testing::Message() << isAtTheTimer << code);
            Apart race(engine);
            race.Open();
            race.Race(46, ten, 60000);
            race.Insert(
                "Resultat", {{"Code_evenement", 1}, {"Code_coureur", code}, {"Dossard", 46}, {"Bateau", "ZOLA Anne"}});
            race.Insert("Resultat_Manche",
                {{"Code_evenement", 1}, {"Code_coureur", code}, {"Code_manche", 1}, {"Penalite", "020"}});
            const int source = isAtTheTimer ? 1 : race.timer, target = isAtTheTimer ? race.timer : 1;
            EXPECT_TRUE(ListOtherNames(race.base, source, target).empty());
            for (int i = 0; i < 2; ++i) {
                race.Merge(source, target);
                EXPECT_EQ(race.Results(target), QString("B3 3 - -, %1 46 60000 020").arg(code));
            }
            if (!isAtTheTimer) continue;
            race.Open();
            race->RegenerateNetTimes();
            EXPECT_EQ(race.Results(target), QString("B3 3 - -, %1 46 60000 020").arg(code));
        }
}

TEST(MergedRaces, AnUnnamedBoatIsWhoeverWearsItsBib) { TakeOver(CSqlDriver::Sqlite); }
TEST(MySqlMergedRaces, AnUnnamedBoatIsWhoeverWearsItsBib) { TakeOver(CSqlDriver::MySql); }

TEST(MergedRaces, WhoHasLostHisBibToAnotherBoatGivesItUpHereToo)
{
    struct Case {
        const char* judged; // at the office
        const char *asked, *results;
    };
    for (const auto& [judged, asked, results] : {Case{"Late", "", "B3 - - -, Late 3 60000 020"},
             {"B3", "", "B3 - 60000 020, Late 3 - -"}, // who has left since
             {nullptr, "Late", "B3 - - -, Late 3 60000 -"}}) {
        Apart race;
        race.Open();
        race.Race(3, ten, 60000);
        race.driver.Execute("Update Resultat Set Dossard = null Where Code_coureur = 'B3' And Code_evenement = 1");
        race.Register("Late", 3);
        if (judged) race.Judge(judged);
        race.Select(race.timer);
        QString names;
        for (const Boat& boat : ListUnclearHeirs(race.base, 1, race.timer)) names += boat.code;
        EXPECT_EQ(names, asked);
        race.Merge(1, race.timer, judged ? ChangedBibs() : ChangedBibs{.ranWith = {{1, 3}}});
        EXPECT_EQ(race.Results(race.timer), results);
    }
}

// The office has given the bib of boat 3 to a boat that the timer's copy has without one, or lacks.
TEST(MergedRaces, TheUserSaysWhoHasABibThatHasChangedBoatsOnOneSide)
{
    struct Case {
        bool isAtTheTimer; // where the other one is imported
        ChangedBibs bibs;
        const char* results;
    };
    const GivenBibs::RanWith run1{{1, 3}};
    for (const auto& [isAtTheTimer, bibs, results] : {Case{false, {.ranThere = run1}, "B3 - - -, Late 3 60000 020"},
             {false, {}, "B3 - 60000 -, Late 3 - 020"}, // who has got it since
             {false, {BibsOf::Source}, "B3 3 60000 020, Late - - -"},
             {true, {BibsOf::Source, run1}, "B3 - - -, Late 3 60000 020"},
             {true, {}, "B3 3 60000 -, Late - - 020"}})
        for (const bool isInTheCopy : {true, false}) {
            if (isAtTheTimer && !isInTheCopy) continue; // then it is a newcomer's
            SCOPED_TRACE(testing::Message() << results << isInTheCopy);
            Apart race;
            race.Register("Late", 3);
            if (isInTheCopy)
                race.Insert(
                    "Resultat", {{"Code_evenement", race.timer}, {"Code_coureur", "Late"}, {"Bateau", "ZOLA Anne"}});
            race.Open();
            race.Race(3, ten, 60000);
            race.driver.Execute("Update Resultat Set Dossard = null Where Code_coureur = 'B3' And Code_evenement = 1");
            race.Judge("Late");
            const int source = isAtTheTimer ? 1 : race.timer, target = isAtTheTimer ? race.timer : 1;
            EXPECT_EQ(ListUnclearBibs(race.base, source, target).size(), 1u);
            for (int i = 0; i < 2; ++i) {
                race.Merge(source, target, bibs);
                EXPECT_EQ(race.Results(target), results);
            }
        }
}
