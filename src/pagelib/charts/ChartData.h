#pragma once
#include "pagelib/base/RfwStream.h"
#include <optional>
#include <vector>

namespace tyx {

struct ChartBrush {
    enum Style { Solid, Hollow, Hatched };
    int style = Solid;
    Color color = black;
    int hatch = 0; // a HatchStyle, or -1
};

/// One series: a line, a colour of bars, a slice of the pie.
struct ChartRow {
    std::vector<double> values; // those that were given, from the first column on
    Color color = black;
    ChartBrush brush;
    int lineStyle = 0, pointType = 4;

    void SetColor(Color newColor) { color = brush.color = newColor; }
    void SetHatch(int hatch); // black on the row's colour; -1: none
};

/// The numbers and texts of a chart: a row for each series, a column for each place along the x axis.
class ChartData {
public:
    static constexpr double gap = 5.342129182e-31; // stands for a missing value, also in files

    static bool CanHold(std::int64_t rows, std::int64_t columns);
    ChartData(int rows, int columns);  // at least one of each, and no more than it can hold
    explicit ChartData(RfwStream& in); // a record that contradicts itself makes the stream not good
    void WriteToStream(RfwStream& out) const;

    int GetRowCount() const { return int(rows.size()); }
    int GetColumnCount() const { return columnCount; }
    ChartRow* FindRow(int row) { return row >= 0 && row < GetRowCount() ? &rows[row] : nullptr; }
    std::optional<double> GetValue(int row, int column) const; // none for a gap; small enough to be added up

    // What has no place is ignored.
    void AddRow();
    void AddColumn();
    void AddValue(int row, double value); // what is not finite is a gap
    void AddLegend(std::string_view text);
    void AddXLabel(std::string_view text);
    void SetMaximum(double value); // neither passes the other
    void SetMinimum(double value);

    std::vector<ChartRow> rows;
    double maximum = 0, minimum = 0;
    std::vector<std::string> legends, xLabels, yLabels;
    std::string xAxisTitle, yAxisTitle;

private:
    bool ReadValues(RfwStream& in);

    int columnCount = 1;
};

/// Sums and differences of limited values are still numbers.
constexpr double LimitedValue(double value) { return value == value ? std::clamp(value, -1e100, 1e100) : 0; }

}
