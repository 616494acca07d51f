// A registration desk changes bibs while the windows that time and judge are open.
#include "competition/Deletion.h"
#include "Notices.h"
#include "results/TimedBibs.h"
#include "timing/Race.h"
#include "timing/tools/BoatTimes.h"

using enum Channel;

static void SetBibs(Timing& race, const QString& change) // "null Where Dossard = 7"
{
    EXPECT_TRUE(
        ChangeBibs(race.driver, 1, [&] { return race.driver.Execute("Update Resultat Set Dossard = " + change); }));
}

static void Exchange(Timing& race, int bib, int other)
{
    SetBibs(race, QString("%1 - Dossard Where Dossard In (%2, %3)").arg(bib + other).arg(bib).arg(other));
}

TEST(ChangedBibs, TheBoxProposesTheSameBoatAndWhatIsTypedIsTheBibOfToday)
{
    Timing race;
    race.Open();
    race.Record('H', ten);
    EXPECT_EQ(race->GetBibText(Finish), "1");
    Exchange(race, 1, 5);
    race.Record('F', ten + 60000);
    race->SetBibText(Start, "1");
    race.Record('H', ten + 90000);
    Exchange(race, 1, 2);
    race->MarkAbandon();
    EXPECT_EQ(race.Times(), "B1 60000, B5 -500");
    EXPECT_EQ(race.Shown(Start) + "; " + race.Shown(Finish), "1000 5, 3000 2; 2000 5, 4000 2");
}

TEST(ChangedBibs, AnImpulseThatWaitsForTheDatabaseStaysWithItsBoat)
{
    Timing race;
    race.Open();
    race.driver.Execute("Create Trigger Full Before Insert On Resultat_Chrono Begin Select Raise(Abort, 'full'); End");
    race->SetBibText(Start, "7");
    race.Record('H', ten);
    Exchange(race, 7, 8);
    race.driver.Execute("Drop Trigger Full");
    EXPECT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Start) == 0; }));
    EXPECT_EQ(race.Rows("D"), "1000 8");
}

TEST(ChangedBibs, AnImpulseThatWaitsForAnEditorIsForTheBoatThatIsExpected)
{
    Timing race;
    race.Open();
    race.Record('H', ten);
    race->SetEditing(true);
    race.Record('F', ten + 60000);
    Exchange(race, 1, 5);
    race->SetEditing(false);
    EXPECT_EQ(race.Times() + "; " + race.Shown(Finish), "B1 60000; 2000 5");
}

// It had started, and its finish comes before it has another one.
TEST(ChangedBibs, ABoatWhoseBibWasPassedOnKeepsItsImpulses)
{
    Timing race;
    race.AddBoat("Late", 0, "K1H");
    race.Open();
    race.Record('H', ten, 7);
    SetBibs(race, "null Where Code_coureur = 'B7'");
    SetBibs(race, "7 Where Code_coureur = 'Late'");
    race.Record('H', ten + 30000, 7);
    race.Record('F', ten + 60000); // the first on course
    race.Record('F', ten + 95000, 7);
    SetBibs(race, "70 Where Code_coureur = 'B7'");
    race->RegenerateNetTimes();
    EXPECT_EQ(race.Query("Select Code_coureur, Tps_chrono From Resultat_Manche Where Tps_chrono <> 0 Order By 1"),
        "B7 60000, Late 65000");
    EXPECT_EQ(race.Rows("A", "Dossard"), "70, 7");
    EXPECT_EQ(race.Query("Select Count(*) From Resultat"), "13");
}

TEST(ChangedBibs, ARunGoesOnWhileTheyAreClearedAndDrawnAnew)
{
    Timing race(9);
    race.Open();
    race.Race(1, ten, 60000);
    race.Record('H', ten + 100000);
    Exchange(race, 5, 6);
    SetBibs(race, "null");
    race.Record('H', ten + 130000);
    race.Record('F', ten + 170000);
    SetBibs(race, "20 + Substr(Code_coureur, 2)");
    race.Record('F', ten + 210000);
    EXPECT_EQ(race.Times(), "B1 60000, B2 70000, B3 80000");
    EXPECT_EQ(race.Shown(Finish), "2000 21, 5000 22, 6000 23");
}

TEST(ChangedBibs, ABoatWithoutOneForAWhileFindsItsImpulsesUnderTheNext)
{
    for (const char* next : {"", "4 Where Code_coureur = 'Late'"}) {
        Timing race;
        race.AddBoat("Late", 0, "K1H");
        race.Open();
        race.Record('H', ten, 4);
        SetBibs(race, "null Where Dossard = 4");
        Exchange(race, 9, 10);
        race.Record('H', ten + 30000, 5); // the timer reads them
        if (*next) SetBibs(race, next);
        race.Record('H', ten + 60000, 6);
        SetBibs(race, "71 Where Code_coureur = 'B4'");
        race.Record('F', ten + 90000);
        EXPECT_EQ(race.Times() + "; " + race.Shown(Finish), "B4 90000; 4000 71") << next;
    }
}

TEST(ChangedBibs, AnHourThatIsCorrectedJustThenIsStored)
{
    Timing race;
    race.Open();
    race->AddManualImpulse(Start);
    race->AddManualImpulse(Finish);
    Exchange(race, 1, 2);
    race->EditTime(Finish, 2000, "10h01:00.000");
    EXPECT_EQ(race.Rows("A", "Heure"), QString::number(ten + 60000));
    Exchange(race, 1, 2);
    race->EditBib(Finish, 2000, "3");
    EXPECT_EQ(race.Rows("A", "Dossard"), "3");
}

TEST(ChangedBibs, WhoIsCorrectedInAListIsNobodyElse)
{
    Timing race;
    race.Open();
    race.Race(3, ten, 60000);
    Exchange(race, 3, 4);
    race->SetBibStatus("3", ChronoDisqualified);
    EXPECT_EQ(race.TakeRefusals(),
        QStringList("Le dossard 3 a changé de bateau : c'est B4, et non plus B3.\nRefaites cette correction."));
    EXPECT_EQ(race.Times(), "B3 60000");
    race->SetBibStatus("4", ChronoDisqualified);
    EXPECT_EQ(race.Times(), "B3 -800");
}

TEST(ChangedBibs, TheListOfThoseWithoutATimeFollows)
{
    Timing race;
    race.Open();
    BoatTimes list(race->GetResults(), 1, {});
    Exchange(race, 3, 4);
    race->FollowRegistration();
    list.Update();
    EXPECT_EQ(race.Column(list, "Dossard,Bateau").left(26), "1 B1, 2 B2, 4 B3, 3 B4, 5 ");
}

TEST(ChangedBibs, ADeskStoresForWhoWearsTheBibNow)
{
    RaceBase race;
    Station<SlalomRules> desk(race.base);
    desk.Record('A', 3, 60000);
    desk.Record('P', 3, 50, 2);
    desk.rules.ApplyBibTime(4, ChronoDisqualified, true);
    Exchange(race, 3, 4);
    desk.Record('A', 3, 70000);
    desk.Record('P', 4, 2, 1);
    desk.Record('A', 4, 61000);
    EXPECT_EQ(race.Stored(3, "Tps_chrono, Penalite"), "61000 25   ");
    EXPECT_EQ(race.Stored(4, "Tps_chrono"), "-800");
    EXPECT_EQ(desk.Get(4, "Tps_chrono"), 61000);
    Station<SlalomRules> reopened(race.base);
    EXPECT_EQ(reopened.Get(3, "Tps_chrono"), -800);
}

TEST(ChangedBibs, WhoWasTakenOutBeforeTheRaceDoesNotComeBackInIt)
{
    Timing race(4);
    SetBibs(race, "null Where Dossard = 3");
    race.Open();
    race.Race(1, ten, 60000);
    race->FollowRegistration();
    EXPECT_EQ(race.Column(race->GetRemaining()), "2, 4");
    race.Open();
    EXPECT_EQ(race.Column(race->GetRemaining()), "2, 4");
}

TEST(ChangedBibs, ADeskStoresForWhoGetsTheBibOfADeletedBoat)
{
    RaceBase race;
    Station<SlalomRules> desk(race.base);
    DeleteBoats(race.base, 1, {"B3"});
    SetBibs(race, "3 Where Dossard = 12");
    desk.Record('A', 3, 61000);
    EXPECT_EQ(desk.errors.join(""), "");
    EXPECT_EQ(race.Stored(12, "Tps_chrono"), "61000");
}

TEST(ChangedBibs, WhoGetsHisNameAtADeskIsTheSameBoat)
{
    Timing race;
    race.Open();
    race.Race(46, ten, 60000);
    EXPECT_TRUE(RenameBoat(race.base, 1, "EXT-46", "K1H123456"));
    race.driver.Execute("Update Resultat Set Bateau = 'DUPONT Jean' Where Dossard = 46");
    race->SetBibStatus("46", ChronoDisqualified);
    EXPECT_EQ(race.TakeRefusals(), QStringList());
    EXPECT_EQ(race.Times(), "K1H123456 -800");
}

TEST(ChangedBibs, ADeskKnowsABoatWithAnotherLicenceTypeAndBib)
{
    RaceBase race;
    Station<SlalomRules> desk(race.base);
    const int row = desk.desk.FindRow(3);
    EXPECT_TRUE(RenameBoat(race.base, 1, "B3", "C1H3"));
    SetBibs(race, "30 Where Code_coureur = 'C1H3'");
    desk.Record('P', 30, 50, 2);
    EXPECT_EQ(desk.desk.FindRow(30), row);
    EXPECT_EQ(race.Query("Select Code_coureur, Penalite From Resultat_Manche"), "C1H3  5   ");

    DeleteBoats(race.base, 1, {"B4"});
    race.AddBoat("Late", 4, "K1D");
    desk.Record('A', 4, 61000);
    EXPECT_EQ(desk.desk.GetResults().GetCell(desk.desk.FindRow(4), "Bateau"), "Late");
    EXPECT_EQ(desk.desk.GetResults().GetCell(desk.desk.FindRow(4), "Code_categorie"), "K1D");
    EXPECT_EQ(race.Query("Select Tps_chrono From Resultat_Manche Where Code_coureur = 'Late'"), "61000");
}

TEST(ChangedBibs, WhoHasNoneAnyMoreIsListedByHisName)
{
    Timing race;
    race.AddBoat("Late", 0, "K1H");
    race.settings.printsLines = true;
    race.Open();
    race.Record('H', ten, 7);
    SetBibs(race, "null Where Code_coureur = 'B7'");
    SetBibs(race, "7 Where Code_coureur = 'Late'");
    race.Record('H', ten + 30000, 8);
    const auto text = [](const CSqlTable& table, int row, const char* columns) {
        QStringList texts;
        for (const QString& column : QString(columns).split(',')) texts << table.GetCell(row, column);
        return texts.join('/');
    };
    EXPECT_EQ(text(race->GetOnCourse(), 0, "Dossard"), "B7");
    EXPECT_EQ(race->GetBibText(Finish), "B7");
    race->SetBibText(Finish, "8");
    race->SetBibText(Finish, "B7"); // from the list
    race.Record('F', ten + 60000);
    EXPECT_EQ(race.Times(), "B7 60000");
    EXPECT_TRUE(race.WaitFor([&] { return race.printed.join("").contains("Dos.B7"); }));
    for (const bool isReopened : {false, true}) {
        if (isReopened) race.Open();
        EXPECT_EQ(text(race->GetFinished(), 0, "Dossard,Identite"), "/B7") << isReopened;
        EXPECT_EQ(text(race->GetRanking(), race->GetRanking().GetRowsByCode()["B7"], "Dossard,Bateau"), "/B7")
            << isReopened;
    }
    for (const QStringList& told : {race.printed, race.log, race.frames})
        EXPECT_EQ(told.filter("100007"), QStringList());

    Station<SlalomRules> desk(race.base);
    EXPECT_EQ(desk.desk.GetRanking().GetCell(0, "Dossard"), "");
    desk.rules.ApplyBibTime(desk.desk.GetBib(desk.desk.GetResults().GetRowsByCode()["B7"]), ChronoDisqualified, true);
    EXPECT_EQ(race.Times(), "B7 -800");
    EXPECT_EQ(desk.TakeFrames(), "");
}

TEST(ChangedBibs, ADrawBeforeTheRaceMakesItsListAnew)
{
    Timing race(4);
    race.Open();
    SetBibs(race, "null");
    race->RegenerateNetTimes(); // as any command, it asks whose the bibs are
    EXPECT_EQ(race.Column(race->GetRemaining()), "");
    SetBibs(race, "5 - Substr(Code_coureur, 2)");
    race->RegenerateNetTimes();
    EXPECT_EQ(race.Column(race->GetRemaining(), "Dossard,Identite"), "1 B4, 2 B3, 3 B2, 4 B1");
    SetBibs(race, "null Where Dossard = 2");
    SetBibs(race, "2 Where Dossard = 3");
    race->RegenerateNetTimes();
    EXPECT_EQ(race.Column(race->GetRemaining(), "Dossard,Identite"), "1 B4, 2 B2, 4 B1");
}
