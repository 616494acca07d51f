#pragma once
#include <vector>

/// What a column asks for, in pixels.
struct ColumnWish {
    int given = 0;       // by its window; 0: it is hidden
    int title = 0;       // which is never cut
    int content = 0;     // of its widest cell
    bool isText = false; // else numbers, times or marks, which are never cut either
    int usual = 0;       // of nearly all cells: one long name must not take the room of every club
};

/// Widths that fill the room. When it is short, texts longer than `shortText` give way, down to a third of what they were
/// given, and only then does the grid scroll; what is left over goes to the widest texts, the names. Both in the
/// proportions that the window gave.
std::vector<int> FitColumns(const std::vector<ColumnWish>& wishes, int room, int shortText);
