#include "data/SqlSqlite.h"
#include "data/SqlText.h"
#include "Fixture.h"
#include "Notices.h"
#include <thread>

TEST(SqlText, RewritesOutsideQuotesOnly)
{
    const struct {
        const char *given, *expected, *dropped;
    } cases[] = {
        {"select Dossard, Clt into #t1 from Resultat",
            "Create Temporary Table tmpt1 As select Dossard, Clt  from Resultat",
            "tmpt1"},
        {"Select * Into #a From (Select 1)\n", "Create Temporary Table tmpa As Select *  From (Select 1)\n", "tmpa"},
        {"Insert Into Club Values ('Eaux vives #1', 'l''eau #2')",
            "Insert Into Club Values ('Eaux vives #1', 'l''eau #2')",
            ""},
        {"Select getdate(), 'getdate' From #t", "Select now(), 'getdate' From tmpt", ""},
        {"into #t", "into tmpt", ""},
    };
    for (const auto& c : cases) {
        const SqlRewrite rewrite = RewriteSql(c.given, " As ");
        EXPECT_EQ(rewrite.statement, QString(c.expected));
        EXPECT_EQ(rewrite.temporaryTables.join(","), QString(c.dropped));
    }
}

TEST(SqlSqlite, FunctionsCountCharacters)
{
    Database database;
    const struct {
        const char *expression, *expected;
    } cases[] = {
        {"substring('Épée',2,2)", "pé"},
        {"substring('abcdef','3')", "cdef"},
        {"substring('abcdef',-1)", "none"},
        {"leftstring('Été',1)", "É"},
        {"leftstring('abc',0)", "none"},
        {"rightstring('abcdef',2)", "ef"},
        {"instr('Été','t')", "2"},
        {"instr('abc',5)", "none"},
        {"year('2009/07/14')", "2009"},
        {"month('2009/07/14')", "7"},
        {"month('2009')", "none"},
        {"day('2009/07/14')", "14"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(database.driver.SelectString(QString("Select ") + c.expression, "none"), QString(c.expected))
            << c.expression;
}

TEST(SqlDriver, WritesAndReadsRows)
{
    Database database;
    CSqlBase catalogue;
    database.driver.GetEngine().LoadCatalogue(catalogue);
    EXPECT_EQ(catalogue.GetTables().size(), 61u);

    CSqlTable& boats = *catalogue.GetTable("Resultat_Manche");
    CSqlRecord& record = boats.GetRecord();
    record.SetNull();
    record.SetLong("Code_evenement", 12);
    record.SetLong("Code_manche", 1);
    record.SetString("Code_coureur", "O'Brien #1");
    record.SetLong("Tps_chrono", 62450);
    EXPECT_TRUE(database.driver.FlushRow(boats));
    record.SetLong("Tps_chrono", -500);
    EXPECT_TRUE(database.driver.FlushRow(boats));
    EXPECT_EQ(database.driver.LoadTable(boats, "Select * From Resultat_Manche"), 1);
    EXPECT_EQ(boats.GetCell(0, "Code_coureur"), QString("O'Brien #1"));
    EXPECT_EQ(boats.GetCell(0, "Tps_chrono"), QString("Abd"));

    EXPECT_FALSE(database.driver.InsertAllRows(boats));
    EXPECT_TRUE(TakeNotices().value(0).contains("Ligne 0"));
    EXPECT_TRUE(database.driver.DeleteRow(boats, 0));
    EXPECT_FALSE(database.driver.RowExists(boats, 0));
}

TEST(Transaction, IsAllOrNothing)
{
    Database database;
    CSqlDriver& driver = database.driver;
    const auto count = [&] { return driver.SelectInt("Select count(*) From Club"); };
    const auto insert = [&](const char* code) {
        return driver.Execute(QString("Insert Into Club (Code) Values ('%1')").arg(code));
    };
    {
        Transaction outer(driver);
        insert("1");
        {
            Transaction inner(driver);
            insert("2");
            EXPECT_TRUE(inner.Commit());
        }
        EXPECT_EQ(count(), 2);
    }
    EXPECT_EQ(count(), 0);
    {
        Transaction outer(driver);
        insert("1");
        {
            Transaction forgotten(driver);
        }
        EXPECT_FALSE(outer.Commit());
    }
    EXPECT_EQ(count(), 0);
    EXPECT_EQ(driver.GetTransactionLevel(), 0);
}

TEST(Transaction, EndsAlsoWhenItCouldNotBegin)
{
    Database database;
    CSqlEngine& engine = database.driver.GetEngine();
    engine.Close();
    {
        Transaction refused(database.driver);
        EXPECT_FALSE(database.driver.Execute("Delete From Club"));
    }
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_TRUE(engine.Connect({}, database.path, {}, {}));
    EXPECT_TRUE(database.driver.Execute("Delete From Club"));
}

TEST(Transaction, WaitsForAnotherProgram)
{
    Database database;
    CSqlSqlite other;
    ASSERT_TRUE(other.Open(database.path));
    CSqlRecord record;
    const int cursor = other.OpenCursorRecord("Select * From Type", record);
    ASSERT_TRUE(other.Foreach(cursor));
    std::thread reader([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        other.CloseCursor(cursor);
    });
    Transaction transaction(database.driver);
    EXPECT_TRUE(database.driver.Execute("Insert Into Club (Code) Values ('1')"));
    EXPECT_TRUE(transaction.Commit());
    reader.join();
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Club"), 1);
}
