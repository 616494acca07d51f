#include "timing/freestyle/Judging.h"
#include "competition/Deletion.h"
#include "competition/Registration.h"
#include "core/Folders.h"
#include "exchange/PceFile.h"
#include "Fixture.h"
#include "Notices.h"
#include "Timing.h"
#include "timing/tools/Phases.h"
#include <algorithm>
#include <future>
#include <thread>

namespace {

// Boats "B1" to "B4" are K1H, "B5" and "B6" K1D; three judges, two runs, two finalists a category.
class Freestyle : public Database {
public:
    explicit Freestyle(CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine)
    {
        AddCompetition("FRE");
        for (int bib = 1; bib <= 6; ++bib) AddBoat(QString("B%1").arg(bib), bib, bib <= 4 ? "K1H" : "K1D");
        JudgingSettings settings = Holding({32, 1});
        for (LevelRule& rule : settings.rules)
            if (rule.level == 32) rule.qualified = 2;
        EXPECT_TRUE(SaveJudgingSettings(base, settings));
        judging.emplace(base);
        judging->confirms = [](const QString&) { return true; };
    }

    JudgingSettings Holding(const QList<int>& levels)
    {
        JudgingSettings settings = ReadJudgingSettings(base);
        settings.rules = ProposeRules(base, settings);
        std::erase_if(settings.rules,
            [&](const LevelRule& rule) { return !levels.contains(rule.level) || rule.result == LevelRule::Skipped; });
        return settings;
    }

    void SetResult(int level, LevelRule::Result result)
    {
        JudgingSettings settings = ReadJudgingSettings(base);
        for (LevelRule& rule : settings.rules)
            if (rule.level == level) rule.result = result;
        EXPECT_TRUE(SaveJudgingSettings(base, settings));
        judging->Reload();
    }

    void Ride(const QString& boat, int run, std::initializer_list<double> notes)
    {
        int judge = 0;
        for (double note : notes) EXPECT_TRUE(judging->SetNote(boat, run, ++judge, note));
    }

    // The finalists are B4 and B3, B6 and B5; B3 and B5 win.
    void RideEverything()
    {
        for (int bib = 1; bib <= 6; ++bib) Ride(QString("B%1").arg(bib), 1, {6.5, 7, double(bib)});
        judging->Show(1);
        for (int bib = 3; bib <= 6; ++bib) Ride(QString("B%1").arg(bib), 1, {9.25, 9, 10.0 - bib});
    }

    QString Shown(const QString& column)
    {
        QStringList cells;
        const NotationTable& boats = judging->GetBoats();
        for (int row = 0; row < boats.GetNbRows(); ++row) cells << boats.GetCell(row, column);
        return cells.join('|');
    }

    QString Query(const QString& query)
    {
        QStringList rows;
        const auto table = driver.SelectTable("Select " + query);
        for (int row = 0; table && row < table->GetNbRows(); ++row) rows << table->GetCell(row, 0);
        return rows.join('|');
    }

    QString Export()
    {
        const QString file = folder.filePath("freestyle.pce");
        EXPECT_TRUE(CPceFile(base).Export(file));
        QFile written(file);
        written.open(QFile::ReadOnly);
        return QString::fromLatin1(written.readAll());
    }

    void JudgeWhatIsImported()
    {
        Export();
        ASSERT_TRUE(CPceFile(base).Import(folder.filePath("freestyle.pce"), true));
        judging.emplace(base);
    }

    std::optional<Judging> judging;
};

void ExpectNotesInAllTables(Freestyle& race)
{
    race.Ride("B2", 1, {6.5, 7, 8});
    race.Ride("B2", 2, {7, 7, 6});
    const QString ofBoat = " Where Code_coureur = 'B2' ";
    EXPECT_EQ(
        race.Query("Note From Resultat_Notation" + ofBoat + "And Code_course = 1 Order By Code_manche, Code_juge"),
        QString("6.50|7.00|8.00|7.00|7.00|6.00"));
    EXPECT_EQ(
        race.Query("Total_run_juge From Resultat_manche_run_juges" + ofBoat + "And Code_run = 1 Order By Code_juge"),
        QString("7|7|8"));
    EXPECT_EQ(
        race.Query("Total_freestyle From Resultat_Manche_Run" + ofBoat + "And Code_manche = 32 Order By Code_run"),
        QString("21.50|20.00"));
    const QString total = "Total_freestyle From Resultat_Manche" + ofBoat;
    EXPECT_EQ(race.Query(total), QString("21.50"));

    const JudgingSettings before = ReadJudgingSettings(race.base);
    race.SetResult(32, LevelRule::BestTwo);
    EXPECT_TRUE(OutdatesTotals(race.base, before, ReadJudgingSettings(race.base)));
    EXPECT_TRUE(race.judging->Recompute());
    EXPECT_EQ(race.Query(total), QString("41.50"));

    EXPECT_TRUE(race.judging->SetNote("B2", 1, 2, {}));
    EXPECT_EQ(race.Query(total), QString());
    EXPECT_EQ(race.Query("Count(*) From Resultat_manche_run_juges"), QString("5"));
    EXPECT_EQ(race.Shown("Notation_C1_M1_J2"), QString("|||||"));
}

}

TEST(Judging, ReadsNotes)
{
    for (const auto& [text, shown] :
        {std::pair("7", "7.0"), {"6,5", "6.5"}, {"6.25", "6.25"}, {"0", "0.0"}, {"8, ", "8.0"}})
        EXPECT_EQ(NoteText(ParseNote(text).value_or(-1)), QString(shown));
    for (const char* text : {"", "-1", "7a", "1e3", "6,5,1", "6.125", "1234567", "6 5"})
        EXPECT_FALSE(ParseNote(text)) << text;
}

TEST(Judging, WritesANoteToAllTables)
{
    Freestyle race;
    ExpectNotesInAllTables(race);
}

TEST(MySqlJudging, WritesANoteToAllTables)
{
    Freestyle race(CSqlDriver::MySql);
    ExpectNotesInAllTables(race);
}

TEST(Judging, AddsUpWhatTwoStationsTyped)
{
    Freestyle race;
    Judging other(race.base);
    race.Ride("B1", 1, {6.5, 7});
    EXPECT_TRUE(other.SetNote("B1", 1, 3, 8));
    EXPECT_EQ(race.Query("Total_freestyle From Resultat_Manche Where Code_coureur = 'B1'"), QString("21.50"));
}

TEST(Judging, ReplacesWhatAnotherStationTypedOnlyWhenToldTo)
{
    Freestyle race;
    race.SetResult(1, LevelRule::KnockOut);
    Judging &here = *race.judging, other(race.base);
    QStringList questions;
    std::function<bool()> answer = [] { return false; };
    here.confirms = [&](const QString& question) { return questions << question, answer(); };
    other.confirms = [](const QString&) { return true; };
    const auto asked = [&] { return std::exchange(questions, {}).replaceInStrings("\n", " ").join('|'); };
    const auto theirs = [](const char* what, const char* value, const char* wish) {
        return QString("Dossard 3, %1 : %2 n'a pas été saisi dans cette fenêtre. %3 ?").arg(what, value, wish);
    };

    race.Ride("B3", 1, {6.25, 6, 7});
    race.Ride("B3", 1, {6.5, 6, 8});
    EXPECT_EQ(asked(), QString()) << "they are its own";

    EXPECT_TRUE(other.SetNote("B3", 1, 2, 42.25));
    EXPECT_TRUE(here.Follow()); // the cursor may stand there all the same
    EXPECT_EQ(here.GetBoats().GetScore(here.GetBoats().FindRowByBib(3), {32, 1}), 56.75);
    EXPECT_FALSE(here.SetNote("B3", 1, 2, 99));
    EXPECT_FALSE(here.SetNote("B3", 1, 2, {}));
    EXPECT_EQ(asked(),
        theirs("run 1, juge 2", "42.25", "Le remplacer par 99") + "|" + theirs("run 1, juge 2", "42.25", "L'effacer"));
    EXPECT_EQ(race.Query("Note From Resultat_Notation Order By Code_juge"), QString("6.50|42.25|8.00"));
    EXPECT_TRUE(here.SetNote("B3", 1, 2, 42.25));

    other.SetNote("B3", 1, 2, 51);
    answer = [&] { return other.SetNote("B3", 1, 2, 52); };
    EXPECT_TRUE(here.SetNote("B3", 1, 2, 99));
    EXPECT_EQ(asked(),
        theirs("run 1, juge 2", "51", "Le remplacer par 99") + "|" +
            theirs("run 1, juge 2", "52", "Le remplacer par 99"));
    Judging later(race.base);
    EXPECT_FALSE(later.SetNote("B3", 1, 2, 50)) << "it stood there before";
    EXPECT_EQ(race.Query("Note From Resultat_Notation Order By Code_juge"), QString("6.50|99.00|8.00"));

    for (Judging* station : {&here, &other}) station->Show(1);
    other.SetTotal("B3", 20);
    other.SetTieValue("B3", 1);
    answer = [] { return true; };
    EXPECT_TRUE(here.SetTotal("B3", 10) && here.SetTieValue("B3", 2));
    EXPECT_EQ(
        asked(), theirs("total", "20", "Le remplacer par 10") + "|" + theirs("départage", "1", "Le remplacer par 2"));
}

TEST(Judging, RefusesANoteForABoatThatACorrectionElsewherePutOut)
{
    Freestyle race;
    for (int bib = 1; bib <= 4; ++bib) race.Ride(QString("B%1").arg(bib), 1, {1, 1, double(bib)});
    Judging other(race.base);
    race.judging->Show(1);
    EXPECT_EQ(race.Shown("Dossard"), QString("3|4"));
    other.confirms = [](const QString&) { return true; };
    EXPECT_TRUE(other.SetNote("B1", 1, 3, 9));
    EXPECT_FALSE(race.judging->SetNote("B3", 1, 1, 5));
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_EQ(race.Shown("Dossard"), QString("4|1"));
    EXPECT_TRUE(race.judging->SetNote("B1", 1, 1, 5));
}

TEST(Judging, TheFirstNoteOfAPhaseSettlesWhoRidesThereWhileItStands)
{
    Freestyle race;
    for (int bib = 1; bib <= 4; ++bib) race.Ride(QString("B%1").arg(bib), 1, {1, 1, double(bib)});
    Judging other(race.base);
    other.Show(1);
    const auto finalistsAfter = [&](double lateNote) {
        race.judging->Show(32);
        EXPECT_TRUE(race.judging->SetNote("B1", 1, 3, lateNote));
        race.judging->Show(1);
        return race.Shown("Dossard");
    };
    EXPECT_EQ(finalistsAfter(9), QString("4|1"));
    EXPECT_TRUE(race.judging->SetNote("B1", 1, 2, 0));
    EXPECT_EQ(finalistsAfter(2), QString("4|1"));
    EXPECT_FALSE(other.SetNote("B3", 1, 1, 5)) << "it was a finalist when that window was opened";
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_TRUE(race.judging->SetNote("B1", 1, 2, {}));
    EXPECT_EQ(race.Shown("Dossard"), QString("3|4"));
}

TEST(Judging, KeepsWhatItShowedWhileTheDatabaseIsAway)
{
    Freestyle race;
    race.Ride("B1", 1, {1, 2, 3});
    race.driver.GetEngine().Close();
    EXPECT_FALSE(race.judging->Follow());
    EXPECT_EQ(race.Shown("Notation_C1"), QString("||6.0|||"));
}

TEST(MySqlJudging, DrawsFromWhatAnotherStationIsJustStoring)
{
    Freestyle race(CSqlDriver::MySql);
    for (int bib = 1; bib <= 4; ++bib) race.Ride(QString("B%1").arg(bib), 1, {1, 1, double(bib)});
    std::promise<void> isWritten;
    std::atomic<bool> isOver = false;
    std::thread other([&] {
        Holder holder(race,
            "Begin; Select Id From Evenement For Update; "
            "Update Resultat_Manche Set Total_freestyle = 20 Where Code_coureur = 'B1'");
        isWritten.set_value();
        const char* waits = "Select Count(*) From information_schema.processlist Where Id != Connection_id() "
                            "And Db = Database() And Info Like '%For Update' And Time_ms > 100";
        while (!isOver && holder.driver.SelectInt(waits) == 0) std::this_thread::yield();
        holder.driver.Execute("Commit");
    });
    isWritten.get_future().wait();
    race.judging->Show(1);
    isOver = true;
    other.join();
    EXPECT_EQ(race.Shown("Dossard"), QString("4|1"));
}

TEST(Judging, GoesOnWithAJudgeWhoseNotesAloneWereTypedForEveryBoat)
{
    Freestyle race;
    Judging& judging = *race.judging;
    const auto judgeOfFinal = [&] {
        judging.Show(1);
        const int judge = judging.GetOnlyJudge();
        judging.Show(32);
        return judge;
    };
    judging.SetAbsent("B6", true);
    for (const char* boat : {"B1", "B2", "B3", "B4"}) judging.SetNote(boat, 1, 3, 7);
    judging.SetTieValue("B1", 1);
    judging.Filter({"K1H", {}, {}, {}, {}, {}});
    EXPECT_EQ(judgeOfFinal(), 0) << "corrections";
    judging.SetNote("B5", 1, 3, 7);
    EXPECT_EQ(judgeOfFinal(), 3);
    judging.SetNote("B5", 1, 2, 7);
    EXPECT_EQ(judgeOfFinal(), 0);
    judging.SetNote("B5", 1, 2, {});
    EXPECT_EQ(judgeOfFinal(), 3);
}

TEST(Judging, PartsATieByItsValueAndLeavesOutWhoIsAbsent)
{
    Freestyle race;
    race.Ride("B1", 1, {0.1, 0.2, 0});
    race.Ride("B2", 1, {0.3, 0, 0});
    race.Ride("B3", 1, {9, 9, 9});
    EXPECT_EQ(race.Shown("Dossard"), QString("5|6|1|2|3|4"));
    EXPECT_EQ(race.Shown("Cltc32"), QString("||2|2|1|"));
    race.judging->SetTieValue("B1", 1);
    race.judging->SetTieValue("B2", 2);
    race.judging->SetAbsent("B3", true);
    EXPECT_EQ(race.Shown("Cltc32"), QString("||2|1||"));
    race.judging->Show(1);
    EXPECT_EQ(race.Shown("Dossard"), QString("1|2"));
    race.judging->Show(32);
    race.judging->SetAbsent("B3", false);
    race.judging->SetTieValue("B1", {});
    EXPECT_EQ(race.Shown("Cltc32"), QString("||2|2|1|"));
}

TEST(Judging, ATieValueThatNobodyHasGivenIsNotAskedAbout)
{
    Freestyle race;
    race.judging->Show(1); // where nobody is yet
    race.judging->Show(32);
    race.RideEverything();
    for (const std::optional<int> value : {std::optional(7), {}, {8}})
        EXPECT_TRUE(race.judging->SetTieValue("B3", value)) << value.value_or(0);
}

TEST(Judging, FinalPlacesFollowTieValuesAndAbsences)
{
    Freestyle race;
    race.RideEverything();
    const QString places = "Cltc From Resultat Where Code_categorie = 'K1H' Order By Dossard";
    race.Ride("B4", 1, {9.25, 9, 7});
    EXPECT_EQ(race.Query(places), QString("4|3|1|1"));
    race.judging->SetTieValue("B3", 1);
    race.judging->SetTieValue("B4", 2);
    EXPECT_EQ(race.Query(places), QString("4|3|2|1"));
    race.judging->GetBoats().OrderBy("Dossard");
    EXPECT_EQ(race.Shown("Notation_Clt"), QString("2|1|3|4"));
    race.judging->SetAbsent("B4", true); // it keeps what it earned in the first phase
    EXPECT_EQ(race.Query(places), QString("4|3|1|2"));
    race.judging->Show(32);
    race.judging->SetAbsent("B2", true);
    EXPECT_EQ(race.Query(places), QString("3||1|2"));
}

TEST(Judging, GoesToTheFinalAndThroughAFile)
{
    Freestyle race;
    EXPECT_EQ(race.Query("Code_manche From Epreuve_Manche Order By 1"), QString("1|32"));
    race.RideEverything();
    EXPECT_EQ(ReadOpenPhases(race.base).GetNbRows(), 2);
    EXPECT_EQ(race.Query("Cltc From Resultat Order By Dossard"), QString("4|3|1|2|1|2"));
    const auto finalists = [&] {
        race.judging->GetBoats().OrderBy("Dossard");
        return race.Shown("Notation") + " " + race.Shown("Cltc1") + " " + race.Shown("Notation_Clt");
    };
    const QString shown = finalists();
    EXPECT_TRUE(shown.endsWith(" 1|2|1|2 1|2|3|4")) << qPrintable(shown);

    const QString file = race.Export();
    EXPECT_EQ(file.count(QRegularExpression("\nB\\d;(32|1);\\d;\\d;")), 30);
    EXPECT_TRUE(file.contains("\nB3;32;1;1;;2;;16.50;16.50;7;;;;"));
    race.JudgeWhatIsImported();
    EXPECT_EQ(race.judging->GetBoats().level, 1);
    EXPECT_EQ(finalists(), shown);
    EXPECT_EQ(race.Export(), file);
}

TEST(Judging, KeepsThePlacesOfAFileWithoutTieValues)
{
    Freestyle race;
    race.RideEverything();
    race.Ride("B4", 1, {9.25, 9, 7});
    for (const auto& [boat, value] : {std::pair("B3", 1), {"B4", 2}}) race.judging->SetTieValue(boat, value);
    const QString path = race.folder.filePath("other.pce");
    ASSERT_TRUE(SaveFile(path, race.Export().section("[complement]", 0, 0).toLatin1()));
    ASSERT_TRUE(CPceFile(race.base).Import(path, true));
    race.judging.emplace(race.base);
    race.judging->GetBoats().OrderBy("Dossard");
    EXPECT_EQ(race.Shown("Dossard") + " " + race.Shown("Cltc1"), QString("3|4|5|6 2|1|1|2"));
}

TEST(Judging, ChangesAnImportOnlyWhereANoteIsTyped)
{
    Freestyle race;
    race.RideEverything();
    race.JudgeWhatIsImported();
    race.driver.Execute("Delete From Resultat_Notation; Update Resultat_manche_run_juges Set Fluidite = 3; "
                        "Update Resultat Set Cltc = 9 Where Dossard = 5"); // as another program writes it
    const QString file = race.Export();
    EXPECT_TRUE(SaveJudgingSettings(race.base, race.Holding({32, 1})));
    race.judging->Show(32);
    EXPECT_EQ(race.Shown("Notation_C1_M1_J1"), QString("7.0|7.0|7.0|7.0|7.0|7.0"));
    EXPECT_EQ(race.Export(), file);

    race.judging->confirms = [](const QString&) { return true; };
    race.judging->SetNote("B1", 1, 3, 5);
    race.judging->SetNote("B2", 2, 1, 1); // its first run keeps the score that it came with
    EXPECT_EQ(race.Shown("Notation_C1"), QString("18.5|19.5|19.0|15.5|16.5|17.5"));
    const QString places = "Cltc From Resultat Where Code_evenement = 2 Order By Dossard";
    EXPECT_EQ(race.Query(places), QString("3|4|1|2|9|2"));
    EXPECT_TRUE(race.Export().contains("\nB1;32;1;3;;2;;19.00;19.00;5;;3;;"));

    EXPECT_TRUE(race.judging->Recompute());
    EXPECT_EQ(race.Shown("Notation_C1"), QString("19.0|20.0|19.0|16.0|17.0|18.0"));
    EXPECT_EQ(race.Query(places), QString("3|4|1|2|1|2"));
}

TEST(Judging, PlacesAndTotalsFollowACorrectedCategoryAndADeletedBoat)
{
    Freestyle race;
    race.RideEverything();
    const auto exported = [&] { // the places in the file
        QStringList places;
        const QStringList lines = race.Export().section("[resultats]", 1).section("\r\n\r\n", 0, 0).split("\r\n");
        for (const QString& line : lines)
            if (line.startsWith('B')) places << line.section(';', 0, 0) + "=" + line.section(';', -2, -2);
        return places.join(' ');
    };
    EXPECT_EQ(exported(), "B1=4 B2=3 B3=1 B4=2 B5=1 B6=2");
    EXPECT_TRUE(SetColumn(race.base, {"B3"}, "Code_categorie", "K1D"));
    EXPECT_EQ(exported(), "B1=3 B2=2 B3=1 B4=1 B5=2 B6=3");
    EXPECT_TRUE(DeleteBoats(race.base, race.base.GetIdEvenement(), {"B5"}));
    EXPECT_EQ(exported(), "B1=3 B2=2 B3=1 B4=1 B6=2");

    JudgingSettings settings = ReadJudgingSettings(race.base);
    for (LevelRule& rule : settings.rules)
        if (rule.level == 32 && rule.category == "K1D") rule.result = LevelRule::BestTwo;
    EXPECT_TRUE(SaveJudgingSettings(race.base, settings));
    race.judging->Show(32);
    race.Ride("B1", 2, {1, 1, 1});
    const QString total = "Total_freestyle From Resultat_Manche Where Code_manche = 32 And Code_coureur = 'B1'";
    EXPECT_EQ(race.Query(total), "14.50");
    EXPECT_TRUE(SetColumn(race.base, {"B1"}, "Code_categorie", "K1D"));
    EXPECT_EQ(race.Query(total), "17.50");
}

TEST(Judging, KeepsTheTypedTotalOfAKnockOutFinal)
{
    Freestyle race;
    race.SetResult(1, LevelRule::KnockOut);
    race.RideEverything();
    EXPECT_EQ(race.Shown("Notation_C2"), QString("|||"));
    race.judging->SetTotal("B3", 1);
    race.judging->SetTotal("B4", 2);
    race.judging->SetNote("B4", 1, 1, 0);
    race.judging->Recompute();
    EXPECT_EQ(race.Query("Cltc From Resultat Order By Dossard"), QString("4|3|2|1||"));
}

TEST(Judging, KeepsTheFinalistsOnceOneHasATypedTotal)
{
    Freestyle race;
    race.SetResult(1, LevelRule::KnockOut);
    race.Ride("B1", 1, {1, 1, 1});
    race.Ride("B2", 1, {2, 2, 2});
    race.judging->Show(1);
    race.judging->SetTotal("B1", 5);
    race.judging->Show(32);
    race.Ride("B3", 1, {3, 3, 3});
    race.judging->Show(1);
    EXPECT_EQ(race.Shown("Dossard"), QString("1|2"));
}

TEST(Judging, SaysWhatItCouldNotStore)
{
    Freestyle race;
    race.Ride("B1", 1, {6.5, 7, 8});
    race.driver.Execute(
        "Create Trigger full Before Update On Resultat_Manche Begin Select Raise(Abort, 'disque plein'); End");
    EXPECT_FALSE(race.judging->SetNote("B1", 1, 1, 9));
    EXPECT_TRUE(TakeNotices().join("").contains("disque plein"));
    EXPECT_EQ(race.Shown("Notation_C1_M1_J1"), QString("||6.5|||"));
    EXPECT_EQ(race.Query("Sum(Note) From Resultat_Notation").toDouble(), 21.5);

    race.driver.Execute("Drop Trigger full; Delete From Resultat Where Dossard = 2");
    EXPECT_FALSE(race.judging->SetNote("B2", 1, 1, 9));
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_EQ(race.Shown("Dossard"), QString("5|6|1|3|4"));
}

TEST(JudgingSettings, NeverPartNotesFromWhatTheyWereGivenFor)
{
    Freestyle race;
    race.RideEverything();
    race.judging->Show(32);
    race.Ride("B5", 2, {1});
    const auto changed = [&](const std::function<void(JudgingSettings&)>& change) {
        JudgingSettings settings = race.Holding({32, 1}); // K1D at 32 comes first
        change(settings);
        return settings;
    };
    const std::pair<JudgingSettings, const char*> refused[] = {{race.Holding({32, 2, 1}), "la précèdent"},
        {race.Holding({32}), "ce qui a des notes"},
        {changed([](auto& settings) { settings.rules[0].runs = 1; }), "K1D, Eliminatoire : ce qui a des notes"},
        {changed([](auto& settings) { settings.nbJudges = 2; }), "juge n°3"},
        {changed([](auto& settings) { settings.nbJudges = 11; }), "de 1 à 10"},
        {changed([](auto& settings) { settings.rules[2].runs = 21; }), "de 1 à 20"},
        {changed([](auto& settings) { settings.rules[2].qualified = 0; }), "un qualifié"},
        {changed([](auto& settings) { settings.rules[2] = {"K1H", 32, 1, 5, 2, LevelRule::BestTwo}; }), "deux runs"}};
    const QString file = race.Export();
    for (const auto& [settings, why] : refused) {
        EXPECT_FALSE(SaveJudgingSettings(race.base, settings)) << why;
        EXPECT_TRUE(TakeNotices().join("").contains(why)) << why;
    }
    EXPECT_EQ(race.Export(), file);
    EXPECT_TRUE(SaveJudgingSettings(race.base, changed([](auto& settings) { settings.rules[2].runs = 1; })));
}

TEST(JudgingSettings, NeverUndoThoseOfAnotherStation)
{
    Freestyle race;
    const JudgingSettings shown = ReadJudgingSettings(race.base);
    JudgingSettings theirs = shown, ours = shown;
    theirs.nbJudges = 5;
    ours.rules[0].qualified = 3;
    EXPECT_TRUE(SaveJudgingSettings(race.base, theirs, shown));
    EXPECT_FALSE(SaveJudgingSettings(race.base, ours, shown));
    EXPECT_TRUE(TakeNotices().join("").contains("Un autre poste"));
    EXPECT_TRUE(SaveJudgingSettings(race.base, theirs, shown)) << "both want the same";
    EXPECT_EQ(ReadJudgingSettings(race.base).nbJudges, 5);
}

TEST(JudgingSettings, AddAndDropALevelThatHasNoNotes)
{
    Freestyle race;
    for (const char* boat : {"B1", "B5"}) race.Ride(boat, 1, {1, 2, 3});
    JudgingSettings settings = race.Holding({32, 2, 1});
    std::erase(settings.rules, LevelRule{"K1D", 2});
    ASSERT_TRUE(SaveJudgingSettings(race.base, settings));
    EXPECT_EQ(race.Holding({32, 2, 1}).rules, settings.rules) << "a category goes on skipping its level";
    race.judging->Show(2);
    EXPECT_EQ(race.Shown("Dossard"), QString("1"));
    EXPECT_EQ(race.Query("Nombre_de_manche From Epreuve"), QString("3"));

    ASSERT_TRUE(SaveJudgingSettings(race.base, race.Holding({32, 1})));
    EXPECT_EQ(race.Query("Code_manche From Epreuve_Manche Order By 1"), QString("1|32"));
    EXPECT_EQ(race.Query("Distinct Code_manche From Resultat_Manche"), QString("32"));
}
