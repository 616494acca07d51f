#include "data/OpenCompetition.h"
#include "data/engines/LiveWrites.h"
#include "data/engines/SqlMySql.h"
#include "Fixture.h"
#include <gtest/gtest.h>
#include <QDeadlineTimer>

TEST(MySqlOpenCompetition, IsKnownToTheOtherComputersUntilItIsClosed)
{
    Database timer(CSqlDriver::MySql);
    const int other = timer.AddCompetition(), timed = timer.AddCompetition();
    auto connection = std::make_unique<CSqlMySql>();
    ASSERT_TRUE(connection->Connect("localhost", timer.path, "root", ""));
    CSqlDriver driver(std::move(connection), CSqlDriver::MySql);
    const CBase desk(driver);
    const auto isSeen = [&] { return IsOpenElsewhere(desk, {other, timed}); };

    EXPECT_FALSE(isSeen());
    {
        const OpenCompetition one(timer.base);
        std::optional<OpenCompetition> second(timer.base);
        EXPECT_TRUE(isSeen());
        EXPECT_FALSE(IsOpenElsewhere(desk, {other}));
        EXPECT_FALSE(IsOpenElsewhere(timer.base, {timed}));
        second.reset();
        EXPECT_TRUE(isSeen());

        driver.Execute("Kill " + timer.driver.SelectString("Select Connection_Id()"));
        const QDeadlineTimer patience(20'000);
        while (isSeen() && !patience.hasExpired()) {}
        EXPECT_FALSE(isSeen()) << "the computer is gone";
        while (!TryTransaction(timer.driver, [] { return true; }) && !patience.hasExpired()) {}
        EXPECT_TRUE(isSeen()) << "it has come back";
    }
    EXPECT_FALSE(isSeen());
}
