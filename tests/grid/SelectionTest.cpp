#include "grid/Selection.h"
#include "User.h"
#include <gtest/gtest.h>

TEST(Selection, KnowsRowsBeyondSixteenBits)
{
    Selection selection;
    selection.Add({70000, 0, 70000, 5});
    EXPECT_TRUE(selection.Contains(70000, 5));
    EXPECT_FALSE(selection.Contains(70000 - 65536, 5));
    EXPECT_FALSE(selection.Contains(70000, 6));
    EXPECT_EQ(selection.Rows(0), std::vector{70000});
}

TEST(Selection, AddsAndRemovesBlocks)
{
    Selection selection;
    selection.Add({1, 1, 9, 3});
    selection.Remove({4, 0, 6, 9});
    selection.Remove({9, 2, 9, 2});
    selection.Add({4, 2, 4, 2});
    EXPECT_EQ(selection.Rows(1), (std::vector{1, 2, 3, 7, 8, 9}));
    EXPECT_EQ(selection.Rows(2), (std::vector{1, 2, 3, 4, 7, 8}));
    EXPECT_TRUE(selection.Contains(9, 3));
    EXPECT_FALSE(selection.Contains(9, 2));
    EXPECT_EQ(selection.Bounds(), (CCellBlock{1, 1, 9, 3}));
    selection.Clear();
    EXPECT_FALSE(selection.Bounds());
}
