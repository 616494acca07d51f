#include "results/StartOrder.h"
#include "core/Profile.h"
#include "Race.h"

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

TEST(StartOrder, TheFirstBibStaysFirstInACategoryWithoutAnHour)
{
    Race race;
    AddRuns(race, 1, tenOClock, 60000);
    AddCategory(race, 1, "K1H", 0, 30000);
    for (int bib : {1, 2, 3}) race.Add(bib, "K1H");
    EXPECT_EQ(StartList(race.Load(), 1), "1 00h00:00, 2 00h00:30, 3 00h01:00");
}

TEST(StartOrder, SecondRun)
{
    for (const auto& [kind, list] : {std::pair(0, "1 10h00:00, 2 10h01:00, 3 10h02:00, 4 10h03:00"),
             {1, "2 00h00:00, 4 00h00:00, 3 00h00:00, 1 00h00:00"}}) {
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

TEST(StartOrder, BoatsOfAHeatStartTogether)
{
    Race race("FRE");
    race.Execute("Insert Or Replace Into Epreuve_Manche (Code_epreuve, Code_manche, Heure_depart, Duree_inter_depart) "
                 "Values (1, 8, 36000000, 300000), (1, 16, 0, 0), (1, 32, 0, 0)");
    for (int bib = 1; bib <= 4; ++bib) race.Add(bib, "K1H");
    race.base.currentRun = 32;
    CSqlTableChrono results = race.Load();
    for (int row = 0; row < 4; ++row) {
        const int bib = results.GetCellInt(row, "Dossard");
        results.SetCellDouble(row, "Total_freestyle16", 10 * bib);
        results.SetCell(row, "Info8", bib > 2 ? "1" : "2");
    }
    ManageStartRanks(results, 8);
    EXPECT_EQ(StartList(results, 8), "4 10h00:00, 3 10h00:00, 2 10h05:00, 1 10h05:00");
    for (int row = 0; row < 4; ++row) results.SetCell(row, "Info8", results.GetCellInt(row, "Dossard") % 2 ? "1" : "2");
    ManageStartRanks(results, 8);
    EXPECT_EQ(StartList(results, 8), "4 10h00:00, 3 10h05:00, 2 10h00:00, 1 10h05:00");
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
