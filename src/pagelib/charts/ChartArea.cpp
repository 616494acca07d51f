#include "pagelib/charts/ChartArea.h"

namespace tyx {

void ChartArea::DrawData(const ChartPlot& plot)
{
    const int rows = data.GetRowCount();
    std::vector<std::vector<Point>> edges(rows + 1); // above each row; the last is the axis
    for (int column = 0; column < data.GetColumnCount(); ++column) {
        const int along = plot.AlongOf(column);
        for (int row = 0; const double top : StackTops(data, column, stacking))
            edges[row++].push_back(plot.At(along, range.ValueToPixel(plot.GetHeight(), top)));
        edges[rows].push_back(plot.At(along, 0));
    }
    canvas.SetPen(DalPen::Null());
    for (int row = rows - 1; row >= 0; --row) {
        std::vector<Point> band = std::move(edges[row + 1]);
        band.insert(band.end(), edges[row].rbegin(), edges[row].rend());
        canvas.SetBrush(data.rows[row]);
        canvas.Polygon(std::move(band));
    }
}

}
