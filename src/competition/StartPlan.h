#pragma once
#include <vector>

/// When the categories of a run start, one after the other.
struct CategoryStart {
    int boats, firstBib, lastBib;
    int start, interval; // milliseconds; the start since midnight
    int end = 0;

    int EmptyBibs() const { return lastBib - firstBib + 1 > boats ? lastBib - firstBib + 1 - boats : 0; }
};

/// Works out the ends from the category `first` on, and moves each start that would overlap the category before it. With
/// closed gaps only registered boats take a start; otherwise every bib of the range does.
void PlanStarts(std::vector<CategoryStart>& categories, size_t first, bool closeGaps);
