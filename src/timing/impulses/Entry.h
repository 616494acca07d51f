#pragma once
#include "data/values/Chrono.h"

/// What a person decided for a bib in a run, whatever its sequences say: a time that was typed, a disqualification. It
/// holds until a person changes it or the boat starts again, and is kept even then: the new start may be a slip.
struct Entry {
    int time = ChronoNone; // or a status
    int seq = 0;           // the last one before it
    int hour = 0;          // at which it was made
    bool replaces = false; // a measured time, to which an absence or an abandon does not give way then
    bool isStored = false; // else a desk has it: it stands with the results, and is stored here before they change
};
