#pragma once
#include "data/Base.h"

/// What a pasted sheet says of its boats. Its columns bear the titles that the registered boats have in `registered`, or
/// "Tps.Manche2", "Rang Départ.Manche1" or "(à ignorer)", with or without capitals and accents. "Nom" and "Prénom" mean
/// "Bateau", and several columns of that title make one name.

QStringList PasteTitles(const CSqlTable& registered, int nbRuns); // what a column may be; an empty one separates groups

/// Why the list cannot be registered as it is, for the user: a title that means nothing, a text that would be cut, a bib
/// or a time that is none. Empty when it can.
QString DescribeMistake(CBase& base, const CSqlTable& pasted, const CSqlTable& registered);

bool HasBoatForTitles(CBase& base, const CSqlTable& pasted, const CSqlTable& registered); // which would be lost

/// A question about times that may not be meant as they will be read (PastedTimes.h). Empty without one.
QString DescribeDoubts(const CBase& base, const CSqlTable& pasted);

// ---- Cell by cell

struct Target {
    int pasted;
    QString column; // empty: the title is unknown
    int run = 0;    // 0: a column of the boat itself
};
std::vector<Target> TargetsOf(const CBase& base, const CSqlTable& pasted, const CSqlTable& registered);

/// What a line has for a column of the boat. Its name may stand in several, as the last and the first name of a person do:
/// "DUPONT / DURAND" and "Jean / Paul" are DUPONT Jean and DURAND Paul. So may the licences of a crew.
QString CellOf(const CSqlTable& pasted, int row, const std::vector<Target>& targets, const QString& column);

/// "1 234,5", as spreadsheets show it; empty for what is none: a boat that is "NC" has no points, and not 0.
QString NumberText(QString text);
QStringList CrewOf(const QString& names);
qsizetype CountPaddlers(const QString& names);           // two of "ROY - BRUN" and "PETIT et NOEL"
QString FindAge(const CBase& base, const QString& text); // the code of "Sénior", or of "s"; empty for what is none
bool IsCut(const CSqlField& field, const QString& text); // it is too long for it
QString DescribeCut(const CSqlField& field, const QStringList& texts); // names those that are; empty without any
