#include "timing/impulses/NetTime.h"
#include "core/EvenClock.h"
#include "timing/impulses/RunningClock.h"
#include "timing/Timing.h"

TEST(NetTime, IsCutWhereASplitIsRounded)
{
    const struct {
        int start, finish, precision, net, split;
    } cases[] = {
        {ten, At(10, 1, 23, 456), 1, 83456, 83456},
        {ten, At(10, 1, 23, 456), 10, 83450, 83450},
        {ten, At(10, 1, 23, 456), 100, 83400, 83500},
        {ten, At(10, 1, 23, 456), 1000, 83000, 83000},
        {ten, At(10, 1, 23, 456), 5, 83450, 83450},
        {ten, ten + 41236, 100, 41200, 41200},
        {ten, ten + 41256, 100, 41200, 41300},
        {At(23, 59, 30), At(0, 0, 53, 456), 10, 83450, 83450},
        {At(23, 59, 30), At(24, 0, 53, 456), 10, 83450, 83450},
        {ten, ten - 1000, 10, 0, 0},
        {ChronoAbsent, ten, 10, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(NetTime(c.start, c.finish, c.precision), c.net) << c.finish << " " << c.precision;
        EXPECT_EQ(SplitTime(c.start, c.finish, c.precision), c.split) << c.finish << " " << c.precision;
    }
    EXPECT_EQ(RunResult(ChronoAbsent, ten, 10), ChronoAbsent);
    EXPECT_EQ(RunResult(ChronoAbsent, ChronoAbandon, 10), ChronoAbandon);
    EXPECT_EQ(RunResult(0, ChronoDisqualified, 10), ChronoDisqualified);
}

TEST(RunningClock, WrapsAtMidnightUnlessItsPortCountsOn)
{
    for (const bool countsOn : {false, true}) {
        QDateTime now({2024, 5, 17}, {23, 59, 58, 500});
        RunningClock clock([&] { return now; }, countsOn);
        clock.Set(At(23, 59, 50));
        EXPECT_EQ(clock.GetCorrection(), -8500);
        now = now.addSecs(5); // the computer is past midnight, the race is not
        EXPECT_EQ(clock.Now(), At(23, 59, 55));
        now = now.addSecs(10);
        EXPECT_EQ(clock.Now(), At(countsOn ? 24 : 0, 0, 5));
    }
}

TEST(EvenClock, GoesOnWhenTheComputersHourIsSet)
{
    QDateTime computer({2024, 5, 17}, {10, 0});
    const Clock clock = EvenClock([&] { return computer; });
    const QDateTime before = clock();
    computer = computer.addSecs(3600);
    const qint64 passed = before.msecsTo(clock());
    EXPECT_TRUE(passed >= 0 && passed < 60000) << passed;
    EXPECT_EQ(before.time().hour(), 10);
}
