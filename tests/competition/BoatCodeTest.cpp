#include "competition/BoatCode.h"
#include <gtest/gtest.h>

TEST(BoatCode, NamesTheCrew)
{
    EXPECT_EQ(MakeBoatCode("K1", std::vector{12345}, 4), "K1012345");
    EXPECT_EQ(MakeBoatCode("C2H", std::vector{12345, 0}, 4), "EXT000004");
    EXPECT_EQ(PaddedClubNumber("123"), "0123");
    int next = 13;
    EXPECT_EQ(PastedBoatCode(" 123456 ", next), "TMP123456");
    EXPECT_EQ(PastedBoatCode("", next), "EXT13");
    EXPECT_EQ(next, 14);
}
