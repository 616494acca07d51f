#include "grid/Selection.h"
#include <algorithm>

bool Selection::Contains(int row, int column) const
{
    // The rectangles of a region stand in bands from top to bottom.
    auto band = std::lower_bound(
        cells.begin(), cells.end(), row, [](const QRect& rectangle, int y) { return rectangle.bottom() < y; });
    for (; band != cells.end() && band->top() <= row; ++band)
        if (column >= band->left() && column <= band->right()) return true;
    return false;
}

CCellBlock Selection::Bounds() const { return IsEmpty() ? CCellBlock() : Block(cells.boundingRect()); }

std::vector<CCellBlock> Selection::Blocks() const
{
    std::vector<CCellBlock> blocks;
    for (const QRect& rectangle : cells) blocks.push_back(Block(rectangle));
    return blocks;
}

std::vector<int> Selection::Rows(int column) const
{
    std::vector<int> rows;
    for (const QRect& rectangle : cells)
        if (column >= rectangle.left() && column <= rectangle.right())
            for (int row = rectangle.top(); row <= rectangle.bottom(); ++row) rows.push_back(row);
    return rows;
}
