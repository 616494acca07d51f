#pragma once
#include "competition/GivenBibs.h"

/// Brings registrations and times of one competition into another. What the target has of the same boats is replaced,
/// everything else stays, also a bib, a time or penalties that the source lacks, and a boat without a licence whose number
/// is that of another one in the source. Nothing changes when an operation answers false.

/// Where times stand: in a run, or in one of its splits.
struct TimePlace {
    int run;
    int split = 0; // 0: the time of the run itself
};

/// Each competition numbers its boats without a licence by itself, so one number may stand for two. With another name and
/// the same bib it is one whose name was corrected, or two computers gave their next number and bib to two boats: only
/// people can tell. Known by their names they are two, and the one that comes leaves its bib to the other.
enum class KnownBy { Code, Name, Bib };
struct OtherName {
    QString code;
    int bib;               // 0: they have not the same
    QString name, ownName; // in the source, and in the target
};
std::vector<OtherName> ListOtherNames(CBase& base, int source, int target); // with the same bib

/// How many bibs, times and penalties of the target others would replace: of all runs, or of one place.
struct ReplacedCounts {
    int times = 0, penalties = 0;
};
int CountReplacedBibs(CBase& base, int source, int target, KnownBy by = KnownBy::Code);
ReplacedCounts CountReplaced(CBase& base, int source, int target, KnownBy by = KnownBy::Code);
ReplacedCounts CountReplaced(
    CBase& base, int source, TimePlace from, int target, TimePlace to, KnownBy by = KnownBy::Code);

/// A boat that has lost its bib to another one in the source gives it up here too, with the runs in which that one wore it.
/// The source tells which these are, unless it knows of no run of the two: then the user is asked, by GivenBibs of these.
std::vector<Boat> ListUnclearHeirs(CBase& base, int source, int target);

bool MergeRegistrations(
    CBase& base, int source, int target, KnownBy by = KnownBy::Code, GivenBibs::RanWith ranWith = {});
bool MergeTimes(CBase& base, int source, TimePlace from, int target, TimePlace to);
bool MergeBoatsAndTimes(CBase& base, int source, TimePlace from, int target, TimePlace to, KnownBy by = KnownBy::Code,
    const GivenBibs::RanWith& ranWith = {});
bool MergeBoatsAndAllTimes(
    CBase& base, int source, int target, KnownBy by = KnownBy::Code, const GivenBibs::RanWith& ranWith = {});
QStringList ListBibsWithoutBoat(CBase& base, int source, int run, int target); // whose times find nobody there
bool MergeRunByBib(
    CBase& base, int source, int run, int target, int targetRun); // to whichever boat wears the bib there
