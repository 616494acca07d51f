#pragma once
#include "data/values/SqlRecord.h"

/// "045678" of K1H045678, TMP045678 and 45678, for spreadsheets lose the zeros, and both of a crew, whoever sits in front.
/// None for EXT12, a mere number of its race.
QStringList ReadLicences(const QString& code);

/// By what a boat is known, and by what a line of a list names one.
struct BoatIdentity {
    explicit BoatIdentity(const CSqlRecord& boat); // of Resultat

    QString code, name, category, club;
    QString number;   // its licences; EXT12 stands as it is
    QString type;     // "K1H" or "K1", as its kind, its category or its code says; empty when none does
    QStringList crew; // the words of its names in any order; none: it is unnamed

    bool IsOfOtherType(const BoatIdentity& other) const; // K1, K2, C1, C2
};

/// Which boat a line means. Who has one licence may race in a kayak and in a canoe.
struct BoatMatch {
    enum Kind {
        New,
        Same,
        OtherNumber, // or none, but the same crew and type, or category where one has no type
        OtherName,   // but the same number
        OtherType,   // of the same crew with the same number
    } kind = New;
    std::vector<int> boats; // several: the line could mean each
};
BoatMatch FindBoat(const std::vector<BoatIdentity>& boats, const BoatIdentity& line);

/// Both in one text: "CHARRON Luc → ROLLAND Yves (Pau → Metz)".
QString NameBoth(const BoatIdentity& boat, const BoatIdentity& line);
