#include "pagelib/preview/print/PrintPlan.h"
#include <gtest/gtest.h>

using namespace tyx;

TEST(PrintPlan, TakesOddOrEvenPages)
{
    EXPECT_EQ(PagesOf({3, 9}, Parity::Even), (std::vector{4, 6, 8}));
    EXPECT_EQ(PagesOf({3, 9}, Parity::Odd), (std::vector{3, 5, 7, 9}));
    EXPECT_EQ(PagesOf({3, 3}, Parity::Even), std::vector<int>());
}

TEST(PrintPlan, OrdersCopiesAndBlanks)
{
    const struct {
        int pages;
        std::int16_t copies, collate, duplex;
        bool printerMakesCopies;
        const char* sides;
        int byPrinter;
    } cases[] = {
        {5, 3, true, 2, true, "123450123450123450", 1},
        {5, 3, true, 1, true, "123451234512345", 1},
        {2, 2, true, 3, true, "1212", 1},
        {3, 1, true, 2, true, "123", 1},
        {3, 2, false, 2, true, "123", 2},
        {3, 2, false, 2, false, "112233", 1},
        {1, 4, true, 2, true, "10", 4},
    };
    for (const auto& [pages, copies, collate, duplex, printerMakesCopies, sides, byPrinter] : cases) {
        const DevMode mode{.fields = DevMode::Duplex, .copies = copies, .duplex = duplex, .collate = collate};
        const PrintPlan plan(PagesOf({1, pages}, Parity::All), mode, printerMakesCopies);
        std::string planned;
        for (const auto side : plan.sides) planned += std::to_string(side.page);
        EXPECT_EQ(planned, sides);
        EXPECT_EQ(plan.copiesByPrinter, byPrinter) << sides;
    }
}
