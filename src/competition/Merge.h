#pragma once
#include "data/Base.h"

/// Brings registrations and times of one competition into another. What the target has of the same boats is replaced,
/// everything else stays, also a bib, a time or penalties that the source lacks, and a boat without a licence whose number
/// is that of another one in the source. Nothing changes when an operation answers false.

/// Where times stand: in a run, or in one of its splits.
struct TimePlace {
    int run;
    int split = 0; // 0: the time of the run itself
};

/// How many bibs and times of the target others would replace: of all runs, or of one place, where boats may be known by
/// their bibs.
int CountReplacedBibs(CBase& base, int source, int target);
int CountReplacedTimes(CBase& base, int source, int target);
int CountReplacedTimes(CBase& base, int source, TimePlace from, int target, TimePlace to, bool byBib = false);

bool MergeRegistrations(CBase& base, int source, int target);
bool MergeTimes(CBase& base, int source, TimePlace from, int target, TimePlace to);
bool MergeBoatsAndTimes(CBase& base, int source, TimePlace from, int target, TimePlace to);
bool MergeBoatsAndAllTimes(CBase& base, int source, int target);
QStringList ListBibsWithoutBoat(CBase& base, int source, int run, int target); // whose times find nobody there
bool MergeRunByBib(
    CBase& base, int source, int run, int target, int targetRun); // to whichever boat wears the bib there
