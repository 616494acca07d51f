#include "pagelib/charts/Chart.h"
#include "pagelib/charts/ChartArea.h"
#include "pagelib/charts/ChartBar.h"
#include "pagelib/charts/ChartLine.h"
#include "pagelib/charts/ChartPie.h"

namespace tyx {

namespace {

// What a file holds may be any number.
ChartProperties ForDrawing(ChartProperties look)
{
    const auto limit = [](double& factor, double most) { factor = std::clamp(LimitedValue(factor), 0.0, most); };
    for (double* size : {&look.titleSize,
             &look.subTitleSize,
             &look.footNoteSize,
             &look.legendSize,
             &look.xLabelSize,
             &look.yLabelSize,
             &look.axisTitleSize,
             &look.lineSize})
        limit(*size, 10);
    limit(look.spaceCorrector, 2);
    limit(look.pieRatio, 1);
    look.yLabelStep = std::max(look.yLabelStep, 1);
    if (LimitedValue(look.yLabelDivisor) == 0) look.yLabelDivisor = 1;
    if (look.totalRotation) look.SetGridRotation(0); // the canvas turns the grid with all the rest
    return look;
}

std::unique_ptr<ChartBase> CreateChartRenderer(ChartType type, const ChartScene& scene)
{
    const bool is3D = Has3DBars(type);
    switch (type) {
    case ChartType::Point: return std::make_unique<ChartPoint>(scene);
    case ChartType::Line: return std::make_unique<ChartLine>(scene);
    case ChartType::Bar:
    case ChartType::Bar3D: return std::make_unique<ChartBar>(scene, is3D);
    case ChartType::BarAbsolute:
    case ChartType::Bar3DAbsolute: return std::make_unique<ChartStackedBar>(scene, is3D, Stacking::Absolute);
    case ChartType::BarPercent:
    case ChartType::Bar3DPercent: return std::make_unique<ChartStackedBar>(scene, is3D, Stacking::Percentage);
    case ChartType::Pie: return std::make_unique<ChartPie>(scene, 1);
    case ChartType::Pie3D: return std::make_unique<ChartPie>(scene, scene.look.pieRatio);
    case ChartType::AreaAbsolute: return std::make_unique<ChartArea>(scene, Stacking::Absolute);
    case ChartType::AreaPercent: return std::make_unique<ChartArea>(scene, Stacking::Percentage);
    }
    return nullptr;
}

}

void DrawChart(ChartType type, const ChartData& data, const ChartProperties& given, Dal& device, const Rect& rect)
{
    constexpr int longestSide = 1 << 20; // ten metres of a PDF; within that no arithmetic of the layout overflows
    const Rect area = rect.Normalized();
    const auto [shorter, longer] = std::minmax({area.Width(), area.Height()});
    if (shorter < 2 || longer > longestSide) return;

    const ChartProperties look = ForDrawing(given);
    ChartCanvas canvas(device, area, look.totalRotation);
    if (const auto renderer = CreateChartRenderer(type, {data, look, canvas})) renderer->Draw();
}

}
