#pragma once
#include "data/Base.h"

/// Which competitions a list shows: those of an activity, of a level, of a kind of challenge. What is empty does not matter.
struct CompetitionChoice {
    QString activity, level;
    QString kind; // "CMB": combined events; "CHA": the others
};
/// False after a failure, which the user is told. In an outage that he knows of, it waits briefly and says nothing.
bool LoadCompetitions(
    CBase& base, const CompetitionChoice& choice, CSqlTable& competitions, bool isOutageKnown = false);

QString NameCompetition(CBase& base, int competition); // "n°7 Coupe", as the list numbers it
QStringList NameThoseWithResults(CBase& base, const std::vector<int>& competitions);
