#include "data/engines/LiveWrites.h"
#include "Fixture.h"
#include "Notices.h"

TEST(LiveWrites, AQueryThatFailsRollsBackAndTellsNobody)
{
    Database database;
    CSqlDriver& driver = database.driver;
    EXPECT_FALSE(TryTransaction(driver, [&] {
        database.AddCompetition();
        return driver.SelectInt("Select Count(*) From Nowhere") == 0;
    }));
    EXPECT_TRUE(driver.GetEngine().GetLastError().contains("Nowhere"));
    EXPECT_EQ(driver.SelectInt("Select Count(*) From Evenement"), 0);
    EXPECT_EQ(TakeNotices().size(), 0);

    driver.Execute("Delete From Nowhere");
    EXPECT_EQ(TakeNotices().size(), 1) << "afterwards failures are told again";
}

TEST(MySqlLiveWrites, ASilentServerIsGivenUpAndTakenUpAgain)
{
    Database database(CSqlDriver::MySql);
    CSqlDriver& driver = database.driver;
    const auto lockWait = [&] { return driver.SelectInt("Select @@innodb_lock_wait_timeout"); };
    const int usual = lockWait();
    EXPECT_FALSE(TryTransaction(driver, [&] { return driver.Execute("Select Sleep(60)"); }));
    EXPECT_TRUE(TryTransaction(driver, [&] { return lockWait() == 1; }));
    EXPECT_EQ(lockWait(), usual);
}
