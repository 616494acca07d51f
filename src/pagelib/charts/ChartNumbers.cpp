#include "pagelib/charts/ChartNumbers.h"
#include <charconv>
#include <cmath>
#include <numeric>
#include <QLocale>

namespace tyx {

// ---- The value axis

ValueRange::ValueRange(double low, double high) : minimum(LimitedValue(low)), maximum(LimitedValue(high))
{
    if (maximum <= minimum) maximum = std::max(minimum + 1, std::nextafter(minimum, INFINITY));
}

int ValueRange::ValueToPixel(int extent, double value) const
{
    constexpr double farthest = 16;
    return Truncated(extent * std::clamp((value - minimum) / (maximum - minimum), -farthest, farthest));
}

std::vector<double> ValueScale::ValuesIn(const ValueRange& range, int extent) const
{
    constexpr double noise = 1e-9; // of a step: three times 0.1 is more than 0.3
    const double count = (range.maximum - range.minimum) / step + noise;
    if (!(step > 0 && count <= extent)) return {};
    std::vector<double> values{range.minimum};
    for (int k = 1; k <= count; ++k) {
        const double value = range.minimum + k * step;
        values.push_back(std::abs(value) < noise * step                   ? 0
                         : std::abs(value - range.maximum) < noise * step ? range.maximum
                                                                          : value);
    }
    return values;
}

std::string ValueScale::Print(double value) const
{
    char text[400];
    const auto format = decimals < 0 ? std::chars_format::general : std::chars_format::fixed;
    char* end = std::to_chars(text, std::end(text), value + 0.0, format, decimals < 0 ? 6 : decimals).ptr; // no -0
    std::replace(text, end, 'e', 'E');
    return FormatLocaleNumber({text, end});
}

ValueScale ComputeYStep(const ValueRange& values)
{
    const auto stepFor = [](double range) { // from 1 to 10
        return range < 1.5 ? 0.1 : range < 3 ? 0.2 : range < 4 ? 0.25 : range < 8 ? 0.5 : 1;
    };
    const double range = values.maximum - values.minimum;
    double power = 1;
    if (range >= 1) {
        while (range / power > 10) power *= 10;
        return {power * stepFor(range / power)};
    }
    int decimals = 1;
    for (; range * power < 1; power *= 10) ++decimals;
    const double step = stepFor(range * power);
    return {step / power, decimals > 15 ? -1 : decimals + (step == 0.25)};
}

// ---- Stacks and pies

std::vector<double> StackTops(const ChartData& data, int column, Stacking stacking)
{
    std::vector<double> tops(data.rows.size());
    double sum = 0;
    for (int row = data.GetRowCount() - 1; row >= 0; --row)
        tops[row] = sum += std::abs(data.GetValue(row, column).value_or(0));
    if (stacking == Stacking::Percentage && sum > 0)
        for (double& top : tops) top = top / sum * 100;
    return tops;
}

ValueRange RangeOf(const ChartData& data, Stacking stacking, bool autoScaling)
{
    if (stacking == Stacking::None) return {data.minimum, data.maximum};
    if (stacking == Stacking::Percentage) return {0, 100};
    double maximum = data.maximum;
    for (int column = 0; autoScaling && column < data.GetColumnCount(); ++column)
        maximum = std::max(maximum, StackTops(data, column, stacking).front());
    return {std::min(maximum, 0.0), maximum};
}

std::vector<int> ComputePiePercentages(const ChartData& data, int column)
{
    std::vector<int> tenths(data.rows.size());
    const double sum = StackTops(data, column, Stacking::Absolute).front();
    if (sum == 0) return tenths;
    for (int row = 0; row < data.GetRowCount(); ++row)
        tenths[row] = int(std::lrint(std::abs(data.GetValue(row, column).value_or(0)) / sum * 1000));

    // The largest slices make up for the rounding.
    std::vector<int> order(tenths.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](int row) { return tenths[row]; });
    const int missing = 1000 - std::accumulate(tenths.begin(), tenths.end(), 0);
    for (int i = 0; i < std::abs(missing); ++i) tenths[order[i]] += missing > 0 ? 1 : -1;
    return tenths;
}

std::string PrintPercentage(int tenths) { return ValueScale{0, 1}.Print(tenths / 10.0) + " %"; }

// ---- The user's way of writing numbers

NumberSeparators UserSeparators()
{
    const auto byteOf = [](const QString& separator, char otherwise) {
        if (separator == QChar(0x202F)) return '\xA0'; // a narrow blank
        return separator.size() == 1 && separator[0].toLatin1() ? separator[0].toLatin1() : otherwise;
    };
    const QLocale locale = QLocale::system();
    if (locale.language() == QLocale::C) return {};
    return {byteOf(locale.decimalPoint(), '.'), byteOf(locale.groupSeparator(), '\'')};
}

std::string FormatLocaleNumber(std::string number, NumberSeparators separators)
{
    const std::size_t first = number.starts_with('-');
    std::size_t end = std::min(number.find_first_not_of("0123456789", first), number.size());
    if (number[end] == '.') number[end] = separators.decimal;
    while (separators.thousands && end > first + 3) number.insert(end -= 3, 1, separators.thousands);
    return number;
}

}
