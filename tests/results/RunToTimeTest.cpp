#include "results/RunToTime.h"
#include "Race.h"
#include "results/LoadResults.h"

namespace {

// A slalom of three boats, as the dialog sees it at the desk and on line; "-" when the run is not clear.
struct Proposal : Race {
    explicit Proposal(int runs = 2) : Race("SLA", QString("Nombre_de_manche = %1, Nombre_de_penalite = 1").arg(runs))
    {
        for (int bib : {1, 2, 3}) Add(bib, "K1H");
        base.SelectEvenement(1);
    }
    QString AtDeskAndOnLine()
    {
        const auto results = LoadResults(base, false);
        QStringList runs;
        for (const bool isOnLine : {false, true}) runs << QString::number(FindRunToTime(*results, isOnLine));
        return runs.join(' ').replace('0', '-');
    }
    void Time(int run, std::initializer_list<int> bibs, const char* penalties = "")
    {
        for (int bib : bibs) AddRun("B" + QString::number(bib), run, {{"Tps_chrono", 60000}, {"Penalite", penalties}});
    }
    void Start(int run, int bib)
    {
        Execute(QString("Insert Into Resultat_Chrono (Code_evenement, Code_manche, Seq, Origine, Heure, Dossard) "
                        "Values (1, %1, %2, 'D', %2, '%2')")
                .arg(run)
                .arg(bib));
    }
};

}

TEST(RunToTime, IsTheOneOnItsWayOrTheNext)
{
    Proposal race;
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 1");
    race.Start(1, 1);
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 1") << "nobody has a result";
    race.Time(1, {1, 2});
    race.AddRun("B3", 1, {{"Tps_chrono", ChronoAbsent}});
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 2") << "its slips are to be typed";
    race.Execute("Update Resultat_Manche Set Penalite = '0' Where Code_coureur = 'B1'");
    EXPECT_EQ(race.AtDeskAndOnLine(), "- 2") << "of one is missing, or lost";
    race.Execute("Update Resultat_Manche Set Penalite = '0'");
    EXPECT_EQ(race.AtDeskAndOnLine(), "2 2");
    race.Time(2, {1, 2, 3}, "0");
    EXPECT_EQ(race.AtDeskAndOnLine(), "- -") << "there is no third";
}

TEST(RunToTime, IsNotGuessedWhereStartsWouldTakeTheTimesOfOthers)
{
    Proposal race;
    for (int bib : {1, 2}) race.Start(1, bib);
    race.Time(1, {1, 2});
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 -") << "3 has not started, or was registered since";
    race.Start(1, 3);
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 -") << "it is on course, or has given up";
    race.Start(2, 1);
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 2");
    race.Time(2, {1});
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 -");
}

TEST(RunToTime, IsTheOnlyOneWhateverIsThere)
{
    Proposal race(1);
    race.Time(1, {1, 2});
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 1");
    race.Time(1, {3}, "0");
    EXPECT_EQ(race.AtDeskAndOnLine(), "1 1");
}

TEST(RunToTime, OfAKnockOutIsTheNextRoundOnceTheHeatsAreOver)
{
    Proposal race;
    race.Execute("Update Epreuve Set Id_discipline = 'KOSYSTEM'");
    race.Add(4, "K1H");
    race.Time(1, {1, 2}, "0");
    EXPECT_EQ(race.AtDeskAndOnLine(), "- -");
    race.Time(1, {3, 4}, "0");
    EXPECT_EQ(race.AtDeskAndOnLine(), "2 2");
}

TEST(RunToTime, OfAFinalExpectsThoseWhoReachedIt)
{
    Proposal race(3);
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie (Code_epreuve, Code_manche, Code_categorie, "
                 "Nombre_qualifie) Values (1, 2, 'K1H', 1)");
    race.base.SelectEvenement(1);
    for (int bib : {1, 2, 3})
        race.AddRun("B" + QString::number(bib), 1, {{"Tps_chrono", 60000 + 1000 * bib}, {"Penalite", "0"}});
    EXPECT_EQ(race.AtDeskAndOnLine(), "2 2");
    race.Time(2, {1}, "0");
    EXPECT_EQ(race.AtDeskAndOnLine(), "3 3");
}

TEST(RunToTime, SaysHowFarItIs)
{
    Proposal race;
    const auto describe = [&](int run, bool isOnLine) {
        return DescribeRunToTime(*LoadResults(race.base, false), run, isOnLine);
    };
    EXPECT_EQ(describe(0, true), "Manche 1 : 0 bateau sur 3 a un temps");
    race.Time(1, {1});
    EXPECT_EQ(describe(0, true), "Manche 1 : 1 bateau sur 3 a un temps");
    race.Time(1, {2});
    EXPECT_EQ(describe(1, true), "Manche 1 : 2 bateaux sur 3 ont un temps");
    EXPECT_EQ(describe(1, false), "Manche 1 : 0 bateau sur 3 a un résultat complet");
    race.AddRun("B3", 1, {{"Tps_chrono", ChronoAbsent}});
    EXPECT_EQ(describe(1, true), "Manche 1 : 2 bateaux sur 2 ont un temps");
}
