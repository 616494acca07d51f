#pragma once
#include "timing/impulses/PendingImpulses.h"
#include <functional>

/// Gives the lines of a backup file their Seq among the rows that are stored. A line keeps its own, and so rewrites its
/// row, unless that number is another impulse's: timing went on in a new database, or on another computer. Both are then
/// kept, and the line goes where an earlier import put it, or else takes the next number.
void PlaceLines(std::vector<Impulse>& lines, const std::vector<Sequence>& stored, const std::function<int()>& nextSeq);
