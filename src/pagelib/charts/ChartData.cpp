#include "pagelib/charts/ChartData.h"
#include <cmath>

namespace tyx {

namespace {

constexpr Color palette[] = {
    0x0000FF, 0xFFA000, 0x00FFFF, 0x00C000, 0x0080FF, 0xFF00FF, 0x808000, 0x005080, 0xFFFF00, 0x80FF00};
constexpr int yLabelBlock = 32;

// A record keeps which text of a list was the widest when it was last drawn; -1 has its reader measure them.
void WriteTexts(RfwStream& out, const std::vector<std::string>& texts)
{
    out.WriteInt32(int(texts.size()));
    for (const std::string& text : texts) out.WriteString(text);
    out.WriteInt32(-1);
}

std::vector<std::string> ReadTexts(RfwStream& in, int capacity)
{
    std::vector<std::string> texts;
    const int count = in.ReadInt32();
    if (count < 0 || count > capacity) in.SetGood(false);
    while (in.IsGood() && std::ssize(texts) < count) texts.push_back(in.ReadString());
    in.ReadInt32();
    return texts;
}

}

void ChartRow::SetHatch(int hatch)
{
    brush = hatch == -1 ? ChartBrush{ChartBrush::Solid, color, hatch} : ChartBrush{ChartBrush::Hatched, black, hatch};
}

bool ChartData::CanHold(std::int64_t rows, std::int64_t columns)
{
    constexpr int mostRows = 1 << 20, mostCells = 1 << 27; // a record holds every cell
    return rows <= mostRows && std::max<std::int64_t>(rows, 1) * std::max<std::int64_t>(columns, 1) <= mostCells;
}

ChartData::ChartData(int rowCount, int columns) : columnCount(std::max(columns, 1))
{
    for (int row = 0; row < std::max(rowCount, 1); ++row) AddRow();
}

std::optional<double> ChartData::GetValue(int row, int column) const
{
    const std::vector<double>& values = rows[row].values;
    if (column < 0 || column >= std::ssize(values) || values[column] == gap || !std::isfinite(values[column]))
        return {};
    return LimitedValue(values[column]);
}

void ChartData::AddRow()
{
    if (!CanHold(GetRowCount() + 1, columnCount)) return;
    const Color color = palette[rows.size() % std::size(palette)];
    rows.emplace_back().SetColor(color);
}

void ChartData::AddColumn() { columnCount += CanHold(GetRowCount(), columnCount + 1); }

void ChartData::AddValue(int row, double value)
{
    ChartRow* series = FindRow(row);
    if (!series || std::ssize(series->values) == columnCount) return;
    series->values.push_back(std::isfinite(value) ? value : gap);
    if (series->values.back() == gap) return;
    maximum = std::max(maximum, value);
    minimum = std::min(minimum, value);
}

void ChartData::AddLegend(std::string_view text)
{
    if (legends.size() < rows.size()) legends.emplace_back(text);
}

void ChartData::AddXLabel(std::string_view text)
{
    if (std::ssize(xLabels) < columnCount) xLabels.emplace_back(text);
}

void ChartData::SetMaximum(double value)
{
    if (std::isfinite(value)) maximum = std::max(value, minimum);
}

void ChartData::SetMinimum(double value)
{
    if (std::isfinite(value)) minimum = std::min(value, maximum);
}

// ---- The record

void ChartData::WriteToStream(RfwStream& out) const
{
    out.WriteInt32(GetRowCount());
    out.WriteInt32(columnCount);
    for (const ChartRow& row : rows)
        for (int column = 0; column < columnCount; ++column)
            out.WriteDouble(column < std::ssize(row.values) ? row.values[column] : 0);
    for (const ChartRow& row : rows) out.WriteInt32(int(row.values.size()));
    out.WriteDouble(maximum);
    out.WriteDouble(minimum);

    WriteTexts(out, legends);
    out.WriteInt32(columnCount);
    WriteTexts(out, xLabels);
    out.WriteInt32(std::max<int>(int(yLabels.size()) + yLabelBlock - 1, yLabelBlock) / yLabelBlock * yLabelBlock);
    WriteTexts(out, yLabels);
    out.WriteString(xAxisTitle);
    out.WriteString(yAxisTitle);

    for (const ChartRow& row : rows) out.WriteInt32(row.color);
    for (const ChartRow& row : rows)
        for (const int number : {row.brush.style, int(row.brush.color), row.brush.hatch, row.lineStyle, row.pointType})
            out.WriteInt32(number);
}

// Memory grows only with the bytes that come: how many are left in a compressed page is only what its header claims.
bool ChartData::ReadValues(RfwStream& in)
{
    const int rowCount = in.ReadInt32();
    columnCount = in.ReadInt32();
    if (rowCount < 1 || columnCount < 1 || !CanHold(rowCount, columnCount)) return false;
    while (in.IsGood() && GetRowCount() < rowCount) {
        std::vector<double>& values = rows.emplace_back().values;
        while (in.IsGood() && std::ssize(values) < columnCount) values.push_back(in.ReadDouble());
    }
    for (ChartRow& row : rows) {
        const int filled = in.ReadInt32();
        if (!in.IsGood() || filled < 0 || filled > columnCount) return false;
        row.values.resize(filled);
    }
    return in.IsGood();
}

ChartData::ChartData(RfwStream& in)
{
    if (!ReadValues(in)) {
        in.SetGood(false);
        *this = ChartData(1, 1);
        return;
    }
    maximum = in.ReadDouble();
    minimum = in.ReadDouble();
    legends = ReadTexts(in, GetRowCount());
    xLabels = ReadTexts(in, std::min(in.ReadInt32(), columnCount));
    yLabels = ReadTexts(in, in.ReadInt32());
    xAxisTitle = in.ReadString();
    yAxisTitle = in.ReadString();

    for (ChartRow& row : rows) row.color = in.ReadInt32();
    for (ChartRow& row : rows) {
        row.brush = {in.ReadInt32(), Color(in.ReadInt32()), in.ReadInt32()};
        row.lineStyle = in.ReadInt32();
        row.pointType = in.ReadInt32();
    }
}

}
