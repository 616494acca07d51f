#pragma once
#include "pagelib/charts/ChartData.h"

/// The arithmetic of charts, which needs no device.
namespace tyx {

/// The values that the axis shows; never empty.
struct ValueRange {
    ValueRange(double minimum, double maximum);
    double minimum, maximum;

    bool Contains(double value) const { return value >= minimum && value <= maximum; }
    int ValueToPixel(int extent, double value) const; // from the minimum; held within some extents of the axis
    int HeldToPixel(int extent, double value) const { return std::clamp(ValueToPixel(extent, value), 0, extent); }
};

/// The values that get a grid line: from the minimum on, step by step.
struct ValueScale {
    double step;
    int decimals = -1; // of its labels; -1: as many as six digits need

    /// None when the step is not positive, or they would outnumber the device's units.
    std::vector<double> ValuesIn(const ValueRange& range, int extent) const;
    std::string Print(double value) const;
};

ValueScale ComputeYStep(const ValueRange& range); // some ten round steps

enum class Stacking { None, Absolute, Percentage };

ValueRange RangeOf(const ChartData& data, Stacking stacking, bool autoScaling);

/// Where the piece of each row ends in the stack of a column, whose last row is the lowest. Magnitudes count; a
/// column with any value ends at exactly 100 percent.
std::vector<double> StackTops(const ChartData& data, int column, Stacking stacking);

std::vector<int> ComputePiePercentages(const ChartData& data, int column); // in tenths; they add up to 1000, or are 0
std::string PrintPercentage(int tenths);                                   // "33.3 %"

struct NumberSeparators {
    char decimal = '.', thousands = 0;
};
NumberSeparators UserSeparators();
std::string FormatLocaleNumber(std::string number, NumberSeparators separators = UserSeparators());

}
