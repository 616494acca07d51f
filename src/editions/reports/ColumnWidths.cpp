#include "editions/reports/ColumnWidths.h"
#include <algorithm>
#include <cmath>

std::vector<int> FillWidth(const std::vector<WantedWidth>& wanted, int total)
{
    double fixed = 0, elastic = 0;
    for (const WantedWidth& column : wanted) (column.isElastic ? elastic : fixed) += column.width;
    const double stretch = elastic > 0 ? std::max((total - fixed) / elastic, 0.5) : 1;
    const double scale = total / std::max(fixed + stretch * elastic, 1.0);

    std::vector<int> widths;
    double edge = 0;
    for (const WantedWidth& column : wanted) {
        const long left = std::lround(edge);
        edge += column.width * (column.isElastic ? stretch : 1) * scale;
        widths.push_back(int(std::lround(edge) - left));
    }
    return widths;
}
