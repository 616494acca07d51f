// Chart data, the look of the next charts, and placing one. What the host calls a column is a row of ChartData.
#include "pagelib/api/Property.h"
#include "pagelib/core/objects/VChart.h"

using namespace tyx;
using namespace tyx::form;

namespace {

struct HostChartData : HandleTarget {
    std::shared_ptr<ChartData> data;
};

std::shared_ptr<ChartData> FindData(TyxHandle handle)
{
    const auto* held = dynamic_cast<HostChartData*>(HandleTarget::Find(handle).target);
    return held ? held->data : nullptr;
}

void OnData(TyxHandle doc, TyxHandle handle, auto work)
{
    OnDocument(doc, [&](DocData&) {
        if (const auto data = FindData(handle)) work(*data);
    });
}

void OnSeries(TyxHandle doc, TyxHandle handle, int column, auto work)
{
    OnData(doc, handle, [&](ChartData& data) {
        if (ChartRow* row = data.FindRow(column)) work(*row);
    });
}

void OnLook(TyxHandle doc, auto work)
{
    OnDocument(doc, [&](DocData& document) { work(document.state.chart); });
}

template <int leastTenths, int mostTenths> struct Factor : Real {
    static void Store(double& field, double value, const DocData&)
    {
        field = std::clamp(LimitedValue(value), leastTenths / 10.0, mostTenths / 10.0);
    }
};
using LineFactor = Factor<1, 80>;
using LabelFactor = Factor<1, 30>;
using TitleFactor = Factor<1, 100>;

struct BarWidth : Real {
    static void Store(double& gap, double factor, const DocData&)
    {
        gap = 2 - std::clamp(LimitedValue(factor), 0.2, 1.9);
    }
};

struct Divisor : Real {
    static void Store(double& field, double value, const DocData&) { field = value != 0 ? value : 1; }
};

struct AtLeastOne : Number {
    static void Store(int& field, int value, const DocData&) { field = std::max(value, 1); }
};

struct ViewAngle : Number {
    static void Store(int& field, int angle, const DocData&) { field = std::clamp(angle, 150, 780); }
};

}

// ---- Data

TyxHandle TyxChartDataCreate(TyxHandle doc, int32_t columns, int32_t rows)
{
    return OnDocument(doc, [&](DocData& document) -> TyxHandle {
        if (!ChartData::CanHold(columns, rows)) return nullptr;
        auto held = std::make_unique<HostChartData>();
        held->data = std::make_shared<ChartData>(columns, rows);
        return document.kept.emplace_back(std::move(held))->IssueHandle(&document);
    });
}

#define DATA_FUNCTION(Name, statement, ...)                                                                            \
    void TyxChartData##Name(TyxHandle doc, TyxHandle handle __VA_OPT__(, ) __VA_ARGS__)                                \
    {                                                                                                                  \
        OnData(doc, handle, [&](ChartData& data) { statement; });                                                      \
    }
#define SERIES_FUNCTION(Name, statement, Value)                                                                        \
    void TyxChartData##Name(TyxHandle doc, TyxHandle handle, int32_t column, Value value)                              \
    {                                                                                                                  \
        OnSeries(doc, handle, column, [&](ChartRow& row) { statement; });                                              \
    }

DATA_FUNCTION(AddColumn, data.AddRow(), )
DATA_FUNCTION(AddRow, data.AddColumn(), )
DATA_FUNCTION(AddValue, data.AddValue(column, value), int32_t column, double value)
DATA_FUNCTION(AddGap, data.AddValue(column, ChartData::gap), int32_t column)
DATA_FUNCTION(AddLegend, data.AddLegend(TextOf(text)), const char* text)
DATA_FUNCTION(AddXLabel, data.AddXLabel(TextOf(text)), const char* text)
DATA_FUNCTION(AddYLabel, data.yLabels.emplace_back(TextOf(text)), const char* text)
DATA_FUNCTION(SetXAxisTitle, data.xAxisTitle = TextOf(text), const char* text)
DATA_FUNCTION(SetYAxisTitle, data.yAxisTitle = TextOf(text), const char* text)
DATA_FUNCTION(SetMaximum, data.SetMaximum(value), double value)
DATA_FUNCTION(SetMinimum, data.SetMinimum(value), double value)
SERIES_FUNCTION(SetColor, row.SetColor(value), TyxColor)
SERIES_FUNCTION(SetHatchStyle, row.SetHatch(value), int32_t)
SERIES_FUNCTION(SetLineStyle, row.lineStyle = value, int32_t)
SERIES_FUNCTION(SetPointType, row.pointType = value, int32_t)

void TyxChart(TyxHandle doc, double x1, double y1, double x2, double y2, TyxHandle data, int32_t type)
{
    OnDocument(doc, [&](DocData& document) {
        const Rect rect = document.ToInternalRect(x1, y1, x2, y2);
        document.layout.Append(std::make_unique<VChart>(document, rect, FindData(data), ChartType(type)));
    });
}

// ---- The look

SETTER(TyxSetChartTitle, Bytes, &ChartProperties::title)
SETTER(TyxSetChartSubTitle, Bytes, &ChartProperties::subTitle)
SETTER(TyxSetChartFootNote, Bytes, &ChartProperties::footNote)
SETTER(TyxSetChartRow, Number, &ChartProperties::pieColumn)
SETTER(TyxSetChartGridBkgColor, Colour, &ChartProperties::gridBackgroundColor)
SETTER(TyxSetChartGridBkgMode, Number, &ChartProperties::gridTransparent)
SETTER(TyxSetChartGridType, Number, &ChartProperties::gridType)
SETTER(TyxSetChartYGridStep, Real, &ChartProperties::yGridStep)
SETTER(TyxSetChartLegendPosition, Number, &ChartProperties::legendPosition)
SETTER(TyxSetChartLegendBorderStat, Number, &ChartProperties::legendBorderShown)
SETTER(TyxSetChartXLabelState, Number, &ChartProperties::xLabelState)
SETTER(TyxSetChartXLabelStartValue, Number, &ChartProperties::xLabelStartValue)
SETTER(TyxSetChartYLabelState, Number, &ChartProperties::yLabelState)
SETTER(TyxSetChartYLabelStep, AtLeastOne, &ChartProperties::yLabelStep)
SETTER(TyxSetChartYLabelDivisor, Divisor, &ChartProperties::yLabelDivisor)
SETTER(TyxSetChartYAxisAngle, ViewAngle, &ChartProperties::angleY)
SETTER(TyxSetChartLineWidthFactor, LineFactor, &ChartProperties::lineSize)
SETTER(TyxSetChartBarWidthFactor, BarWidth, &ChartProperties::spaceCorrector)
SETTER(TyxSetChartLegendFontSizeFactor, LabelFactor, &ChartProperties::legendSize)
SETTER(TyxSetChartXLabelFontSizeFactor, LabelFactor, &ChartProperties::xLabelSize)
SETTER(TyxSetChartYLabelFontSizeFactor, LabelFactor, &ChartProperties::yLabelSize)
SETTER(TyxSetChartAxisTitleFontSizeFactor, LabelFactor, &ChartProperties::axisTitleSize)
SETTER(TyxSetChartTitleFontSizeFactor, TitleFactor, &ChartProperties::titleSize)
SETTER(TyxSetChartSubTitleFontSizeFactor, TitleFactor, &ChartProperties::subTitleSize)
SETTER(TyxSetChartFootNoteFontSizeFactor, TitleFactor, &ChartProperties::footNoteSize)
SETTER(TyxSetChartPieLegendWithPercent, Number, &ChartProperties::pieLegendWithPercent)
SETTER(TyxSetChartPieLabelType, Number, &ChartProperties::pieLabelType)

void TyxSetChartYAutoGridStep(TyxHandle doc) { TyxSetChartYGridStep(doc, ChartProperties::autoStep); }

void TyxSetChartGridColor(TyxHandle doc, TyxColor color)
{
    OnLook(doc, [&](ChartProperties& look) { look.gridColor = look.axisColor = color; });
}

void TyxSetChartGridRotation(TyxHandle doc, int32_t angle)
{
    OnLook(doc, [&](ChartProperties& look) { look.SetGridRotation(angle); });
}

// The host counts clockwise, fonts the other way round.
void TyxSetChartXLabelAngle(TyxHandle doc, int32_t angle)
{
    const bool isTurn = angle == 900 || angle == 1800 || angle == 2700;
    OnLook(doc, [&](ChartProperties& look) { look.xLabelStyle.angle = isTurn ? 3600 - angle : 0; });
}

void TyxSetChartXAxisAngle(TyxHandle doc, int32_t angle)
{
    SetProperty<ViewAngle>(doc, &ChartProperties::angleZ, angle);
    OnLook(doc, [&](ChartProperties& look) { look.pieRatio = std::clamp(angle / 900.0, 0.1, 0.8); });
}
