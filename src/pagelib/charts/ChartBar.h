#pragma once
#include "pagelib/charts/ChartGrid.h"

namespace tyx {

/// What all bar charts share: a bar is a rectangle, or in 3D a box seen from the front, above and the right.
class ChartBarBase : public ChartGrid {
protected:
    ChartBarBase(const ChartScene& scene, bool is3D, Stacking stacking);

    struct Place {
        int from, to;  // along the categories
        int low, high; // its heights
    };
    void DrawBar(const ChartPlot& plot, const Place& place, const ChartRow& row);
    virtual int GetDepthBase(const ChartPlot& plot) const = 0; // the depth before the angles of view shorten it

private:
    Point GetDepth(const ChartPlot& plot) const override;
};

/// The rows of a column stand side by side.
class ChartBar : public ChartBarBase {
public:
    ChartBar(const ChartScene& scene, bool is3D) : ChartBarBase(scene, is3D, Stacking::None) {}

private:
    struct Widths {
        int bar, gap;
    };
    Widths GetWidths(const ChartPlot& plot) const;
    int GetDepthBase(const ChartPlot& plot) const override { return GetWidths(plot).bar; }
    void DrawData(const ChartPlot& plot) override;
};

/// The rows of a column stand on each other, by their magnitudes or as shares of 100 percent.
class ChartStackedBar : public ChartBarBase {
public:
    ChartStackedBar(const ChartScene& scene, bool is3D, Stacking stacking) : ChartBarBase(scene, is3D, stacking) {}

private:
    int GetUsualGap(const ChartPlot& plot) const; // on either side of a stack
    int GetDepthBase(const ChartPlot& plot) const override;
    void DrawData(const ChartPlot& plot) override;
};

}
