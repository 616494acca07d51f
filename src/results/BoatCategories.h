#pragma once
#include "data/Base.h"

/// Boats come from the federation's lists, from sheets, by hand and from other computers, and each of these tells a category
/// in its own way.

/// The same for every spelling of a category, a type or a club: capitals, accents and blanks do not count.
QString BareCode(const QString& code);
QStringList ListCodes(const CSqlTable& list);                                   // of a reference table
bool IsOfType(const CBase& base, const QString& category, const QString& type); // K1H or, with an age, K1HS
QString TypeOfCategory(const CBase& base, const QString& category);             // none for Loisir
bool IsTypeCode(const QString& text);                                           // K1H, SKD, C2, in a list or not

/// The type that a boat for one has with the sex of its paddler, M or F: K1D for K1. Any other stays as it is.
QString TypeOfSex(const CBase& base, const QString& type, const QString& sex);

/// Gives each category of these boats one code and one name. Where they differ, those of the list of categories count, else
/// the first; but a code under which the race has settings stays.
void UniteCategories(const CBase& base, CSqlTable& boats);

void UniteClubs(CSqlTable& boats); // each gets the name that it has first, for a list that is grouped by clubs

/// The same, and a boat without a type gets that of its category, one without a sex that of its type.
void CompleteBoats(const CBase& base, CSqlTable& boats);
