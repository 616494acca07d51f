#pragma once
#include "data/tables/SqlTable.h"
#include <QHash>

/// "045678" of K1H045678, TMP045678, 45678 and 45 678, for spreadsheets lose the zeros, and both of C2H000012045678 and
/// 45678 / 12, whoever sits in front. None for EXT12, a mere number of its race, and for a text such as "NC".
QStringList ReadLicences(const QString& code);

/// By what a boat is known, and by what a line of a list names one.
struct BoatIdentity {
    explicit BoatIdentity(const CSqlRecord& boat); // of Resultat

    QString code, name, category, age, club;
    int bib;
    QStringList licences;
    QString number;   // the same in one text; EXT12 stands as it is
    QString type;     // "K1H" or "K1", as its kind, its category or its code says; empty when none does
    QStringList crew; // the words of its names in any order; none: it is unnamed
    QSet<int> others; // crafts in which it is not, as far as a challenge knows

    bool IsOfOtherType(const BoatIdentity& other) const;    // K1, K2, C1, C2
    bool HasOtherLicences(const BoatIdentity& other) const; // than one that has none, or only one of its crew's two
};

/// Two categories, or two clubs, whatever their capitals, accents and blanks.
bool IsAlike(const QString& a, const QString& b);
bool Differ(const QString& a, const QString& b); // as far as both are known

std::vector<BoatIdentity> ReadBoats(const CSqlTable& boats);

/// Finds boats by their numbers and names, without a look at all the others.
class BoatIndex {
public:
    explicit BoatIndex(const std::vector<BoatIdentity>& boats = {});
    void Add(const BoatIdentity& boat, size_t place);         // again, when it was changed
    std::vector<size_t> Find(const BoatIdentity& boat) const; // who has its number, its names or both, in their order

private:
    QMultiHash<QString, size_t> boats;
};

/// Which boat a line of a sheet means.
struct BoatMatch {
    enum Kind {
        New,
        Same,
        Alike,     // the user says whether it is that boat, or a new one
        OtherType, // a new one of somebody who has a boat of another type: one licence may race in a kayak and in a canoe
        Unknown,   // a number that nobody has, or one of several boats
    } kind = New;
    int boat = -1; // of those that are there
    int twin = -1; // an earlier line that says the same: with a number the same boat, without one another
};

/// Line by line. Of namesakes each gets his own boat, whatever the order of the lines: without a number a boat is taken by
/// one line only, and first by those that fit it best.
std::vector<BoatMatch> FindBoats(const std::vector<BoatIdentity>& boats, const std::vector<BoatIdentity>& lines);

/// Both in one text: "CHARRON Luc → ROLLAND Yves (Pau → Metz)".
QString NameBoth(const BoatIdentity& boat, const BoatIdentity& line);
