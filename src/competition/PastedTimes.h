#pragma once
#include <QStringList>
class CBase;

/// Of the times that are pasted for a run, a line of the list each, those that may not be meant as they will be read: they
/// are not likely among the others, or a timing window would read them otherwise, as "125.31" of a descent. For the user,
/// with that reading.
QStringList ListDoubtfulTimes(const CBase& base, int run, const QStringList& texts);
