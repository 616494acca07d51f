// Boats that get the bibs with which they, or others, have run already.
#include "competition/BibList.h"
#include "competition/Deletion.h"
#include "competition/Merge.h"
#include "competition/PasteImport.h"
#include "data/values/SqlText.h"
#include "timing/DrawnRace.h"
#include "timing/Race.h"
#include <random>

using enum Channel;

static void Type(Timing& race, const std::map<QString, int>& bibs, const std::set<int>& ranWith = {}) // in these runs
{
    BibList list(race.base);
    const int code = list.boats.GetColumnIndex("Code_coureur");
    for (const auto& [boat, bib] : bibs) list.boats.SetCellInt(list.boats.FindRowText(code, boat), "Dossard", bib);
    GivenBibs::RanWith theirs;
    for (const Boat& boat : list.GetWearers())
        for (int run : ranWith) theirs.insert({run, boat.bib});
    EXPECT_TRUE(list.Save(theirs));
}

static QString Asked(Timing& race, const std::vector<Boat>& boats)
{
    QStringList questions;
    for (const auto& question : GivenBibs(race.base, boats).GetQuestions()) questions << question.text;
    return questions.join('\n');
}

static QString Results(Timing& race, int run = 1)
{
    return race.Query(
        QString("Select Code_coureur, Tps_chrono, Trim(Penalite) From Resultat_Manche Where Code_manche = "
                "%1 And (Tps_chrono <> 0 Or Trim(Penalite) <> '') Order By 1")
            .arg(run));
}

TEST(GivenBibs, WhoRanAsNobodyTakesThatOver)
{
    Timing race(2);
    race.AddBoat("Late", 0, "K1H");
    race.Open();
    race.Race(46, ten, 60000);
    Station<SlalomRules> desk(race.base);
    EXPECT_EQ(Asked(race, {{46, "Late", "ZOLA Anne"}}), "");
    Type(race, {{"Late", 46}});
    desk.desk.FollowBibs();
    EXPECT_EQ(desk.Get(46, "Tps_chrono"), 60000);
    EXPECT_EQ(race.Column(desk.desk.GetRanking(), "Code_coureur,Tps_chrono1").count("60000"), 1);
    EXPECT_EQ(race.Times(), "Late 60000");
    EXPECT_EQ(race.Query("Select Code_coureur, Dossard From Resultat Order By 1"), "B1 1, B2 2, Late 46");
    EXPECT_EQ(race.Query("Select Count(*) From Resultat_Dossard"), "0");
    race->FollowRegistration();
    EXPECT_EQ(race.Column(race->GetResults(), "Code_coureur,Tps_chrono1"), "Late 60000, B1 -, B2 -");
}

static void SetHour(Timing& race, int hour) { race.now.setTime(QTime::fromMSecsSinceStartOfDay(hour)); }

// With one gate's penalty, which comes ten seconds later.
static void Race(Timing& race, Station<SlalomRules>& desk, int bib, int start, int time, int penalty)
{
    SetHour(race, start);
    race.Record('H', start, bib);
    SetHour(race, start + time);
    race.Record('F', start + time, bib);
    SetHour(race, start + time + 10000);
    desk.Record('P', bib, penalty, 2);
}

// Late has no bib yet, and starts with that of boat 3, which is absent, or has handed it back at the finish.
static void GiveTheBibOfAnother(CSqlDriver::Code engine)
{
    for (const bool isHandedBack : {false, true}) {
        RaceBase race({.engine = engine});
        race.AddBoat("Late", 0, "K1H");
        race.Open();
        Station<SlalomRules> desk(race.base, [&race] { return race.now; });
        race.onFrame = [&](const CInfoTrameTCPIP& frame) { desk.rules.OnNetworkFrame(frame); };
        if (isHandedBack) Race(race, desk, 3, ten, 60000, 50);
        Race(race, desk, 3, ten + 600000, 65000, 2);
        const QString question = "Le dossard 3 a couru la manche 1 : départ 10h10:00, arrivée 10h11:05,\n"
                                 "enregistré pour B3.\nÉtait-ce Late ?";
        EXPECT_EQ(Asked(race, {{3, "Late", "Late"}}), question);
        Type(race, {{"B3", 0}});
        EXPECT_EQ(Asked(race, {{3, "Late", "Late"}}), question);
        Type(race, {{"Late", 3}}, {1});
        const char* results = isHandedBack ? "B3 60000 5, Late 65000 2" : "Late 65000 2";
        EXPECT_EQ(Results(race), results);
        race->FollowRegistration();
        EXPECT_EQ(race->GetResults().GetCellInt(race->GetResults().FindRowByBib(3), "Tps_chrono1"), 65000);
        desk.desk.FollowBibs();
        EXPECT_EQ(desk.Get(3, "Tps_chrono"), 65000);
        race->RegenerateNetTimes();
        EXPECT_EQ(Results(race), results);
    }
}

TEST(GivenBibs, WhoRanWithAnotherBibGetsWhatStandsUnderIt) { GiveTheBibOfAnother(CSqlDriver::Sqlite); }
TEST(MySqlGivenBibs, WhoRanWithAnotherBibGetsWhatStandsUnderIt) { GiveTheBibOfAnother(CSqlDriver::MySql); }

TEST(GivenBibs, TwoThatHadMixedUpTheirsGetTheirOwnTimes)
{
    const struct {
        std::vector<std::map<QString, int>> steps;
        std::set<int> ranWith;
        const char* results;
    } cases[] = {{{{{"B3", 4}, {"B4", 3}}}, {1}, "B3 61000 2, B4 60000 5, B5 62000 -"},
        {{{{"B3", 4}, {"B4", 0}}, {{"B4", 3}}}, {1}, "B3 61000 2, B4 60000 5, B5 62000 -"},
        {{{{"B3", 4}, {"B4", 5}, {"B5", 3}}}, {1}, "B3 61000 2, B4 62000 -, B5 60000 5"},
        {{{{"B3", 4}, {"B4", 3}}}, {}, "B3 60000 5, B4 61000 2, B5 62000 -"}};
    for (const auto& [steps, ranWith, results] : cases) {
        RaceBase race;
        race.Open();
        Station<SlalomRules> desk(race.base, [&race] { return race.now; });
        race.onFrame = [&](const CInfoTrameTCPIP& frame) { desk.rules.OnNetworkFrame(frame); };
        Race(race, desk, 3, ten, 60000, 50);
        Race(race, desk, 4, ten + 100000, 61000, 2);
        race.Race(5, ten + 200000, 62000);
        for (const auto& bibs : steps) Type(race, bibs, ranWith);
        EXPECT_EQ(Results(race), results);
        race->FollowRegistration();
        race->RegenerateNetTimes();
        EXPECT_EQ(Results(race), results);
    }
}

// Late is registered after his run; who is absent did not come, and another wore that bib.
static void LeaveWhatIsNobodysUnderItsBib(CSqlDriver::Code engine)
{
    struct Step {
        std::map<QString, int> bibs;
        std::set<int> ranWith{};
    };
    const struct {
        int absent;
        std::vector<int> raced; // in 60 s, 61 s ...
        std::vector<Step> steps;
        const char* results;
    } cases[] = {// A wrong bib, and then the right one
        {0, {70, 71}, {{{{"Late", 71}}}, {{{"Late", 70}}, {1}}}, "EXT-71 71 61000, Late 70 60000"},
        {0, {70, 71}, {{{{"Late", 71}}}, {{{"Late", 70}}}}, "EXT-70 - 60000, Late 70 61000"},
        // "Non" by mistake
        {0,
            {70, 71},
            {{{{"Late", 71}}}, {{{"Late", 70}}}, {{{"Late", 71}}}, {{{"Late", 70}}, {1}}},
            "EXT-71 71 61000, Late 70 60000"},
        {0, {1, 47}, {{{{"B1", 47}}}, {{{"B1", 1}, {"Late", 47}}}}, "B1 1 60000, Late 47 61000"},
        {0, {3}, {{{{"B3", 0}}}, {{{"Late", 3}}}, {{{"Late", 0}}}, {{{"Late", 3}}, {1}}}, "Late 3 60000"},
        // Two that were mixed up, one after the other
        {0, {3, 4}, {{{{"B3", 70}, {"B4", 3}}, {1}}, {{{"B3", 4}}}}, "B3 4 61000, B4 3 60000"},
        {0, {3, 4}, {{{{"B4", 0}}}, {{{"B3", 4}}, {1}}}, "B3 4 61000, EXT-3 3 60000"},
        {0, {3, 4}, {{{{"B3", 0}}}, {{{"Late", 3}}}, {{{"B3", 4}, {"B4", 0}}, {1}}}, "B3 4 61000, EXT-3 - 60000"},
        // Late had the bib of a boat that had an absent one's
        {10, {10, 9}, {{{{"B10", 0}}}, {{{"B9", 10}}, {1}}, {{{"Late", 9}}}}, "B10 - -600, B9 10 60000, Late 9 61000"},
        {12, {11, 12}, {{{{"B12", 0}, {"B11", 12}}, {1}}}, "B11 12 61000, B12 - -600, EXT-11 11 60000"},
        {0, {46}, {{{{"EXT-46", 0}}}, {{{"Late", 46}}}}, "Late 46 60000"},
        // Who holds the run has got a new number since
        {0, {3}, {{{{"B3", 47}}}, {{{"Late", 3}}, {1}}}, "Late 3 60000"},
        {0, {3}, {{{{"B3", 47}}}, {{{"Late", 3}}}}, "B3 47 60000"},
        {0, {71}, {{{{"B5", 71}}}, {{{"B5", 72}}}, {{{"Late", 71}}, {1}}}, "Late 71 60000"},
        {0, {2, 46}, {{{{"B2", 60}}}, {{{"B2", 46}}, {1}}, {{{"Late", 2}}}}, "B2 46 61000, Late 2 60000"}};
    for (const auto& [absent, raced, steps, results] : cases) {
        Timing race(12, engine);
        race.AddBoat("Late", 0, "K1H");
        race.Open();
        if (absent > 0) race->SetBibStatus(QString::number(absent), ChronoAbsent);
        for (int i = 0; const int bib : raced) {
            race.now = race.now.addSecs(100);
            race.Race(bib, ten + (i + 1) * 100000, 60000 + i * 1000);
            ++i;
        }
        for (const Step& step : steps) Type(race, step.bibs, step.ranWith);
        const auto stored = [&] {
            return race.Query("Select Code_coureur, Dossard, m.Tps_chrono From Resultat_Manche m Join Resultat Using "
                              "(Code_evenement, Code_coureur) Where m.Tps_chrono <> 0 Order By 1");
        };
        EXPECT_EQ(stored(), results);
        race->FollowRegistration();
        race->RegenerateNetTimes();
        EXPECT_EQ(stored(), results);
    }
}

TEST(GivenBibs, WhatIsNobodysStaysUnderItsBib) { LeaveWhatIsNobodysUnderItsBib(CSqlDriver::Sqlite); }
TEST(MySqlGivenBibs, WhatIsNobodysStaysUnderItsBib) { LeaveWhatIsNobodysUnderItsBib(CSqlDriver::MySql); }

// Two are registered late, and each gets the bib with which he has raced, in any order.
TEST(GivenBibs, EachHasHisOwnTimeHoweverTheyWereMixedUp)
{
    const QStringList boats{"B1", "B2", "B3", "B4", "Late", "Next"};
    for (quint32 seed = 0; seed < 20; ++seed) {
        std::mt19937 random(seed);
        Timing race(4);
        for (const QString& late : boats.mid(4)) race.AddBoat(late, 0, "K1H");
        race.driver.Execute("Update Resultat Set Dossard = null Where Dossard = 0");
        race.Open();
        std::vector<int> order{0, 1, 2, 3, 4, 5}, worn{1, 2, 3, 4, 46, 47};
        std::shuffle(worn.begin(), worn.end(), random);
        std::shuffle(order.begin(), order.end(), random);
        QStringList expected;
        for (int i = 0; i < boats.size(); ++i) {
            race.Race(worn[i], ten + i * 100000, 60000 + i * 1000);
            expected << boats[i] + QString(" %1").arg(60000 + i * 1000);
        }
        for (int i : order) {
            const QString bib = QString::number(worn[i]), start = FormatChrono(ten + i * 100000, "%2hh%2m:%2s");
            std::map<QString, int> bibs;
            const QString wearer = race.Query(
                "Select Code_coureur From Resultat Where Bateau <> " + SqlText(unnamedBoat) + " And Dossard = " + bib);
            if (!wearer.isEmpty()) bibs[wearer] = 0;
            bibs[boats[i]] = worn[i];
            const bool isHis = Asked(race, {{worn[i], boats[i], boats[i]}}).contains(start);
            Type(race, bibs, isHis ? std::set<int>{1} : std::set<int>());
        }
        EXPECT_EQ(race.Times(), expected.join(", ")) << seed;
    }
}

// Some had their new bibs in one run only, and Late had that of B6, who had raced the first one with it.
TEST(GivenBibs, EachRunIsTheirsWhenEachQuestionIsAnsweredTruly)
{
    PlaySeeds(10, [](quint32 seed) {
        std::mt19937 random(seed);
        Timing race(6);
        race.AddBoat("Late", 0, "K1H");
        race.driver.Execute("Update Resultat Set Dossard = null Where Dossard = 0");
        std::vector<int> given{0, 1, 2, 3, 4, 5}; // to B1 to B5, from 1
        std::shuffle(given.begin() + 1, given.end(), random);
        GivenBibs::RanWith truth{{2, 6}};
        QStringList expected;
        for (int run : {1, 2}) {
            race.Open(run);
            const auto go = [&](const QString& boat, int bib, int number) {
                const int time = 50000 + run * 10000 + number * 1000;
                race.Race(bib, ten + run * 3600000 + number * 100000, time);
                expected << QString("%1 %2 %3").arg(run).arg(boat).arg(time);
            };
            std::vector<int> worn{0, 0, 0, 0, 0, 0};
            for (int first = 1; first <= 5; ++first) // whoever exchange theirs do so together
                for (int boat = first, isNew = int(random() % 2); worn[boat] == 0; boat = given[boat]) {
                    worn[boat] = isNew ? given[boat] : boat;
                    if (isNew) truth.insert({run, given[boat]});
                }
            for (int boat = 1; boat <= 5; ++boat) go(QString("B%1").arg(boat), worn[boat], boat);
            go(run == 1 ? "B6" : "Late", 6, 6);
        }
        std::vector<std::pair<QString, int>> wanted{{"Late", 6}};
        for (int boat = 1; boat <= 5; ++boat) wanted.push_back({QString("B%1").arg(boat), given[boat]});
        std::shuffle(wanted.begin(), wanted.end(), random);
        const bool isTogether = random() % 2;
        BibList list(race.base);
        const auto set = [&](const QString& boat, int bib) {
            list.boats.SetCellInt(
                list.boats.FindRowText(list.boats.GetColumnIndex("Code_coureur"), boat), "Dossard", bib);
        };
        for (const auto& [boat, bib] : wanted) {
            const int wearer = list.boats.FindRow(list.boats.GetColumnIndex("Dossard"), CSqlLong(bib));
            if (!isTogether && wearer >= 0) list.boats.SetCellInt(wearer, "Dossard", 0);
            set(boat, bib);
            EXPECT_TRUE(isTogether || list.Save(truth));
        }
        if (isTogether) set("B6", 0);
        EXPECT_TRUE(list.Save(truth));
        expected.sort();
        EXPECT_EQ(race.Query("Select Code_manche, Code_coureur, Tps_chrono From Resultat_Manche Where Tps_chrono <> 0 "
                             "Order By 1, 2"),
            expected.join(", "))
            << seed << (isTogether ? " together" : "");
    });
}

TEST(GivenBibs, ANewNumberAsksNothing)
{
    Timing race;
    race.AddBoat("Late", 0, "K1H");
    race.Open();
    race.Race(3, ten, 60000);
    race->SetBibStatus("5", ChronoAbsent);
    EXPECT_EQ(Asked(race, {{70, "B3", "B3"}, {3, "B3", "B3"}, {4, "Late", "Late"}, {5, "Late", "Late"}}), "");
    Type(race, {{"B3", 70}});
    EXPECT_EQ(race.Times(), "B3 60000, B5 -600");
    EXPECT_EQ(race.Rows("D", "Dossard"), "70");
    EXPECT_EQ(Asked(race, {{3, "B3", "B3"}, {71, "B3", "B3"}, {70, "Late", "Late"}}), "");
    EXPECT_EQ(Asked(race, {{3, "Late", "Late"}}),
        "Le dossard 3 a couru la manche 1 : départ 10h00:00, arrivée 10h01:00,\nenregistré pour B3.\nÉtait-ce Late ?");
    Type(race, {{"B5", 71}});
    race.Race(71, ten + 100000, 61000);
    EXPECT_EQ(Asked(race, {{5, "Late", "Late"}}), "");
}

// He is on the water when the boat whose bib he wears gets another one.
TEST(GivenBibs, AStartAloneRemembersItsBibToo)
{
    Timing race;
    race.AddBoat("Late", 0, "K1H");
    race.Open();
    race.Record('H', ten, 3);
    Type(race, {{"B3", 62}});
    EXPECT_EQ(Asked(race, {{3, "Late", "Late"}}),
        "Le dossard 3 a couru la manche 1 : départ 10h00:00,\nenregistré pour B3.\nÉtait-ce Late ?");
    Type(race, {{"Late", 3}}, {1});
    race->FollowRegistration();
    race.Record('F', ten + 60000, 3);
    EXPECT_EQ(race.Times(), "Late 60000");
}

TEST(GivenBibs, WhoGotHisNewBibOnCourseHasStartAndFinish)
{
    Timing race;
    race.Open();
    race.Record('H', ten, 1);
    race.Record('H', ten + 15000, 2);
    race.Record('F', ten + 60000, 51);
    EXPECT_EQ(Asked(race, {{51, "B1", "B1"}}),
        "Le dossard 51 a couru la manche 1 : arrivée 10h01:00,\nenregistré pour ???.\nÉtait-ce B1 ?");
    Type(race, {{"B1", 51}}, {1});
    EXPECT_EQ(race.Times(), "B1 60000");
    const auto isTold = [&] {
        race.frames.clear();
        race->FollowRegistration();
        return race.frames.join(", ");
    };
    EXPECT_EQ(isTold(), "A 51 60000 0");
    Type(race, {{"B1", 3}, {"B3", 51}});
    EXPECT_EQ(isTold(), "") << "the others have it, perhaps under its former bib";
    race.Record('F', ten + 80000, 2);
    race->RegenerateNetTimes();
    EXPECT_EQ(race.Times(), "B1 60000, B2 65000");
    EXPECT_EQ(race.Query("Select Count(*) From Resultat"), "12");
}

TEST(GivenBibs, OfTwoThatRacedWithABibWhoHasItIsMeant)
{
    Timing race;
    race.AddBoat("Late", 0, "K1H");
    race.Open();
    race.Race(12, ten, 60000);
    Type(race, {{"B1", 60}, {"B12", 1}, {"Late", 12}});
    race.Race(12, ten + 100000, 61000);
    EXPECT_EQ(Asked(race, {{12, "B5", "B5"}}),
        "Le dossard 12 a couru la manche 1 : départ 10h01:40, arrivée 10h02:41,\nenregistré pour Late.\nÉtait-ce B5 ?");
}

TEST(GivenBibs, ADeletedBoatLeavesItsRunToWhoHadItsBib)
{
    for (const std::set<int>& ranWith : {std::set<int>{}, {1}}) {
        Timing race;
        race.AddBoat("Late", 0, "K1H");
        race.Open();
        race.Race(3, ten, 60000);
        DeleteBoats(race.base, 1, {"B3"});
        EXPECT_EQ(Asked(race, {{3, "Late", "Late"}}),
            "Le dossard 3 a couru la manche 1 : départ 10h00:00, arrivée 10h01:00,\nenregistré pour un bateau "
            "supprimé.\nÉtait-ce Late ?");
        Type(race, {{"Late", 3}}, ranWith);
        const char* times = ranWith.empty() ? "" : "Late 60000";
        EXPECT_EQ(race.Times(), times);
        race->FollowRegistration();
        race->RegenerateNetTimes();
        EXPECT_EQ(race.Times(), times);
        EXPECT_EQ(race.Query("Select Count(*) From Resultat"), "12");
    }
}

TEST(GivenBibs, WhatIsNotTakenOverStaysWithoutABib)
{
    Timing race;
    race.Open();
    race.Race(46, ten, 60000);
    race.Race(5, ten + 100000, 50000);
    race.Open(2);
    race.Race(46, ten + 200000, 61000);
    EXPECT_EQ(Asked(race, {{46, "B5", "B5"}}),
        "Le dossard 46 a couru la manche 1 : départ 10h00:00, arrivée 10h01:00,\nenregistré pour ???.\nÉtait-ce B5 ?");
    Type(race, {{"B5", 46}});
    EXPECT_EQ(Results(race, 1) + "; " + Results(race, 2), "B5 50000 -, EXT-46 60000 -; B5 61000 -");
    EXPECT_EQ(race.Query("Select Dossard From Resultat Where Code_coureur = 'EXT-46'"), "-");
}

// A sheet leaves his bib to the absent boat too, which gives it up later.
TEST(GivenBibs, ASheetGivesThemToo)
{
    Timing race(4);
    race.Open();
    race.Race(46, ten, 60000);
    race.Race(3, ten + 100000, 61000);
    race.Race(4, ten + 200000, 62000);
    CSqlTable sheet;
    for (const char* title : {"Code_coureur", "Bateau", "Dossard"}) sheet.AddColumn({CSqlString(), title});
    for (const auto& [code, name, bib] :
        {std::tuple("", "ROUX", "46"), {"", "ZOLA", "3"}, {"B3", "B3", ""}, {"", "HUGO", "4"}}) {
        const int row = sheet.AddRow();
        for (int column = 0; const char* cell : {code, name, bib}) sheet.SetCellString(row, column++, cell);
    }
    const CSqlTable& registered = *race.base.GetTable("Resultat");
    const PasteOverlap overlap = FindOverlap(race.base, sheet, registered);
    EXPECT_EQ(overlap.sharedBibs, QStringList("4 : B4, HUGO"));
    EXPECT_EQ(Asked(race, overlap.wearers),
        "Le dossard 3 a couru la manche 1 : départ 10h01:40, arrivée 10h02:41,\nenregistré pour B3.\nÉtait-ce ZOLA ?");
    EXPECT_TRUE(ImportPasted(race.base, sheet, registered, {{1, 3}}));
    const auto times = [&] {
        return race.Query("Select Bateau, m.Tps_chrono From Resultat_Manche m Join Resultat Using (Code_evenement, "
                          "Code_coureur) Where m.Tps_chrono <> 0 Order By 1");
    };
    EXPECT_EQ(times(), "B4 62000, ROUX 60000, ZOLA 61000");
    BibList list(race.base);
    list.boats.SetCellInt(list.boats.FindRowText(list.boats.GetColumnIndex("Code_coureur"), "B4"), "Dossard", 0);
    EXPECT_EQ(GivenBibs(race.base, list.GetWearers()).GetQuestions().size(), 1);
    EXPECT_TRUE(list.Save({{1, 4}}));
    EXPECT_EQ(times(), "HUGO 62000, ROUX 60000, ZOLA 61000");
}

TEST(GivenBibs, WhoIsOnCourseArrivesUnderHisName)
{
    for (const int bib : {46, 3}) { // the latter was handed back at the finish
        Timing race, other(0);
        race.AddBoat("Late", 0, "K1H");
        other.ShareDatabaseOf(race);
        race.Open();
        race.Race(3, ten, 60000);
        race.Record('H', ten + 600000, bib);
        other.base.SelectEvenement(1);
        other.Open();
        Type(race, {{"B3", 0}});
        Type(race, {{"Late", bib}}, {1});
        race.Record('F', ten + 670000, bib);
        EXPECT_EQ(race.Times(), "B3 60000, Late 70000");
        other->FollowRegistration();
        other->RegenerateNetTimes();
        EXPECT_EQ(race.Times(), "B3 60000, Late 70000");
        EXPECT_EQ(race.Query("Select Count(*) From Resultat"), "13");
    }
}

TEST(GivenBibs, AnAbsenceGivesWay)
{
    Timing race;
    race.Open();
    race->SetBibText(Start, "5");
    race->MarkAbsent();
    race.Race(46, ten, 60000);
    EXPECT_EQ(race.Times(), "B5 -600, EXT-46 60000");
    Type(race, {{"B5", 46}});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(race.Times(), "B5 60000");
        race->RegenerateNetTimes();
    }
}

TEST(GivenBibs, AnOpenDeskTakesInWhoIsNew)
{
    RaceBase race;
    race.Open();
    Station<SlalomRules> desk(race.base, [&race] { return race.now; });
    race.Race(3, ten, 60000);
    race.AddBoat("Late", 0, "K1H");
    race.AddBoat("Next", 60, "K1H");
    Type(race, {{"B3", 0}, {"Late", 3}}, {1});
    desk.Frame('A', 5, 61000); // of another boat, from a timer that may know more of the new ones
    EXPECT_EQ(desk.TakeFrames(), "? 60 0 0") << "that of 3 is known, and may be another's";
    EXPECT_EQ(desk.Get(3, "Tps_chrono"), 60000);
    EXPECT_EQ(race.Column(desk.desk.GetRanking(), "Code_coureur").count("Late"), 1);
    EXPECT_EQ(desk.Get(60, "Tps_chrono"), ChronoNone);
}

// The timer has timed it already with the spare bib that it wears. Who exchange theirs have nothing to ask for.
TEST(GivenBibs, AnOpenDeskAsksForTheTimeOfWhoGetsABibThatNobodyHad)
{
    const struct {
        std::map<QString, int> bibs;
        const char* asked;
    } cases[] = {{{{"B3", 66}}, "? 66 0 0"}, {{{"B3", 4}, {"B4", 3}}, ""}, {{{"B5", 66}}, ""}};
    for (const auto& [bibs, asked] : cases) {
        RaceBase race;
        Station<SlalomRules> desk(race.base);
        desk.Frame('A', 5, 65000);
        desk.Frame('A', 66, 61000);
        Type(race, bibs);
        desk.desk.FollowBibs();
        EXPECT_EQ(desk.TakeFrames(), asked);
    }
}

TEST(GivenBibs, ADeskOfADescentFollows)
{
    RaceBase race({"DES"});
    Station<LongDistanceRules> desk(race.base);
    for (const auto& [bib, time] : {std::pair(3, 842310), {4, 853000}}) desk.Record('A', bib, time);
    Type(race, {{"B3", 4}, {"B4", 3}, {"B5", 12}, {"B12", 0}}, {1});
    desk.desk.FollowBibs();
    EXPECT_EQ(desk.Get(3, "Tps_chrono"), 842310);
    EXPECT_EQ(desk.Get(4, "Tps_chrono"), 853000);
    EXPECT_EQ(race.Query("Select Code_coureur, Tps_chrono From Resultat_Manche Where Tps_chrono <> 0 Order By 1"),
        "B3 853000, B4 842310");
}

// The timer and the office are not linked: the times come by a merge, without their impulses.
TEST(GivenBibs, WhoRanAsNobodyAtAnotherComputerTakesThatOver)
{
    for (const bool isRegisteredBefore : {false, true}) {
        Timing race(3);
        const int timer = race.base.DuplicateEvenement(1, true);
        const auto select = [&](int competition) {
            race.base.SelectEvenement(competition);
            race.base.LoadEpreuves(competition);
        };
        select(timer);
        race.Open();
        race.Race(46, ten, 60000);
        race.timing.reset();
        select(1);
        race.AddBoat("Late", isRegisteredBefore ? 46 : 0, "K1H");
        EXPECT_TRUE(MergeBoatsAndAllTimes(race.base, timer, 1));
        Type(race, {{"Late", 46}});
        EXPECT_EQ(race.Query("Select Code_coureur, Tps_chrono From Resultat_Manche Where Code_evenement = 1 And "
                             "Tps_chrono > 0"),
            "Late 60000");
        EXPECT_EQ(race.Query("Select Count(*) From Resultat Where Code_evenement = 1"), "4");
    }
}
