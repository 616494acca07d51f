#include "competition/StartPlan.h"
#include <gtest/gtest.h>

TEST(StartPlan, CategoriesNeverOverlap)
{
    for (const auto& [closeGaps, end, next] : {std::tuple(true, 36210000, 36210000), {false, 36300000, 36300000}}) {
        std::vector<CategoryStart> plan{
            {7, 1, 10, 36000000, 30000}, {2, 11, 12, 36100000, 30000}, {1, 13, 13, 50000000, 0}};
        PlanStarts(plan, 0, closeGaps);
        EXPECT_EQ(plan[0].end, end);
        EXPECT_EQ(plan[1].start, next);
        EXPECT_EQ(plan[2].start, 50000000);
        EXPECT_EQ(plan[0].EmptyBibs(), 3);
    }
}
