// No impulse is lost, whatever the database or a file does.
#include "core/Folders.h"
#include "data/engines/LiveWrites.h"
#include "Notices.h"
#include "timing/Timing.h"
#include <future>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <thread>

using enum Channel;

static QString WaitingFile(const Timing& race) { return race.folder.filePath("attente1.txt"); }

static void WaitsOut(Timing& race, const QString& hold)
{
    race.Open();
    race.Record('H', ten);
    {
        const Holder holder(race, hold);
        QElapsedTimer waited;
        waited.start();
        race.Record('H', ten + 30000);
        race.Record('H', ten + 60000);
        race.Record('F', ten + 80000);
        race.Record('F', ten + 111000);
        race->SetBibPenalty(1, 2);
        race.Frame('P', 1, 50, 3);
        QCoreApplication::processEvents(); // gates wait for those that may come with them
        EXPECT_LT(waited.elapsed(), 10000);
        EXPECT_EQ(race.answers, "+++++");
        EXPECT_EQ(race.Shown(Start), "1000 1");
        EXPECT_EQ(race->GetNbWaiting(Start) + race->GetNbWaiting(Finish), 4);
        EXPECT_EQ(race->GetNbRefusedCorrections(), 2);
        EXPECT_EQ(race->GetBibText(Start) + " " + race->GetBibText(Finish), "4 3") << "as if they were stored";
        EXPECT_EQ(race.BackupLines().last(), "A| |10h01:51.000|2|5000|");
        EXPECT_TRUE(QFile::exists(WaitingFile(race)));

        race->ClearRun();
        EXPECT_EQ(race.TakeRefusals().size(), 1);
    }
    ASSERT_TRUE(race.WaitFor([&] { return race.log.last() == "La base de données écrit de nouveau."; }));
    EXPECT_EQ(race.Rows("D"), "1000 1, 2000 2, 3000 3");
    EXPECT_EQ(race.Times(), "B1 80000, B2 81000");
    EXPECT_EQ(race->GetResults().GetCellInt(0, "Tps1"), 132000);
    EXPECT_EQ(race.failures.size(), 1);
    EXPECT_EQ(race.answers, "+++++");
    EXPECT_FALSE(QFile::exists(WaitingFile(race)));
}

TEST(Refusal, ImpulsesAndCorrectionsWaitOutAWriter)
{
    Timing race;
    WaitsOut(race, "Begin Exclusive");
}

TEST(Refusal, AndAReaderWhoStopsOnlyTheCommit)
{
    Timing race;
    WaitsOut(race, "Begin; Select * From Resultat");
}

TEST(MySqlRefusal, AndTheLocksOfAServer)
{
    Timing race(12, CSqlDriver::MySql);
    WaitsOut(race, "Begin; Select * From Resultat_Chrono For Update; Select * From Resultat_Manche For Update");
}

TEST(Refusal, TheNextOpeningTakesUpWhatWaitedOnce)
{
    Timing race;
    race.Open();
    {
        const Holder holder(race);
        race.Race(5, ten, 61000);
    }
    QFile file(WaitingFile(race));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray waiting = file.readAll();
    race.Open();
    EXPECT_EQ(race.Times(), "B5 61000");
    EXPECT_FALSE(file.exists());

    // As after a crash between the commit and the removal, with a line that was never finished
    ASSERT_TRUE(SaveFile(file.fileName(), waiting + "1\t9000\tD\t36"));
    race.Open(2);
    race.Record('H', ten);
    EXPECT_EQ(race.Query("Select Code_manche, Seq From Resultat_Chrono Order By Seq"), "1 1000, 1 2000, 2 3000");
    EXPECT_EQ(race.Shown(Start), "3000 1");
    EXPECT_FALSE(file.exists());
}

TEST(Refusal, TheBoxesKnowOfWhatWasTakenUp)
{
    Timing race;
    race.Open();
    const Holder holder(race, "Begin; Select * From Resultat");
    race.Record('H', ten);
    race.Open();
    race.Record('H', ten); // as if the answer had been lost
    EXPECT_EQ(race->GetNbWaiting(Start), 1);
    EXPECT_EQ(race->GetBibText(Start) + " " + race->GetBibText(Finish), "2 1");
}

TEST(Refusal, WhatTheDeviceRepeatsAfterACrashCompletesItsRow)
{
    Timing race;
    race.Open();
    race.Race(1, ten, 60000);
    race.driver.Execute("Delete From Resultat_Manche"); // as between the two commits
    race.Open();
    race.Record('H', ten);
    race.Record('F', ten + 60000);
    EXPECT_EQ(race.Rows("D") + "; " + race.Rows("A"), "1000 1; 2000 1");
    EXPECT_EQ(race.Times(), "B1 60000");
    EXPECT_EQ(race.answers, "++++");
}

TEST(Refusal, TheFinishOfALaneOutlivesACrashUnderAnEditor)
{
    Timing race;
    race.Open();
    race->SetMode(Mode::ParallelSimple, true);
    race.Record('H', ten);
    race->SetEditing(true);
    race.Record('F', ten + 30000);
    race.Open();
    race->SetMode(Mode::ParallelSimple, true);
    race->EditBib(Inter2, 2001, "1");
    EXPECT_EQ(race.Times(), "B1 30000");
}

TEST(Refusal, AnImpulseThatWaitedDoesNotUndoALaterCorrection)
{
    Timing race;
    race.Open();
    race.Record('H', ten, 5);
    {
        const Holder holder(race);
        race.Record('H', ten + 30000, 6);
    }
    race->EditBib(Start, 1000, "6");
    ASSERT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Start) == 0; }));
    EXPECT_EQ(race.Rows("D"), "1000 6, 2000 -");
}

TEST(Refusal, WhatIsOnNoDiskIsNotAnsweredNorIsItsRepetition)
{
    Timing race;
    race.settings.waitingFolder = race.path + "/no folder/";
    race.Open();
    {
        const Holder holder(race);
        race.Record('H', ten);
        race.Record('H', ten);
        EXPECT_EQ(race.answers, "");
    }
    ASSERT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Start) == 0; }));
    race.Record('H', ten);
    EXPECT_EQ(race.answers, "+");
    EXPECT_EQ(race.Rows("D"), "1000 1");
    EXPECT_EQ(race.failures.size(), 2);
}

TEST(Refusal, TheAnswerFollowsTheRowTheTimeAndTheLineAndPrecedesThePeers)
{
    Timing race;
    race.Open();
    race.Record('H', ten);
    race.frames.clear();
    race.onAnswer = [&] {
        EXPECT_EQ(race.driver.GetTransactionLevel(), 0);
        EXPECT_EQ(race.Times(), "B1 60000");
        EXPECT_EQ(race.BackupLines().size(), 3);
        EXPECT_EQ(race.frames, QStringList());
    };
    race.Record('F', ten + 60000);
    EXPECT_EQ(race.answers, "++");
}

TEST(Refusal, TheRowStaysWhenWhatFollowsIsRefused)
{
    Timing race;
    race.Open();
    race.Race(1, ten, 60000);
    race.driver.Execute("Create Trigger Full Before Update On Resultat_Manche Begin Select Raise(Abort, 'full'); End");
    race.Record('F', ten + 62000, 1);
    EXPECT_EQ(race.Rows("A"), "2000 1, 3000 1");
    EXPECT_EQ(race.Shown(Finish), "2000 1") << "the tables are put back";
    EXPECT_EQ(race.answers, "+++");

    race.driver.Execute("Drop Trigger Full");
    ASSERT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Finish) == 0; }));
    EXPECT_EQ(race.Rows("A"), "2000 -, 3000 1");
    EXPECT_EQ(race.Times(), "B1 62000");
}

TEST(Refusal, NothingIsWrittenIntoTheTransactionOfALongOperation)
{
    Timing race;
    race.Open();
    {
        const Transaction rolledBack(race.driver);
        race.Race(2, ten, 70000);
        EXPECT_EQ(race.answers, "++");
    }
    ASSERT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Finish) == 0; }));
    EXPECT_EQ(race.Times(), "B2 70000");
    EXPECT_EQ(race.failures, QStringList());
}

TEST(Refusal, ASeqThatAnotherComputerTookIsLeftToIt)
{
    Timing race;
    race.Open();
    for (int seq : {1000, 2000})
        race.Insert("Resultat_Chrono",
            {{"Code_evenement", 1}, {"Code_manche", 1}, {"Seq", seq}, {"Origine", "A"}, {"Heure", 5}});
    race.Record('H', ten);
    race.Record('H', ten + 30000);
    EXPECT_EQ(race.Rows("A", "Seq, Heure"), "1000 5, 2000 5");
    EXPECT_EQ(race.Rows("D"), "3000 1, 4000 2");
}

TEST(MySqlRefusal, AndSoIsOneThatItIsJustCommitting)
{
    Timing race(12, CSqlDriver::MySql);
    race.Open();
    std::promise<void> isWritten;
    std::atomic<bool> isOver = false;
    std::thread other([&] {
        Holder holder(race,
            "Begin; Insert Into Resultat_Chrono (Code_evenement, Code_manche, Seq, Origine) Values (1, 1, 1000, 'A')");
        isWritten.set_value();
        const char* waits = "Select Count(*) From information_schema.processlist Where Id != Connection_id() "
                            "And Db = Database() And Info Like '%Resultat_Chrono%' And Time_ms > 100";
        while (!isOver && holder.driver.SelectInt(waits) == 0) std::this_thread::yield();
        holder.driver.Execute("Commit");
    });
    isWritten.get_future().wait();
    race.Record('H', ten);
    isOver = true;
    other.join();
    ASSERT_TRUE(race.WaitFor([&] { return race->GetNbWaiting(Start) == 0; }));
    EXPECT_EQ(race.Rows("A") + "; " + race.Rows("D"), "1000 -; 2000 1");
}

TEST(Refusal, ClosingStoresWhatWaitedForAnEditor)
{
    Timing race;
    race.Open();
    race->SetEditing(true);
    race.Race(4, ten, 50000);
    race->Close();
    EXPECT_EQ(race.Times(), "B4 50000");
    EXPECT_EQ(race.frames.last(), "o -1 -1 -1");
}

TEST(Refusal, TimingGoesOnWithoutItsBackupFile)
{
    for (const bool isFull : {false, true}) {
        Timing race;
        if (isFull) ASSERT_TRUE(QFile::link("/dev/full", race.BackupPath()));
        else race.settings.backupFolder += "missing/";
        race.Open();
        race.Race(1, ten, 60000);
        race.TakeRefusals();
        EXPECT_EQ(race.Times(), "B1 60000");
        ASSERT_EQ(race.failures.size(), 1);
        EXPECT_TRUE(race.failures[0].contains(isFull ? "Erreur d'acces" : "missing/sosImpulsion1.txt Impossible"));
    }
}

TEST(Refusal, SaysThatTheDiskIsFull)
{
    Timing race;
    race.driver.Execute("Pragma max_page_count = 1"); // the file grows no more
    const QString fill = "Insert Into Log_Global (Valeur) Values ('" + QString(3000, 'x') + "')";
    while (TryTransaction(race.driver, [&] { return race.driver.Execute(fill); })) {}
    race.Open();
    for (int time = ten; race->GetNbWaiting(Start) == 0 && time < ten + 1000000; time += 2000)
        race.Record('H', time, 1);
    ASSERT_TRUE(race.WaitFor([&] { return !race.failures.isEmpty(); }));
    EXPECT_EQ(race.failures[0].section("\n\n", -1), "Le disque est plein.");
}

TEST(Refusal, CommitsAreDurableWhileAWindowIsOpen)
{
    Timing race;
    const auto mode = [&] { return race.Query("Pragma journal_mode") + " " + race.Query("Pragma synchronous"); };
    race.Open();
    auto other = std::make_unique<RunTiming>(race.base, race.settings, race);
    race.timing.reset();
    EXPECT_EQ(mode(), "persist 2");
    other.reset();
    EXPECT_EQ(mode(), "delete 0");
    EXPECT_FALSE(QFile::exists(race.path + "-journal"));
}
