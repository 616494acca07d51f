#include "grid/StatusText.h"
#include <gtest/gtest.h>

TEST(StatusText, CompletesStatusesAndTimes)
{
    const std::pair<const char*, const char*> cases[] = {
        {"n", "Nt"},
        {"NT", "Nt"},
        {"nq", "Nq"},
        {"Nq", "Nq"},
        {"A", "Abs"},
        {"ab", "Abs"},
        {"abd", "Abd"},
        {"d", "Dsq"},
        {"ds", "Dsq"},
        {" des ", "Des"},
        {"10245", "1:02.45"},
        {"1:02.4", "1:02.40"},
        {"", "Nt"},
        {"abd-2", "Abd-2"},
    };
    for (const auto& [typed, expected] : cases)
        EXPECT_EQ(CompleteStatusText(typed, "[P10]%-1m%2s.%2f").toStdString(), expected) << typed;
}
