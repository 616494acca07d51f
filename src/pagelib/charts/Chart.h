#pragma once
#include "pagelib/charts/ChartData.h"
#include "pagelib/charts/ChartProperties.h"

namespace tyx {

class Dal;

enum class ChartType {
    Point,
    Line,
    Bar,
    BarAbsolute,
    BarPercent,
    Bar3D,
    Bar3DAbsolute,
    Bar3DPercent,
    Pie,
    Pie3D,
    AreaAbsolute,
    AreaPercent,
};

constexpr bool IsKnown(ChartType type) { return type >= ChartType::Point && type <= ChartType::AreaPercent; }
constexpr bool Has3DBars(ChartType type) { return type >= ChartType::Bar3D && type <= ChartType::Bar3DPercent; }

/// Lays a chart out anew in a rectangle of the device. Nothing is clipped.
void DrawChart(ChartType type, const ChartData& data, const ChartProperties& look, Dal& device, const Rect& area);

}
