#pragma once
#include "data/Base.h"

/// Bibs of registered boats, changed in the database first and then in the tables that show them. A row without bib, or
/// with one below 1, has none. Tables are whole or filtered loads of Resultat.

QString DescribeDuplicates(
    const CSqlTable& boats); // "7\n12\n": bibs that several boats wear; empty when there are none

bool SaveBibs(CBase& base, const CSqlTable& boats);                                   // as the table shows them
bool ShiftBibs(CBase& base, const std::vector<CSqlTable*>& tables, int from, int by); // from that bib on
bool ClearBibs(CBase& base, const std::vector<CSqlTable*>& tables, int first, int last);

enum class RemainingOrder { Random, PointsDescending, PointsAscending, List };
/// Gives the boats that have no bib the numbers from `first` on; the table may be sorted for it.
void DrawRemaining(CSqlTable& boats, int first, RemainingOrder order, Random random);

/// Takes the bibs of one table over into another, boat by boat.
void CopyBibs(const CSqlTable& from, CSqlTable& to);
int GetHighestBib(const CSqlTable& boats); // 0 without one
