#include "competition/StartPlan.h"
#include <gtest/gtest.h>
#include <vector>

static std::vector<int> StartsAfter(std::vector<CategoryStart> plan, size_t changed, int former, bool closeGaps = true)
{
    MakeRoom(plan, changed, former, closeGaps);
    std::vector<int> starts;
    for (const CategoryStart& category : plan) starts.push_back(category.start);
    return starts;
}

TEST(StartPlan, OnlyWhoCameLaterMakesRoom)
{
    // Ten boats a category, one a second: each takes 10.
    const auto plan = [](const std::vector<int>& starts) {
        std::vector<CategoryStart> categories;
        for (int start : starts) categories.push_back({10, 1, 12, start, 1});
        return categories;
    };
    const struct {
        std::vector<int> starts;
        size_t changed;
        int former;
        std::vector<int> expected;
    } cases[] = {{{100, 0, 0}, 0, 0, {100, 110, 120}},        // the first hour of a new plan
        {{105, 110, 120, 500}, 0, 100, {105, 115, 125, 500}}, // a delay, which the long break takes up
        {{200, 110, 120}, 0, 100, {200, 210, 220}},           // one beyond the next start
        {{105, 110, 80}, 0, 100, {105, 115, 80}},             // the last one starts first, on purpose
        {{105, 100, 110}, 0, 100, {105, 100, 115}},           // side by side with the changed one
        {{105, 110, 110, 120}, 0, 100, {105, 115, 115, 125}}, // two that are side by side stay so
        {{100, 50, 110}, 1, 110, {100, 50, 110}},             // moved to the front
        {{95, 100, 300}, 0, 200, {95, 105, 300}},             // moved before one that was earlier
        {{100, 100, 100, 300}, 0, 200, {100, 110, 110, 300}}, // the first one, to the hour of others
        {{300, 100, 100}, 1, 200, {300, 100, 100}},           // another one is put beside them
        {{100, 95, 110}, 1, 110, {105, 95, 115}},             // whose bibs may be lower
        {{125, 130}, 1, 110, {125, 130}}};                    // behind one above
    for (const auto& [starts, changed, former, expected] : cases)
        EXPECT_EQ(StartsAfter(plan(starts), changed, former), expected);
    EXPECT_EQ(StartsAfter(plan({100, 110}), 0, 100, false), (std::vector{100, 112})) << "bibs that nobody wears count";
}
