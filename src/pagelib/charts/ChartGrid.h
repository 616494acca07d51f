#pragma once
#include "pagelib/charts/ChartPlot.h"

namespace tyx {

/// A chart with an axis of categories and one of values: its scale, background, grid lines, axes and their texts.
class ChartGrid : public ChartBase {
protected:
    enum Layer { Data, Axes, GridLines };
    struct Kind {
        std::array<Layer, 3> layers; // from the back
        bool hasBars = false;        // each column has an interval; else it stands on a line
        bool is3D = false;
    };
    ChartGrid(const ChartScene& scene, const Kind& kind, Stacking stacking = Stacking::None);

    virtual void DrawData(const ChartPlot& plot) = 0;
    virtual Point GetDepth(const ChartPlot&) const { return {}; } // from the front to the back wall

    /// How much smaller than the front the back wall is, at each edge.
    static int DepthGap(Point depth) { return -depth.y / 13; }

    const Kind kind;
    const Stacking stacking;
    const ValueRange range;

private:
    void DrawPlot(const Rect& room) override;
    ChartPlot GetBackWall(const ChartPlot& plot) const;
    std::vector<double> GetGridValues(const ChartPlot& plot) const;
    void DrawPlotBackground(const ChartPlot& plot);
    void DrawGridLines(const ChartPlot& plot);
    void DrawAxes(const ChartPlot& plot);

    const ValueScale scale;
};

}
