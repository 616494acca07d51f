#pragma once
#include <vector>

/// When the categories of a run start.
struct CategoryStart {
    int boats, firstBib, lastBib;
    int start, interval; // milliseconds; the start since midnight
    int end = 0;

    bool operator==(const CategoryStart&) const = default;
    int EmptyBibs() const { return lastBib - firstBib + 1 > boats ? lastBib - firstBib + 1 - boats : 0; }
};

/// Works out the ends. With closed gaps only registered boats take a start; otherwise every bib of the range does.
void FindEnds(std::vector<CategoryStart>& categories, bool closeGaps);

/// Makes room for a category that was changed and started at `former` before: those that start later, and those below it
/// that did so before, are moved as far as they would overlap. Who starts earlier or at the same hour does so on purpose,
/// and goes on doing it. Only the first one takes an earlier hour from those that have it.
void MakeRoom(std::vector<CategoryStart>& categories, size_t changed, int former, bool closeGaps);
