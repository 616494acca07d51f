#pragma once
#include "devices/terminals/TerminalLink.h"
#include "timing/race/RaceDesk.h"

/// What the judges' penalty terminals give to a run, and get from it.

TerminalLink::Store TerminalStore(RaceDesk& desk); // a line is one step; what the race has no place for is logged
std::vector<TerminalBoat> GetTerminalBoats(const RaceDesk& desk);
