#include "competition/StartPlan.h"
#include <algorithm>

void PlanStarts(std::vector<CategoryStart>& categories, size_t first, bool closeGaps)
{
    for (size_t i = first; i < categories.size(); ++i) {
        CategoryStart& category = categories[i];
        const int starts = category.boats + (closeGaps ? 0 : category.EmptyBibs());
        category.end = category.start + category.interval * starts;
        if (i + 1 < categories.size()) categories[i + 1].start = std::max(categories[i + 1].start, category.end);
    }
}
