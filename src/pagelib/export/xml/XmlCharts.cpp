#include "pagelib/export/xml/XmlCharts.h"
#include <cmath>

namespace tyx {

namespace {

using namespace xmlform;

constexpr std::string_view typeNames[] = {"POINT",
    "LINE",
    "BAR",
    "BAR_ABSOLUTE",
    "BAR_PERCENT",
    "3D_BAR",
    "3D_BAR_ABSOLUTE",
    "3D_BAR_PERCENT",
    "PIE",
    "3D_PIE",
    "AREA_ABSOLUTE",
    "AREA_PERCENT"};

// ---- Data

template <class Io> void TransferRowStyle(const Io& io, Subject<Io, ChartRow>& row)
{
    io.Attribute("BrushStyle", Unsigned{row.brush.style});
    io.Attribute("BrushHatch", row.brush.hatch);
    io.Attribute("LineStyle", row.lineStyle);
    io.Attribute("PointType", row.pointType);
}

/// An entry for each item, with its place as the attribute `key`.
void WriteList(
    const XmlFieldWriter& list, std::string_view entryName, std::string_view key, const auto& items, auto write)
{
    for (std::size_t index = 0; index < items.size(); ++index) {
        const XmlFieldWriter entry = list.Append(entryName);
        entry.Attribute(key, index);
        write(entry, items[index]);
    }
}

/// Entries without a place below `count` are skipped.
void ReadList(const XmlFieldReader& in, std::string_view list, std::string_view key, int count, auto read)
{
    in.ForEachIn(list, [&](const XmlFieldReader& entry) {
        if (int index = 0; entry.Attribute(key, index) && index >= 0 && index < count) read(entry, index);
    });
}

void WriteLabels(const XmlFieldWriter& list, std::string_view key, const std::vector<std::string>& texts)
{
    WriteList(list, "Label", key, texts, [](auto& label, auto& text) { label.AttributeIfSet("Text", text); });
}

std::vector<std::string> ReadLabels(const XmlFieldReader& in, std::string_view list, std::string_view key, int count)
{
    std::vector<std::string> texts;
    ReadList(in, list, key, count, [&](const XmlFieldReader& label, int index) {
        if (index >= std::ssize(texts)) texts.resize(index + 1);
        label.Attribute("Text", texts[index]);
    });
    return texts;
}

void WriteValues(const XmlFieldWriter& list, const ChartData& data)
{
    for (int row = 0; row < data.GetRowCount(); ++row)
        WriteList(list, "Data", "Col", data.rows[row].values, [row](const XmlFieldWriter& cell, double value) {
            cell.Attribute("Row", row);
            if (value == ChartData::gap) cell.Attribute("Value", "5.342129182e-31"); // ten decimals would make it 0
            else cell.Attribute("Value", value);
        });
}

void ReadValues(const XmlFieldReader& in, ChartData& data)
{
    ReadList(in, "Values", "Row", data.GetRowCount(), [&](const XmlFieldReader& cell, int row) {
        int column = 0;
        double value = 0;
        cell.Attribute("Col", column);
        cell.Attribute("Value", value);
        if (column < 0 || column >= data.GetColumnCount()) return;
        std::vector<double>& values = data.rows[row].values;
        if (column >= std::ssize(values)) values.resize(column + 1, ChartData::gap);
        if (value == ChartData::gap || !std::isfinite(value)) return;
        values[column] = value;
        data.maximum = std::max(data.maximum, value);
        data.minimum = std::min(data.minimum, value);
    });
}

void WriteData(const XmlFieldWriter& out, const ChartData& data)
{
    out.Child("Rows", data.GetRowCount());
    out.Child("Columns", data.GetColumnCount());
    WriteValues(out.Append("Values"), data);
    WriteList(out.Append("Colors"), "Color", "Row", data.rows, [](auto& entry, const ChartRow& row) {
        entry.Attribute("Value", Hex{row.color});
    });
    WriteList(out.Append("RowStyles"), "RowStyle", "Row", data.rows, TransferRowStyle<XmlFieldWriter>);
    WriteLabels(out.Append("Legend"), "Row", data.legends);
    WriteLabels(out.Append("xLabels"), "ID", data.xLabels);
    WriteLabels(out.Append("yLabels"), "ID", data.yLabels);
    out.ChildIfSet("xAxisTitle", data.xAxisTitle);
    out.ChildIfSet("yAxisTitle", data.yAxisTitle);
}

bool TakeCells(XmlSource& source, int rows, int columns)
{
    constexpr int cellsForARow = 64; // its colour and styles weigh so much
    if (rows < 1 || columns < 1 || !ChartData::CanHold(rows, columns)) return false;
    source.chartCellsLeft -= std::int64_t(rows) * (columns + cellsForARow);
    return source.chartCellsLeft >= 0;
}

std::shared_ptr<ChartData> ReadData(const XmlFieldReader& in)
{
    int rows = 1, columns = 1;
    in.Child("Rows", rows);
    in.Child("Columns", columns);
    if (!TakeCells(in.source, rows, columns)) {
        in.source.isImpossible = true;
        return nullptr;
    }
    const auto data = std::make_shared<ChartData>(rows, columns);
    ReadValues(in, *data);
    ReadList(in, "Colors", "Row", rows, [&](const XmlFieldReader& entry, int row) {
        Color color = black;
        entry.Attribute("Value", color);
        data->rows[row].SetColor(color);
    });
    ReadList(in, "RowStyles", "Row", rows, [&](const XmlFieldReader& entry, int row) {
        TransferRowStyle(entry, data->rows[row]);
        ChartBrush& brush = data->rows[row].brush;
        if (brush.style == ChartBrush::Hatched) brush.color = black; // in the row's colour it would not show
    });
    constexpr int leastYLabels = 32;
    data->legends = ReadLabels(in, "Legend", "Row", rows);
    data->xLabels = ReadLabels(in, "xLabels", "ID", columns);
    data->yLabels = ReadLabels(in, "yLabels", "ID", std::max(in.CountIn("yLabels"), leastYLabels));
    in.Child("xAxisTitle", data->xAxisTitle);
    in.Child("yAxisTitle", data->yAxisTitle);
    return data;
}

// ---- Properties

template <class Io> void TransferFont(const Io& parent, Subject<Io, ChartTextStyle>& style)
{
    parent.Element("FontStyle", [&font = style.font](const Io& io) {
        io.Attribute("Weight", font.weight);
        io.Attribute("Italic", font.italic);
        io.Attribute("Underline", font.underline);
        io.Attribute("StrikeOut", font.strikeOut);
        if constexpr (Io::reads) font.faceName.clear();
        io.Attribute("FaceName", font.faceName);
        if constexpr (Io::reads) font.faceName = font.faceName.empty() ? "Times" : font.faceName.substr(0, 31);
    });
}

template <class Io> void TransferTitle(const Io& io, auto& text, auto& style, auto& size)
{
    io.AttributeIfSet("Text", text);
    io.Attribute("TextColor", Hex{style.color});
    io.Attribute("FontSizeMultiplier", size);
    TransferFont(io, style);
}

template <class Io> void TransferTurnedStyle(const Io& io, Subject<Io, ChartTextStyle>& style)
{
    io.Attribute("Angle", style.angle);
    io.Attribute("Color", Hex{style.color});
    TransferFont(io, style);
}

template <class Io> void TransferTitles(const Io& parent, Subject<Io, ChartProperties>& p)
{
    parent.Element("Title", [&](const Io& io) { TransferTitle(io, p.title, p.titleStyle, p.titleSize); });
    parent.Element("SubTitle", [&](const Io& io) {
        if constexpr (Io::reads) p.subTitleSize = 1;
        TransferTitle(io, p.subTitle, p.subTitleStyle, p.subTitleSize);
    });
    parent.Element("FootNote", [&](const Io& io) {
        TransferTitle(io, p.footNote, p.footNoteStyle, p.footNoteSize);
        io.Attribute("Position", p.footNotePosition);
    });
}

template <class Io> void TransferLegend(const Io& io, Subject<Io, ChartProperties>& p)
{
    io.Attribute("Position", p.legendPosition);
    io.Attribute("TextColor", Hex{p.legendStyle.color});
    io.Attribute("BorderColor", Hex{p.legendBorderColor});
    io.Attribute("BorderStyle", p.legendBorderStyle);
    io.Attribute("BorderShown", p.legendBorderShown);
    io.Attribute("ShadowStat", p.legendShadow);
    io.Attribute("BackgroundColor", Hex{p.legendBackgroundColor});
    io.Attribute("BackgroundTransparent", p.legendTransparent);
    io.Attribute("FontSizeMultiplier", p.legendSize);
    TransferFont(io, p.legendStyle);
}

template <class Io> void TransferLabels(const Io& parent, Subject<Io, ChartProperties>& p)
{
    parent.Element("xLabel", [&](const Io& io) {
        io.Attribute("State", p.xLabelState);
        io.Attribute("StartValue", p.xLabelStartValue);
        io.Attribute("FontSizeMultiplier", p.xLabelSize);
        TransferTurnedStyle(io, p.xLabelStyle);
    });
    parent.Element("yLabel", [&](const Io& io) {
        io.Attribute("State", p.yLabelState);
        io.Attribute("Step", p.yLabelStep);
        io.Attribute("Divisor", p.yLabelDivisor);
        io.Attribute("FontSizeMultiplier", p.yLabelSize);
        TransferTurnedStyle(io, p.yLabelStyle);
    });
}

template <class Io> void TransferGrid(const Io& io, Subject<Io, ChartProperties>& p)
{
    io.Attribute("Step_Y", p.yGridStep);
    io.Attribute("BackgroundColor", Hex{p.gridBackgroundColor});
    io.Attribute("BorderStat", p.gridBorderShown);
    io.Attribute("BorderStyle", p.gridBorderStyle);
    io.Attribute("ShadowStat", p.gridShadow);
    io.Attribute("BackgroundTransparent", p.gridTransparent);
    io.Attribute("Type", p.gridType);
    io.Attribute("Color", Hex{p.gridColor});
    io.Attribute("PenStyle", p.gridPenStyle);
    io.Attribute("ShownOn", p.gridStart);
    io.Attribute("Border", p.gridBorder);
}

template <class Io> void TransferAxis(const Io& io, Subject<Io, ChartProperties>& p)
{
    io.Attribute("Type", p.axisType);
    io.Attribute("Color", Hex{p.axisColor});
    io.Attribute("PenStyle", p.axisPenStyle);
    io.Attribute("AngleZ", p.angleZ);
    io.Attribute("AngleY", p.angleY);
    io.Attribute("Angle", p.gridRotation);
    io.Attribute("TotalRotate", p.totalRotation);
    io.Attribute("AutoScaling", p.autoScaling);
    io.Attribute("SignsShown", p.signsShown);
    io.Attribute("ElementBorder", p.elementBorder);
    if constexpr (Io::reads) io.Attribute("TitleFontSizeMultiplier", p.axisTitleSize); // as older files have it
    io.Attribute("FontSizeMultiplier", p.axisTitleSize);
    io.Element("xAxisTitle", [&](const Io& title) { TransferTurnedStyle(title, p.xAxisTitleStyle); });
    io.Element("yAxisTitle", [&](const Io& title) { TransferTurnedStyle(title, p.yAxisTitleStyle); });
}

template <class Io> void TransferProperties(const Io& parent, Subject<Io, ChartProperties>& p)
{
    parent.Child("CharSet", p.legendStyle.font.charset);
    parent.Child("LineSizeMultiplier", p.lineSize);
    parent.Child("SpaceCorrector", p.spaceCorrector);
    parent.Child("OldStyleFootNote", p.oldStyleFootNote);
    parent.Element("Chart", [&](const Io& io) {
        io.Attribute("BkgMode", p.backgroundMode);
        io.Attribute("BackGroundStartColor", Hex{p.backgroundStartColor});
        io.Attribute("BackGroundEndColor", Hex{p.backgroundEndColor});
        io.Attribute("GradientStyle", p.gradientStyle);
    });
    TransferTitles(parent, p);
    parent.Element("Legend", [&](const Io& io) { TransferLegend(io, p); });
    TransferLabels(parent, p);
    parent.Element("Grid", [&](const Io& io) { TransferGrid(io, p); });
    parent.Element("Axis", [&](const Io& io) { TransferAxis(io, p); });
    parent.Element("Pie", [&](const Io& io) {
        io.Attribute("ChartRow", p.pieColumn);
        io.Attribute("LabelDescription", p.pieLegendWithPercent);
        io.Attribute("Description", p.pieLabelType);
        io.Attribute("TextColor", Hex{p.pieTextColor});
        io.Attribute("Ratio", p.pieRatio);
    });
}

}

void WriteXmlChart(const XmlFieldWriter& out, const VChart& chart)
{
    out.Child("ChartType", Keyword{chart.type, typeNames, -1});
    if (chart.data) WriteData(out.Append("ChartData"), *chart.data);
    TransferProperties(out.Append("ChartProperties"), chart.properties);
}

void ReadXmlChart(const XmlFieldReader& in, VChart& chart)
{
    chart.type = ChartType(-1);
    in.Child("ChartType", Keyword{chart.type, typeNames, -1});
    for (auto* data = in.element.FindChild("ChartData"); data; data = data->FindNext())
        if (!data->FindNext()) chart.data = ReadData(in.On(*data));

    ChartProperties& properties = chart.properties = {};
    in.Element("ChartProperties", [&](const XmlFieldReader& element) { TransferProperties(element, properties); });
    properties.SetCharset(properties.legendStyle.font.charset);
    properties.elementBorder |= Has3DBars(chart.type);
}

}
