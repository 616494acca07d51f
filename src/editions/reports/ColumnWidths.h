#pragma once
#include <vector>

struct WantedWidth {
    int width;
    bool isElastic; // a name or a club, which can use more room and shrinks best
};

/// Widths that add up to the total. The elastic columns take or give the difference, down to half of what they want;
/// beyond that, or without any, all share it.
std::vector<int> FillWidth(const std::vector<WantedWidth>& wanted, int total);
