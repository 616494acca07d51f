#include "core/Bits.h"
#include "Notices.h"

TEST(Bits, SizeAKnockout)
{
    const struct {
        int entrants;
        qint64 places;
        int stages;
    } cases[] = {{-1, 2, 1}, {2, 2, 1}, {3, 4, 2}, {8, 8, 3}, {9, 16, 4}, {INT_MAX, qint64(1) << 31, 31}};
    for (const auto& [entrants, places, stages] : cases) {
        EXPECT_EQ(NextPowerOfTwo(entrants), places);
        EXPECT_EQ(Log2OfPowerOfTwo(entrants), stages);
    }
}

TEST(Bits, HalvesAreSigned)
{
    const auto [high, low] = SplitHighLow(0x0003FFFE);
    EXPECT_EQ(high, 3);
    EXPECT_EQ(low, -2);
}
