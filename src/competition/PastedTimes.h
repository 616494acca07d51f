#pragma once
#include <map>
#include <QStringList>
class CBase;

/// Lines for the user, the least likely time first: how many times the usual one it is, or the reverse.
using DoubtfulTimes = std::multimap<int, QString, std::greater<>>;

/// Of the times that are pasted for a run, a line of the list each, those that may not be meant as they will be read: they
/// are not likely among the others, or a timing window would read them otherwise, as "125.31" of a descent.
DoubtfulTimes FindDoubtfulTimes(const CBase& base, int run, const QStringList& texts);
