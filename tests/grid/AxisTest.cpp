#include "grid/Axis.h"
#include "User.h"
#include <gtest/gtest.h>

static Axis Sizes(std::initializer_list<int> sizes)
{
    Axis axis;
    for (const int size : sizes) axis.Insert(axis.Count(), size);
    return axis;
}

TEST(Axis, FindsPixelsAmongHiddenEntries)
{
    Axis axis = Sizes({20, 0, 30, 10});
    const struct {
        int position, at, firstFrom;
    } cases[] = {{0, 0, 0}, {19, 0, 1}, {20, 2, 1}, {21, 2, 3}, {50, 3, 3}, {59, 3, 4}, {60, 4, 4}, {99, 4, 4}};
    for (const auto& c : cases) {
        EXPECT_EQ(axis.At(c.position), c.at) << c.position;
        EXPECT_EQ(axis.FirstFrom(c.position), c.firstFrom) << c.position;
    }
    EXPECT_EQ(axis.Shown(1, 1), 2);
    EXPECT_EQ(axis.Shown(1, -1), 0);
    EXPECT_EQ(axis.Shown(4, 1), -1);
}

TEST(Axis, PositionsFollowEveryChange)
{
    Axis axis = Sizes({1, 2, 4, 8, 16, 32});
    const auto order = [&] {
        std::vector<int> starts;
        for (int i = 0; i <= axis.Count(); ++i) starts.push_back(axis.Start(i));
        return starts;
    };
    order(); // known from now on
    axis.Move(2, 5);
    EXPECT_EQ(order(), (std::vector{0, 1, 3, 11, 27, 31, 63})); // just before the one that was at 5
    axis.Move(4, 2);
    EXPECT_EQ(order(), (std::vector{0, 1, 3, 7, 15, 31, 63}));
    axis.Swap(0, 5);
    axis.SetSize(1, 0);
    axis.Remove(3);
    axis.Insert(0, 100);
    EXPECT_EQ(order(), (std::vector{0, 100, 132, 132, 136, 152, 153}));
    EXPECT_FALSE(axis.SetSize(1, -1));
    EXPECT_FALSE(axis.SetSize(6, 1));
}
