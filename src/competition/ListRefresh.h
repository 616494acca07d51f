#pragma once
#include "data/Base.h"

/// Brings registered boats up to date with the federation's lists: points, age, committees, club, and the category that
/// follows from the age. A boat whose first member left the list of licensees gets a "*" before its name. Answers how many
/// boats are in no list; nothing when it failed.
std::optional<int> RefreshFromLists(CBase& base, const QStringList& codes); // of the current competition
std::optional<int> RefreshRegistrations(CBase& base, int competition);      // all boats

/// What to tell the user when the boats of the current competition come from one of another year, with the ages of then.
QString AdviseOnAges(const CBase& base, const CBase& former);
