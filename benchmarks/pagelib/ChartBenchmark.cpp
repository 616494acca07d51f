// A line chart of 100,000 values, beside the painter drawing its line alone.
#include "Bench.h"
#include "pagelib/charts/Chart.h"
#include "pagelib/devices/DalWin.h"
#include <cmath>
#include <QPainter>

void Measure()
{
    constexpr int count = 100000;
    QImage image(1600, 900, QImage::Format_RGB32);
    tyx::ChartData data(1, count);
    QPolygon line;
    for (int i = 0; i < count; ++i) {
        const double value = 50 + 40 * std::sin(i / 3000.0) + 5 * std::sin(i / 7.0);
        data.AddValue(0, value);
        line << QPoint(i * (image.width() - 100) / count, int(image.height() * (1 - value / 100)));
    }
    Compare(
        "a line chart of 100,000 values",
        [&] {
            QPainter painter(&image);
            tyx::DalWin device(painter);
            DrawChart(tyx::ChartType::Line, data, {}, device, {0, 0, image.width(), image.height()});
        },
        [&] {
            QPainter painter(&image);
            painter.setPen(QPen(Qt::red, 6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin)); // as the chart's at this size
            painter.drawPolyline(line);
        },
        Ratio(2));
}
