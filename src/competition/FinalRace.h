#pragma once
#include "data/Base.h"

/// The best boats of each category go on: to a final, which is a competition of its own, or to the second run of one. How
/// many they are stands in the loaded table Epreuve_Manche_Categorie_Qualifie, a row for each category.

inline constexpr int toFinal = -1; // else the number of the run

void LoadQualifiedCounts(CBase& base, int target); // of the current race, in the order of the bibs, with fresh totals
bool SaveQualifiedCounts(CBase& base, int target);
bool AsksForQualified(const CBase& base); // whose second run takes the best of the first: until a boat starts there

/// Makes the final of a competition: a copy in which the qualified boats are left, ready to be timed, and the rounds before
/// it are kept. Answers its number; -1 when nothing was made.
int MakeFinal(CBase& base, int competition);

// ---- A boat that was eliminated is called up into the current competition

QString FindEliminated(CBase& base, const CSqlRecord& boat); // its code, by name and category
void TakeFormerEntry(CBase& base, CSqlRecord& boat); // what is not entered now; the bib unless somebody else wears it
