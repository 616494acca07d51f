#include "competition/StartPlan.h"
#include <algorithm>

static void FindEnd(CategoryStart& category, bool closeGaps)
{
    category.end = category.start + category.interval * (category.boats + (closeGaps ? 0 : category.EmptyBibs()));
}

void FindEnds(std::vector<CategoryStart>& categories, bool closeGaps)
{
    for (CategoryStart& category : categories) FindEnd(category, closeGaps);
}

void MakeRoom(std::vector<CategoryStart>& categories, size_t changed, int former, bool closeGaps)
{
    FindEnds(categories, closeGaps);
    const int now = categories[changed].start;
    const bool takesHour = changed == 0 && now < former; // from those that have it
    std::vector<CategoryStart*> later;
    for (size_t i = 0; i < categories.size(); ++i) {
        const int start = categories[i].start;
        const bool isLater = i < changed ? start > now : i > changed && (start == 0 || start > std::min(former, now));
        if (isLater || (takesHour && i > 0 && start == now)) later.push_back(&categories[i]);
    }
    std::ranges::stable_sort(later, {}, [](const CategoryStart* category) { return category->start; });

    int free = categories[changed].end, end = free, before = 0; // 0: it has no hour yet, and nobody beside it
    for (CategoryStart* category : later) {
        if (category->start == 0 || category->start != before) free = end;
        if (category->start >= free) break;
        before = std::exchange(category->start, free);
        FindEnd(*category, closeGaps);
        end = std::max(end, category->end);
    }
}
