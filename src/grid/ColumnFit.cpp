#include "grid/ColumnFit.h"
#include <algorithm>
#include <numeric>

using Widths = std::vector<int>;

// Column by column up to its limit: the next pixel goes to the one that has least of what it was given.
static void Grow(Widths& widths, const std::vector<ColumnWish>& wishes, int room, auto limit)
{
    for (int left = room - std::accumulate(widths.begin(), widths.end(), 0); left > 0; --left) {
        int* neediest = nullptr;
        double least = 0;
        for (size_t i = 0; i < wishes.size(); ++i) {
            if (!wishes[i].given || widths[i] >= limit(wishes[i])) continue;
            const double share = double(widths[i]) / wishes[i].given;
            if (!neediest || share < least) neediest = &widths[i], least = share;
        }
        if (!neediest) return;
        ++*neediest;
    }
}

std::vector<int> FitColumns(const std::vector<ColumnWish>& wishes, int room, int shortText)
{
    const auto whole = [](const ColumnWish& wish) { return std::max(wish.title, wish.content); };
    const auto easy = [&](const ColumnWish& wish) { return std::max(whole(wish), wish.given); };
    Widths widths;
    int widestText = 0;
    for (const ColumnWish& wish : wishes) {
        const bool givesWay = wish.isText && wish.content > shortText;
        const int ownShare = std::min(wish.content, wish.given / 3); // long names are told apart by their ends
        const int least = givesWay ? std::max({wish.title, shortText * 2 / 3, ownShare}) : whole(wish);
        widths.push_back(wish.given ? std::max(least, 1) : 0);
        if (wish.given && wish.isText) widestText = std::max(widestText, easy(wish));
    }
    Grow(widths, wishes, room, [](const ColumnWish& wish) { return std::max(wish.title, wish.usual); });
    Grow(widths, wishes, room, whole);
    Grow(widths, wishes, room, easy);
    Grow(widths, wishes, room, [&](const ColumnWish& wish) {
        const bool isName = wish.isText && easy(wish) > widestText * 2 / 3;
        return isName || widestText <= 2 * shortText ? room : 0; // without names, all share it
    });
    return widths;
}
