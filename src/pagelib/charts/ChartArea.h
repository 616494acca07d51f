#pragma once
#include "pagelib/charts/ChartGrid.h"

namespace tyx {

/// Each row is a band on top of the rows after it.
class ChartArea : public ChartGrid {
public:
    ChartArea(const ChartScene& scene, Stacking stacking) : ChartGrid(scene, {{Data, GridLines, Axes}}, stacking) {}

private:
    void DrawData(const ChartPlot& plot) override;
};

}
