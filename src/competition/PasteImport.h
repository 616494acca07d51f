#pragma once
#include "competition/GivenBibs.h"
#include "competition/PastedSheet.h"

/// What the user should know first. Boats stand by their names.
struct PasteOverlap {
    QStringList unknown;       // numbers that will be left out
    QStringList categories;    // that neither the lists nor a boat have yet
    QStringList uncategorised; // new boats without one
    QStringList unnamed;       // new boats without a name
    QStringList boats;         // that would be new, though one with their name and category is registered
    QStringList twice;         // that the list has already, further up
    QStringList changed;       // that are registered and would lose something else than a bib or a time
    QStringList sharedBibs;    // that several boats would wear, with their names
    int bibs = 0, times = 0;   // that boats have already, and would lose
    std::vector<Boat> wearers; // each of a pasted bib that no other boat would have

    QStringList ListQuestions() const; // one for each kind that there is
};
PasteOverlap FindOverlap(CBase& base, const CSqlTable& pasted, const CSqlTable& registered);

/// Registers the boats of the sheet, all or none. Boats that are registered already change in its columns only; a number
/// that none of them has needs a name beside it to become a boat. `ranWith` as GivenBibs wants it.
bool ImportPasted(
    CBase& base, const CSqlTable& pasted, const CSqlTable& registered, const GivenBibs::RanWith& ranWith = {});
