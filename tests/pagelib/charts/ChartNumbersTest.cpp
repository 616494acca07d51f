#include "pagelib/charts/ChartNumbers.h"
#include <cmath>
#include <gtest/gtest.h>

using namespace tyx;

static ChartData Column(const std::vector<double>& values)
{
    ChartData data(int(values.size()), 1);
    for (int row = 0; const double value : values) data.AddValue(row++, value);
    return data;
}

TEST(ChartNumbers, TheAutomaticStepIsRoundAndItsLabelsAreExact)
{
    const struct {
        double minimum, maximum;
        const char *second, *last;
    } cases[] = {
        {0, 37, "2.5", "35"},
        {0, 1000, "100", "1000"},
        {0, 0.034, "0.0025", "0.0325"},
        {0, 0.3, "0.025", "0.300"},
        {0, 0.7, "0.05", "0.70"},
        {-0.3, 0.9, "-0.2", "0.9"},
        {0, 2e7, "2E+06", "2E+07"},
        {5, 5, "5.1", "6"},
    };
    for (const auto& [minimum, maximum, second, last] : cases) {
        const ValueRange range(minimum, maximum);
        const ValueScale scale = ComputeYStep(range);
        const std::vector<double> values = scale.ValuesIn(range, 1000);
        ASSERT_GT(values.size(), 2u) << maximum;
        EXPECT_EQ(scale.Print(values[1]), FormatLocaleNumber(second));
        EXPECT_EQ(scale.Print(values.back()), FormatLocaleNumber(last));
    }
    EXPECT_EQ(ValueScale{0.1}.ValuesIn({-0.3, 1}, 100)[3], 0); // not 5.55E-17
}

TEST(ChartNumbers, AStepThatWouldNeverEndGivesNoLines)
{
    for (const double step : {0.0, -1.0, 1e-9, double(NAN)})
        EXPECT_TRUE(ValueScale{step}.ValuesIn({0, 10}, 1000).empty());
}

TEST(ChartNumbers, GapsMoveNoAxisAndStacksCountMagnitudes)
{
    EXPECT_EQ(Column({0, ChartData::gap, INFINITY, NAN}).maximum, 0);
    const ChartData data = Column({-3, ChartData::gap, 2});
    EXPECT_EQ(StackTops(data, 0, Stacking::Absolute), (std::vector<double>{5, 2, 2}));
    EXPECT_EQ(RangeOf(data, Stacking::Absolute, true).minimum, 0);
    EXPECT_EQ(RangeOf(data, Stacking::Absolute, true).maximum, 5);
    EXPECT_EQ(RangeOf(data, Stacking::Absolute, false).maximum, 2);
    for (const double top : StackTops(Column({0, 0.3, 0.2, 0.1}), 0, Stacking::Percentage)) EXPECT_LE(top, 100);
}

TEST(ChartNumbers, ThePiesPercentagesAddUpToAHundred)
{
    EXPECT_EQ(ComputePiePercentages(Column({1, 1, 1}), 0), (std::vector{334, 333, 333}));
    EXPECT_EQ(ComputePiePercentages(Column({1, 1, -4}), 0), (std::vector{167, 167, 666}));
    EXPECT_EQ(ComputePiePercentages(Column({1, 15}), 0), (std::vector{62, 938})); // a half goes to the even digit
    EXPECT_EQ(ComputePiePercentages(Column({0, ChartData::gap}), 0), (std::vector{0, 0}));
    EXPECT_EQ(ComputePiePercentages(Column({1, 1}), 5), (std::vector{0, 0}));
}

TEST(ChartNumbers, TakeTheUsersSeparators)
{
    EXPECT_EQ(FormatLocaleNumber("-1234567.125", {',', '\xA0'}), "-1\240234\240567,125");
    EXPECT_EQ(FormatLocaleNumber("-123", {',', '.'}), "-123");
    EXPECT_EQ(FormatLocaleNumber("1.5E+06", {',', '.'}), "1,5E+06");
}
