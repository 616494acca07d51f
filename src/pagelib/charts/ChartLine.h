#pragma once
#include "pagelib/charts/ChartGrid.h"

namespace tyx {

/// A marker of its row's shape on each value.
class ChartPoint : public ChartGrid {
public:
    explicit ChartPoint(const ChartScene& scene) : ChartGrid(scene, {{GridLines, Axes, Data}}) {}

protected:
    enum Marker { Square, Triangle, Circle, PlusSign, Cross, Dot };
    void DrawMarkers(const ChartPlot& plot, int row, int marker);

private:
    void DrawData(const ChartPlot& plot) override;
    void DrawLegendKey(Point corner, int size, const ChartRow& row) override;
    void DrawPointMarker(Point centre, Color color, int marker, int size); // a hundred times its radius
};

/// A line through the values of each row, straight over its gaps.
class ChartLine : public ChartPoint {
public:
    using ChartPoint::ChartPoint;

private:
    void DrawData(const ChartPlot& plot) override;
    void DrawLegendKey(Point corner, int size, const ChartRow& row) override;
    void DrawStyledPolyline(std::vector<Point> points, const ChartRow& row, int width);
};

}
