#pragma once
#include "competition/GivenBibs.h"

/// Registers the boats of a pasted list. Its columns bear the titles that the registered boats have in `registered`, or
/// "Tps.Manche2", "Rang Départ.Manche1" or "(à ignorer)", with or without capitals and accents. "Nom" and "Prénom" mean
/// "Bateau", and several columns of that title make one name. Boats that are registered already change in these columns
/// only; a number that none of them has needs a name beside it to become a boat.

QStringList PasteTitles(const CSqlTable& registered, int nbRuns); // what a column may be; an empty one separates groups

/// Why the list cannot be registered as it is, for the user: a title that means nothing, a text that would be cut, a bib
/// or a time that is none. Empty when it can.
QString DescribeMistake(CBase& base, const CSqlTable& pasted, const CSqlTable& registered);

bool HasBoatForTitles(CBase& base, const CSqlTable& pasted); // which would be lost

/// A question about a time such as "125.31": here 2:05.31, but typed in a timing window 1:25.31. Empty without one.
QString DescribeSeconds(const CBase& base, const CSqlTable& pasted);

/// What the user should know first. Boats stand by their names.
struct PasteOverlap {
    QStringList unknown;       // numbers that will be left out
    QStringList categories;    // that neither the lists nor a boat have yet
    QStringList uncategorised; // new boats without one
    QStringList boats;         // that would be new, though one with their name and category is registered
    QStringList twice;         // that the list has already, further up
    QStringList changed;       // that are registered and would lose something else than a bib or a time
    QStringList sharedBibs;    // that several boats would wear, with their names
    int bibs = 0, times = 0;   // that boats have already, and would lose
    std::vector<Boat> wearers; // each of a pasted bib that no other boat would have

    QStringList ListQuestions() const; // one for each kind that there is
};
PasteOverlap FindOverlap(CBase& base, const CSqlTable& pasted, const CSqlTable& registered);

/// All boats or none; `ranWith` as GivenBibs wants it.
bool ImportPasted(
    CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const GivenBibs::RanWith& ranWith = {});
