#pragma once
#include "data/Base.h"

/// Brings registered boats up to date with the federation's lists: points, age, committees, club. The boats are rows of the
/// table Resultat, wherever it was loaded. A boat whose first member left the list of licensees gets a "*" before its name.
bool RefreshFromLists(CBase& base, CSqlTable& boats, const std::vector<int>& rows);
bool RefreshRegistrations(CBase& base, int competition); // all boats
