#include "results/StartOrder.h"
#include "core/Profile.h"
#include "Race.h"
#include "results/SaveResults.h"

static constexpr int tenOClock = 36000000;

static void AddRuns(Race& race, int count, int first, int interval, int kind = 0, const QString& gaps = "X")
{
    for (int run = 1; run <= count; ++run)
        race.Execute(QString("Insert Or Replace Into Epreuve_Manche Values (1, %1, %2, %3, %4, '%5')")
                .arg(run)
                .arg(kind)
                .arg(first)
                .arg(interval)
                .arg(gaps));
}

static void AddCategory(Race& race, int run, const QString& category, int first, int interval)
{
    race.Execute(QString("Insert Into Epreuve_Manche_Categorie Values (1, %1, '%2', %3, %4)")
            .arg(run)
            .arg(category)
            .arg(first)
            .arg(interval));
}

// "3 14h00:00, 4 14h00:45": the bibs in start order with their times.
static QString StartList(CSqlTableChrono results, int run)
{
    results.OrderBy(QString("Rang%1").arg(run));
    QStringList list;
    for (int row = 0; row < results.GetNbRows(); ++row)
        list << results.GetCell(row, "Dossard") + " " + results.GetCell(row, QString("Heure_depart%1").arg(run));
    return list.join(", ");
}

TEST(StartOrder, FirstRun)
{
    struct Case {
        int first, interval;
        const char* list;
    };
    for (const auto& [first, interval, list] : {
             Case{tenOClock, 60000, "1 10h00:00, 2 10h01:00, 3 10h02:00, 4 10h03:00, 5 10h04:00"},
             Case{tenOClock, 0, "1 00h00:00, 2 00h00:00, 3 00h00:00, 4 00h00:00, 5 00h00:00"},
             Case{0, 60000, "1 00h00:00, 2 00h00:00, 3 00h00:00, 4 00h00:00, 5 00h00:00"},
         }) {
        Race race;
        AddRuns(race, 2, first, interval);
        for (int bib : {4, 2, 5, 1, 3}) race.Add(bib, "K1H");
        EXPECT_EQ(StartList(race.Load(), 1), list);
    }
}

TEST(StartOrder, CategoriesHaveTheirOwnTimes)
{
    for (const bool keepsGaps : {false, true}) {
        Race race;
        AddRuns(race, 1, tenOClock, 60000, 0, keepsGaps ? "N" : "X");
        AddCategory(race, 1, "C1H", tenOClock + 3600000, 30000);
        AddCategory(race, 1, "K1H", tenOClock, 45000);
        for (const auto& [bib, category] :
            {std::pair(3, "K1H"), {4, "K1H"}, {8, "K1H"}, {1, "C1H"}, {2, "C1H"}, {9, "C2H"}})
            race.Add(bib, category);
        race.AddBoat("late", 0, "K1H"); // it has no bib yet
        race.Execute("Update Resultat Set Dossard = null Where Dossard = 0");
        EXPECT_EQ(StartList(race.Load(), 1),
            QString("3 10h00:00, 4 10h00:45, 8 10h%1,  %2, 1 11h00:00, 2 11h00:30, 9 00h00:00")
                .arg(keepsGaps ? "03:45" : "01:30", keepsGaps ? "10h04:30" : "10h02:15"));
    }
}

TEST(StartOrder, TheHoursOfTheCategoriesDecide)
{
    Race race;
    AddRuns(race, 2, 0, 0); // as the window of start times leaves it
    for (int run : {1, 2}) {
        AddCategory(race, run, "K1H", tenOClock, 60000);
        AddCategory(race, run, "C1D", run == 1 ? tenOClock - 7200000 : tenOClock + 30000, 60000);
    }
    for (int bib : {1, 2, 3, 4}) race.Add(bib, bib < 3 ? "K1H" : "C1D");
    for (const char* code : {"b", "a", "c"}) race.AddBoat(code, 0, "C1D");
    race.Execute("Update Resultat Set Dossard = null Where Dossard = 0");
    EXPECT_EQ(
        StartList(race.Load(), 1), "3 08h00:00, 4 08h01:00,  08h02:00,  08h03:00,  08h04:00, 1 10h00:00, 2 10h01:00");
    EXPECT_EQ(Column(race.Load(), "Code_coureur"), "B3 B4 a b c B1 B2");
    race.base.currentRun = 2;
    EXPECT_EQ(
        StartList(race.Load(), 2), "1 10h00:00, 3 10h00:30, 2 10h01:00, 4 10h01:30,  10h02:30,  10h03:30,  10h04:30");
}

TEST(StartOrder, AnHourOfTheRunAloneHoldsForItsCategories)
{
    Race race;
    AddRuns(race, 1, tenOClock, 60000);
    for (const char* category : {"C1D", "K1H"}) AddCategory(race, 1, category, 0, 0); // as some files have them
    for (int bib : {1, 2, 3}) race.Add(bib, bib < 3 ? "K1H" : "C1D");
    EXPECT_EQ(StartList(race.Load(), 1), "1 10h00:00, 2 10h01:00, 3 10h02:00");
}

TEST(StartOrder, ACategoryWithoutAnHourComesLastWhereTheOthersStartByTheClock)
{
    for (const auto& [first, list] : {std::pair(tenOClock, "3 10h00:00, 1 00h00:00, 2 00h00:00"),
             {60000, "1 00h00:00, 2 00h00:30, 3 00h01:00"}}) { // counted from the first start
        Race race;
        AddRuns(race, 1, 0, 0);
        AddCategory(race, 1, "C1H", 0, 30000);
        AddCategory(race, 1, "K1H", first, 30000);
        for (int bib : {1, 2, 3}) race.Add(bib, bib < 3 ? "C1H" : "K1H");
        EXPECT_EQ(StartList(race.Load(), 1), list);
    }
}

TEST(StartOrder, ABoatMoreStartsBeforeTheNextCategory)
{
    for (const bool isCalledUp : {false, true}) { // into a final, where it starts first
        Race race;
        AddRuns(race, 1, 0, 0);
        AddCategory(race, 1, "C1H", tenOClock, 60000);
        AddCategory(race, 1, "K1H", tenOClock + 120000, 60000);
        for (const auto& [bib, category] : {std::pair(1, "C1H"), {2, "C1H"}, {3, "K1H"}, {4, "K1H"}, {9, "C1H"}})
            race.Add(bib, category);
        if (isCalledUp) race.Execute("Update Evenement Set Type_depart = 100");
        race.Execute("Update Resultat Set OrdreEdition = Dossard Where Dossard < 9");
        EXPECT_EQ(StartList(race.Load(), 1),
            isCalledUp ? "9 10h00:00, 2 10h01:00, 1 10h02:00, 4 10h02:00, 3 10h03:00"
                       : "1 10h00:00, 2 10h01:00, 9 10h02:00, 3 10h02:00, 4 10h03:00");
    }
}

TEST(StartOrder, TheFirstBibStaysFirstInACategoryWithoutAnHour)
{
    Race race;
    AddRuns(race, 1, 0, 0);
    AddCategory(race, 1, "K1H", 0, 30000);
    for (int bib : {1, 2, 3}) race.Add(bib, "K1H");
    EXPECT_EQ(StartList(race.Load(), 1), "1 00h00:00, 2 00h00:30, 3 00h01:00");
}

TEST(StartOrder, SecondRun)
{
    const char* const reversed = "2 10h00:00, 4 10h01:00, 3 10h02:00, 1 10h03:00";
    for (const auto& [kind, list] :
        {std::pair(0, "1 10h00:00, 2 10h01:00, 3 10h02:00, 4 10h03:00"), {1, reversed}, {2, reversed}}) {
        Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0");
        AddRuns(race, 2, tenOClock, 60000, kind);
        for (int run : {1, 2}) AddCategory(race, run, "K1H", tenOClock, 60000);
        for (const auto& [bib, time] : {std::pair(1, 60000), {2, ChronoAbandon}, {3, 62000}, {4, 0}})
            race.Add(bib, "K1H", {{time}, {0}});
        race.Execute("Update Resultat_Manche Set Heure_depart = 36000000"); // from before the order was changed
        race.base.currentRun = 2;
        EXPECT_EQ(StartList(race.Load(), 2), list);
    }
}

TEST(StartOrder, ReversedCategoriesStayInOrderWithoutAFirstStartTime)
{
    Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0");
    AddRuns(race, 2, 0, 0, 1);
    AddCategory(race, 1, "K1H", 0, 30000);
    AddCategory(race, 1, "C1H", 60000, 30000);
    for (const auto& [bib, category] : {std::pair(1, "K1H"), {2, "K1H"}, {3, "C1H"}})
        race.Add(bib, category, {{60000 + bib}});
    race.base.currentRun = 2;
    EXPECT_EQ(StartList(race.Load(), 2), "2 00h00:00, 1 00h00:00, 3 00h00:00");
}

TEST(StartOrder, ARunWithoutHoursGoesByTheFirstWhereThatGoesByTheClock)
{
    const struct {
        int kind, ofK1H; // the hour that is stored for run 2; C1D has the proposed one
        const char* list;
    } cases[] = {{0, 0, "3 00h00:00, 4 00h00:00, 1 00h00:00, 2 00h00:00"},
        {1, 0, "4 00h00:00, 3 00h00:00, 2 00h00:00, 1 00h00:00"},
        {0, tenOClock, "1 10h00:00, 2 10h00:30, 3 00h00:00, 4 00h00:00"},
        {1, tenOClock, "2 10h00:00, 1 10h00:30, 4 00h00:00, 3 00h00:00"}};
    for (const auto& [kind, ofK1H, list] : cases) {
        Race race("SLA", "Nombre_de_manche = 2, Nombre_de_penalite = 0");
        AddRuns(race, 2, 0, 0, kind);
        AddCategory(race, 1, "K1H", tenOClock, 30000);
        AddCategory(race, 1, "C1D", tenOClock - 3600000, 30000);
        AddCategory(race, 2, "K1H", ofK1H, 30000);
        AddCategory(race, 2, "C1D", 60000, 30000);
        for (const int bib : {1, 2, 3, 4}) race.Add(bib, bib < 3 ? "K1H" : "C1D", {{60000 + bib}, {0}});
        race.base.currentRun = 2;
        EXPECT_EQ(StartList(race.Load(), 2), list);
    }
}

TEST(StartOrder, LaterRuns)
{
    for (const auto& [kind, list] : {std::pair(0, "1 10h00:00, 2 10h01:00, 3 10h02:00, 4 10h03:00"),
             {1, "2 10h00:00, 3 10h01:00, 4 10h02:00, 1 10h03:00"},
             {2, "4 10h00:00, 3 10h01:00, 1 10h02:00, 2 10h03:00"},
             {3, "4 10h00:00, 3 10h01:00"}}) {
        Race race("DES", "Nombre_de_manche = 3");
        AddRuns(race, 3, 0, 0, kind);
        AddCategory(race, 3, "K1H", tenOClock, 60000);
        for (const auto& [bib, time] : {std::pair(1, 60000), {2, ChronoAbandon}, {3, 62000}, {4, 61000}})
            race.Add(bib, "K1H", {{time}, {time}, {0}});
        race.Execute("Update Resultat_Manche Set Rang = Case Code_coureur When 'B4' Then 1 When 'B3' Then 2 End "
                     "Where Code_manche > 1"); // the second run was not in the order of the first
        race.base.currentRun = 3;
        EXPECT_EQ(StartList(race.Load(), 3), list) << kind;
    }
}

TEST(StartOrder, CategoryByCategoryInTheOrderOfTheLists)
{
    Race race;
    AddRuns(race, 2, tenOClock, 60000, 0, "N");
    for (int run : {1, 2}) {
        AddCategory(race, run, "C1H", tenOClock + 600000, 30000);
        AddCategory(race, run, "K1H", tenOClock, 30000);
    }
    for (const auto& [bib, category] : {std::pair(1, "K1H"), {2, "K1H"}, {3, "C1H"}, {4, "C1H"}})
        race.Add(bib, category);
    race.Execute("Update Evenement Set Type_depart = 100");
    race.Execute("Update Resultat Set OrdreEdition = Dossard");
    for (int run : {1, 2}) {
        race.base.currentRun = run;
        EXPECT_EQ(StartList(race.Load(), run), "2 10h00:00, 1 10h00:30, 4 10h10:00, 3 10h10:30");
    }
}

TEST(StartOrder, CalledUpBoatsStartBeforeThoseThatQualified)
{
    Race race;
    AddRuns(race, 1, tenOClock, 60000);
    for (const char* category : {"C1H", "K1H"}) AddCategory(race, 1, category, tenOClock, 60000);
    for (const auto& [bib, category] :
        {std::pair(1, "K1H"), {2, "K1H"}, {3, "K1H"}, {4, "K1H"}, {5, "K1H"}, {6, "C1H"}}) {
        race.Add(bib, category);
        race.Execute(QString("Insert Into Resultat_Qualif (Code_evenement, Code_coureur, Code_qualif, Clt) "
                             "Values (1, 'B%1', 1, %2), (1, 'B%1', 2, 1)")
                .arg(bib)
                .arg(bib == 4 ? -1 : bib));
    }
    race.Execute("Update Evenement Set Type_depart = 100");
    race.Execute("Update Resultat Set OrdreEdition = Dossard Where Dossard < 3"); // the others were eliminated
    EXPECT_EQ(StartList(race.Load(), 1), "4 10h00:00, 6 10h00:00, 5 10h01:00, 3 10h02:00, 2 10h03:00, 1 10h04:00");
}

TEST(StartOrder, HeatsOfFreestyleStartInTheOrderOfTheDraw)
{
    for (const auto& [level, list] : {std::pair(32, "3 10h00:00, 1 10h00:00, 4 10h05:00, 2 10h05:00"),
             {8, "3 10h00:00, 1 10h00:00, 4 10h05:00, 2 10h05:00"},
             {2, "3 10h00:00, 1 10h00:00, 4 10h05:00, 2 10h05:00"},
             {1, "3 10h00:00, 1 10h10:00, 4 10h20:00, 2 10h30:00"}}) { // one by one, with two runs each
        Race race("FRE");
        for (const char* table : {"Epreuve_Manche (Heure_depart, Duree_inter_depart, Code_epreuve",
                 "Epreuve_Freestyle_Categorie (Code_categorie, Nb_runs, Id_evenement"})
            race.Execute(QString("Insert Or Replace Into %1, Code_manche) Values (%2, 1, %3)")
                    .arg(table, QString(table).contains("Cat") ? "'K1H', 2" : "36000000, 300000")
                    .arg(level));
        race.base.InitCurrentEvent();
        for (int bib = 1; bib <= 4; ++bib) race.Add(bib, "K1H");
        CSqlTableChrono results;
        results.LoadEveryBoat(race.base);
        results.OrderBy("Dossard");
        for (int row = 0; row < 4; ++row) {
            results.SetCell(row, QString("Info%1").arg(level), row % 2 ? "1" : "2");
            results.SetCellInt(row, QString("Rang%1").arg(level), std::array{2, 4, 1, 3}[size_t(row)]);
        }
        ManageStartRanks(results, level);
        EXPECT_EQ(StartList(results, level), list) << level;

        if (level != 1) continue;
        race.Execute("Update Epreuve_Freestyle_Categorie Set Nb_runs = Null"); // as the judging settings leave a final
        race.base.InitCurrentEvent();
        ManageStartRanks(results, level);
        EXPECT_EQ(StartList(results, level), "3 10h00:00, 1 10h05:00, 4 10h10:00, 2 10h15:00");
    }
}

TEST(StartOrder, HeatsGiveTheRanksOfFreestyleFinals)
{
    for (const int level : {1, 2}) {
        Race race("FRE");
        race.Execute("Insert Or Replace Into Epreuve_Manche (Code_epreuve, Code_manche) Values (1, 1), (1, 2)");
        for (int bib = 1; bib <= 3; ++bib) race.Add(bib, "K1H");
        race.base.currentRun = 32;
        CSqlTableChrono results = race.Load();
        results.OrderBy("Dossard");
        const QString rank = QString("Rang%1").arg(level);
        for (int row = 0; row < 3; ++row) results.SetCellInt(row, rank, 3 - row);
        ManageStartRanks(results, level);
        EXPECT_EQ(Column(results, "Dossard"), "3 2 1") << level;
        EXPECT_EQ(Column(results, rank), "1 2 3") << level;
    }
}

TEST(StartOrder, CanBeTurnedOff)
{
    QTemporaryDir folder;
    const Profile before = profile();
    profile() = Profile(folder.filePath("ondalis.ini"));
    profile().Write("BDD", {{"GestionRang", 0}});
    Race race;
    AddRuns(race, 1, tenOClock, 60000);
    race.Add(5, "K1H", {{0}});
    race.Execute("Update Resultat_Manche Set Rang = 12");
    EXPECT_EQ(Column(race.Load(), "Rang1"), "12");
    profile() = before;
}

TEST(StartOrder, AFinalWithoutStartRanksGoesByBib)
{
    Race race;
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.base.SelectEvenement(1);
    AddRuns(race, 2, tenOClock, 60000);
    for (int bib = 1; bib <= 4; ++bib) race.Add(bib, "K1H");
    CSqlTableChrono results = race.Load();
    results.OrderBy("Dossard");
    EXPECT_EQ(Column(results, "Heure_depart1"), "10h00:00 10h01:00 10h02:00 10h03:00");
}

TEST(StartOrder, AFinalKeepsOnlyTheRanksThatItWasGiven)
{
    Race race;
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    race.base.SelectEvenement(1);
    AddRuns(race, 1, 0, 0);
    for (const auto& [category, first] : {std::pair("K1H", tenOClock + 3600000), {"C1H", tenOClock}})
        AddCategory(race, 1, category, first, 60000);
    for (int bib = 1; bib <= 4; ++bib) race.Add(bib, bib < 3 ? "K1H" : "C1H", {{0}});
    const auto store = [&] {
        CSqlTableChrono results;
        results.LoadEveryBoat(race.base);
        EXPECT_EQ(Column(results, "Rang1"), "1 2 3 4");
        EXPECT_TRUE(SaveRunStart(results, 1));
        return Column(results, "Dossard");
    };
    EXPECT_EQ(store(), "3 4 1 2");
    race.Execute("Update Resultat Set Dossard = 5 - Dossard");
    EXPECT_EQ(store(), "1 2 3 4") << "the boats got other bibs";
    race.Execute("Update Resultat_Manche Set Rang = (Select Dossard From Resultat r "
                 "Where r.Code_coureur = Resultat_Manche.Code_coureur) * 7 % 10"); // 7 4 1 8, as a file brings them
    EXPECT_EQ(store(), "2 1 3 4");
}

TEST(StartOrder, OnlyFinalistsHaveAnHourInTheFinal)
{
    Race race;
    race.Execute("Update Evenement Set Type_course = 'Finale'");
    AddRuns(race, 2, 0, 0, 1);
    AddCategory(race, 2, "K1H", tenOClock, 60000);
    race.Execute("Insert Into Epreuve_Manche_Categorie_Qualifie (Code_epreuve, Code_manche, Code_categorie, "
                 "Nombre_qualifie) Values (1, 2, 'K1H', 2)");
    for (const auto& [bib, time] : {std::pair(1, 60000), {2, 63000}, {3, 61000}, {4, 62000}})
        race.Add(bib, "K1H", {{time}, {0}});
    race.Execute("Update Resultat_Manche Set Heure_depart = 50000000"); // when nobody was out yet
    race.base.SelectEvenement(1);
    CSqlTableChrono everybody;
    everybody.LoadEveryBoat(race.base);
    everybody.OrderBy("Dossard");
    EXPECT_EQ(Column(everybody, "Heure_depart2"), "10h01:00 00h00:00 10h00:00 00h00:00");
    race.base.currentRun = 2;
    EXPECT_EQ(StartList(race.Load(), 2), "3 10h00:00, 1 10h01:00");
}
