#pragma once
#include <optional>
#include <QString>

/// The penalty text for a total that was given without its gates: as many 50 as fit, then the 2, then 0. In a team race
/// each boat counts at each gate. None when the gates cannot make that total: 54 on three is "522", 58 and 51 are nothing.
std::optional<QString> SpreadPenalty(int total, int nbGates, int nbBoats = 1);
