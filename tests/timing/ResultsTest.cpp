// What follows from the sequences, and what is entered beside them.
#include "Notices.h"
#include "timing/run/Ouvreurs.h"
#include "timing/Timing.h"

using enum Channel;

namespace {

struct NotingBoards : Boards {
    template <class... Values> void Note(const char* what, Values... values)
    {
        calls << QStringList{what, QVariant(values).toString()...}.join(' ').trimmed();
    }
    bool HasScripts() const override { return hasScripts; }
    void Redraw() override {}
    bool HasDriver() const override { return true; }
    Page GetPage() const override { return Race; }
    void ShowPage(Page) override {}
    void ShowBibTime(int bib, bool, bool finished, int time, const QString&) override
    {
        Note("show", bib, finished, time);
    }
    void OnList(CSqlTable*, CSqlTable*, CSqlTable* ranking, CSqlTable*) override { Note("list", ranking->GetName()); }
    void ShowCompetitor(const Competitor&) override {}
    void OnPenalty(const QString&, int, int) override {}
    void OnPause() override {}
    void OnRace(const QString& bib, int time) override { Note("race", bib, time); }
    void OnInter(int n, const QString& bib, int time, int rank, int inCategory) override
    {
        Note("inter", n, bib, time, rank, inCategory);
    }
    void OnFinish(const QString& bib, int time) override { Note("finish", bib, time); }

    bool hasScripts = false;
    QStringList calls;
};

}

TEST(Results, APenaltyTotalCompletesTheTimeAndTheRanking)
{
    Timing race(3);
    race.Open();
    race.Race(1, ten, 60000);
    race.Race(2, ten + 70000, 62000);
    race->SetBibPenalty(1, 54);
    EXPECT_TRUE(race->HasPenalties(1) && !race->HasPenalties(2));
    race->SetBibPenalty(2, 0);
    race->SetBibPenalty(2, 58);
    EXPECT_EQ(race.TakeRefusals(), QStringList("La valeur est incorrecte ! "));
    EXPECT_EQ(race.Query("Select Penalite From Resultat_Manche Order By Code_coureur"), "522, 000");
    EXPECT_EQ(race.Column(race->GetRanking(), "Dossard,Tps1,Clt1"), "2 62000 1, 1 114000 2, 3 - -1");
    EXPECT_EQ(race.Column(race->GetFinished(), "Dossard,Pena"), "2 0, 1 54");
    EXPECT_EQ(race.frames.last(), "G 2 0 0");
    race->EditBib(Finish, 2000, "");
    race->EditBib(Finish, 2000, "1");
    EXPECT_EQ(race.Column(race->GetFinished(), "Dossard,Pena"), "2 0, 1 54") << "also in a new line";
    EXPECT_TRUE(
        race->HasTime(1, "Clt1") && !race->HasTime(3, "Tps1") && race->HasTime(3, "Rang") && !race->HasTime(4, "Rang"));

    CSqlTableChrono::Selection odd;
    odd.condition = "Code_categorie = 'K1H'";
    race->FilterRanking(odd);
    race->SetBibTime(1, 50000);
    race->SetBoatName(1, "L'EAU");
    EXPECT_EQ(race.Column(race->GetRanking(), "Bateau,Tps1,Clt1"), "L'EAU 104000 1, B3 - -1");
    EXPECT_EQ(race->GetRankingTitle(), "Classement Manche 1 (Code_categorie = 'K1H')");
    EXPECT_EQ(race.Query("Select Bateau, m.Tps_chrono, Modif_manuel From Resultat r Join Resultat_Manche m "
                         "Using (Code_coureur) Where Dossard = 1"),
        "L'EAU 50000 X");
}

TEST(Results, APenaltyThatWasEnteredForTheWrongBoatIsTakenBack)
{
    Timing race(3);
    race.Open();
    race.Race(1, ten, 60000);
    race->SetBibPenalty(1, 50);
    race->EmptyBibPenalty(1);
    EXPECT_EQ(race.frames.last(), "G 1 -1 0");
    EXPECT_FALSE(race->HasPenalties(1));
    EXPECT_EQ(race.Column(race->GetRanking(), "Dossard,Tps1,Clt1"), "3 - -1, 2 - -1, 1 - -1");
}

TEST(Results, ADeskThatJudgesGatesIsToldOfEachAndNoTotal)
{
    Timing race(3);
    race.driver.Execute("Update Evenement Set Type_penalite = 1");
    race.base.SelectEvenement(1);
    race.Open();
    race->SetBibPenalty(1, 54);
    EXPECT_EQ(race.frames, QStringList({"P 1 50 1", "P 1 2 2", "P 1 2 3"}));
}

TEST(Results, TheLastRunAlsoSendsTheTotal)
{
    Timing race;
    race.AddRun("B1", 1, {{"Tps_chrono", 95000}, {"Penalite", "000"}});
    race.AddRun("B1", 2, {{"Penalite", "200"}});
    race.Open(2);
    EXPECT_EQ(race->GetRankingTitle(), "Classement Total ...");
    EXPECT_EQ(race->GetRemaining().GetCellInt(0, "Tps"), 95000);
    race.Race(1, ten, 90000);
    EXPECT_EQ(race.frames.mid(1, 2), QStringList({"A 1 90000 1", "* 1 187000 1"}));
    EXPECT_EQ(race.Column(race->GetFinished(), "Rang,Tps,Tps_total"), "1 90000 187000");
    race->SetBibPenalty(1, 0);
    race->SetBibTime(1, 91000);
    EXPECT_EQ(race.Column(race->GetFinished(), "Rang,Tps,Tps_total"), "1 91000 186000") << "as in the ranking";
}

TEST(Results, AStatusIsForABoatWithoutThatPassage)
{
    Timing race;
    race.Open();
    race.Race(1, ten, 60000);
    race.Record('H', ten + 70000, 2);
    race->SetBibStatus("1", ChronoAbandon);
    race->SetBibStatus("2", ChronoAbsent);
    EXPECT_EQ(race.TakeRefusals(), QStringList({"Dossard 1 déja Arrivé !!!", "Dossard 2 déjà Parti !!!"}));

    race->SetBibStatus("2", ChronoDisqualified);
    race->SetBibStatus("99", ChronoAbsent);
    EXPECT_EQ(race.Times(), "B1 60000, B2 -800, EXT-99 -600");
    EXPECT_EQ(
        race.Column(race->GetFinished(), "Identite,Depart,Tps"), "??? -600 -600, B2 36070000 -800, B1 36000000 60000");
    EXPECT_EQ(race.Column(race->GetOnCourse()), "");
    EXPECT_EQ(race.frames.last(), QString("A 99 -600 %1").arg(TypedExtra(-1)));
}

TEST(Results, ABoatRegisteredMeanwhileJoinsWithItsFirstRun)
{
    Timing race(1);
    race.Open(2);
    race.AddBoat("LATE", 40);
    race.AddRun("LATE", 1, {{"Tps_chrono", 95000}, {"Penalite", "002"}});
    race.Race(40, ten, 90000);
    race->SetBibPenalty(40, 0);
    EXPECT_EQ(race.Column(race->GetRanking(), "Bateau,Tps,Clt"), "LATE 187000 1, B1 - -1");
}

TEST(Results, OpenersHaveTheirOwnTable)
{
    Timing race;
    race.Insert("Epreuve_Alpine_Manche_Ouvreur",
        {{"Code_evenement", 1},
            {"Code_epreuve", 1},
            {"Code_manche", 1},
            {"Code", 4},
            {"Info", "O1"},
            {"Nom", "ROUX"},
            {"Prenom", "Zoé"}});
    race.Open();
    for (const auto& [code, start] : {std::pair("O1", ten), {"O2", ten + 70000}}) {
        race->SetBibText(Start, code);
        race.Record('H', start);
        race.Record('F', start + 61000);
    }
    EXPECT_EQ(race.Query("Select Code, Info, Tps From Epreuve_Alpine_Manche_Ouvreur"), "4 O1 61000, 5 O2 61000");
    EXPECT_EQ(race.Column(Ouvreurs(race->GetBase()).Table(), "Code,Info,Tps"), "4 O1 61000, 5 O2 61000");
    EXPECT_EQ(race->GetFinished().GetCell(1, "Identite"), "ROUX Zoé");
    EXPECT_EQ(race.Times(), "");
}

TEST(Results, SplitsAreRankedAndCumulatedInTheSecondRun)
{
    Timing race;
    race.settings.addsFirstRun = true;
    race.AddRun("B3", 1, {{"Tps_chrono", 95000}, {"Penalite", "000"}});
    race.Open(2);
    const auto splits = [&] {
        return race.Query(
            "Select Code_coureur, Code_inter, Tps_chrono From Resultat_Inter Where Tps_chrono != 0 Order By 1, 2");
    };
    for (const auto& [bib, split] : {std::pair(1, 40900), {2, 40000}, {3, 41236}}) {
        race.Record('H', ten + bib * 60000, bib);
        race.Record('N', ten + bib * 60000 + split, bib);
    }
    EXPECT_EQ(splits(), "B1 1 40900, B2 1 40000, B3 1 41230, B3 1000 136230");
    EXPECT_EQ(race.frames.mid(race.frames.size() - 3, 2),
        QStringList({QString("I 3 41230 %1").arg(2 * 65536 + 3), "c 3 136230 0"}));
    EXPECT_EQ(race.Column(race->GetFinished(), "Origine,Dossard,Rang,Tps"),
        "1 3 1 136230, 1 3 3 41230, 1 2 1 40000, 1 1 2 40900");

    race->CancelLastBib(Inter1);
    race->SetBibSplit(2, 39000);
    EXPECT_EQ(splits(), "B1 1 40900, B2 1 39000");
    EXPECT_EQ(race.Column(race->GetFinished()), "2, 1");
    race.Open(2);
    EXPECT_EQ(race->GetRanking().GetCellInt(race->GetRanking().FindRowByBib(2), "Tps_inter1"), 39000);

    race->ClearRun();
    EXPECT_EQ(splits(), "") << "else the next ones are ranked behind them";
}

TEST(Results, ASecondLapThroughAPointIsLogged)
{
    Timing race;
    race.Open();
    race->SetMode(Mode::InterTimes, true);
    race.Record('H', ten, 5);
    for (const int lap : {65000, 131000}) race.Record('N', ten + lap, 5);
    EXPECT_EQ(race.log.filter("au lieu de"), QStringList("Dossard 5, Inter 1 : 2:11.00 au lieu de 1:05.00"));
}

TEST(Results, TheRunningTimeOfTheFirstOnCourseIsSentWhenItChanges)
{
    Timing race;
    race.settings.showsRunningTime = race.settings.addsFirstRun = true;
    race.AddRun("B1", 1, {{"Tps_chrono", 95000}, {"Penalite", "000"}});
    race.Open(2);
    race.Record('H', ten);
    race.Record('H', ten + 90000);
    race->SyncClockToImpulse(ten + 1);
    race.frames.clear();
    for (int after : {62900, 50, 100}) {
        race.now = race.now.addMSecs(after);
        race->Tick();
    }
    EXPECT_EQ(race.Column(race->GetOnCourse(), "Temps"), "63000, -");
    EXPECT_EQ(race.frames, QStringList({"T 1 157000 0", "T 1 158000 0"}));
}

TEST(Results, TheLineBoardOrTheScriptsAreTold)
{
    const QStringList expected[] = {{"show 1 false 5000",
                                        "show 1 false -1",
                                        "show 1 true -1",
                                        "show 1 true 0",
                                        "show -1 false 30000",
                                        "show 3 false 10000",
                                        "show 0 false -1"},
        {"list ChronoOrder",
            "race 1 5000",
            "inter 2 1 20000 1 1",
            "finish 1 60000",
            "show 1 true 0",
            "finish O1 30000",
            "race 3 10000",
            "race  0"}};
    for (const bool hasScripts : {false, true}) {
        NotingBoards boards;
        boards.hasScripts = hasScripts;
        Timing race;
        race.settings.showsRunningTime = true;
        race.Open();
        race->SetBoards(&boards);
        race.Record('H', ten);
        race.now = race.now.addSecs(5);
        race->Tick();
        race.Record('M', ten + 20000, 1);
        race.Record('F', ten + 60000);
        race->SetBibPenalty(1, 2);
        race->SetBibPenalty(1, 4);
        race->MarkAbsent();
        race->SetBibText(Start, "O1");
        race.Record('H', ten + 70000);
        race.Record('F', ten + 100000);
        race.Record('H', ten + 110000);
        race.now = race.now.addSecs(10);
        race->Tick();
        race->CancelLastBib(Start); // and nobody else is on course
        for (int i = 0; i < 2; ++i) race->Tick();
        EXPECT_EQ(boards.calls, expected[hasScripts]);
    }
}
