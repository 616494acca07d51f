#include "competition/ChallengeBoats.h"
#include "competition/BoatRecognition.h"
#include "competition/Deletion.h"
#include "competition/Registration.h"

namespace {

struct Boat {
    Boat(const CSqlTable& boats, int row);
    bool HasLicencesOf(const Boat& other) const;
    bool HasNameOf(const Boat& other) const;

    QString code, category, club;
    QStringList licences, names; // no licence: the code is a mere number of its race
    QString type;                // K1, K2, C1, C2, or unknown
};

// Any code but that of a bare licence tells it by itself.
QString ReadType(const CSqlTable& boats, int row)
{
    static const QRegularExpression type("^[CK]\\d", QRegularExpression::CaseInsensitiveOption);
    if (boats.GetCell(row, "Code_coureur").startsWith("TMP"))
        for (const char* column : {"Code_embarcation", "Code_categorie"})
            if (const auto found = type.match(boats.GetCell(row, column)); found.hasMatch())
                return found.captured().toUpper();
    return type.match(boats.GetCell(row, "Code_coureur")).captured();
}

Boat::Boat(const CSqlTable& boats, int row)
    : code(boats.GetCell(row, "Code_coureur")),
      category(boats.GetCell(row, "Code_categorie").toLower()),
      club(boats.GetCell(row, "Club").toLower()),
      licences(ReadLicences(code)),
      names(NameWords(boats.GetCell(row, "Bateau"))),
      type(ReadType(boats, row))
{}

bool Boat::HasLicencesOf(const Boat& other) const
{
    return !licences.isEmpty() && licences == other.licences &&
           (type == other.type || type.isEmpty() || other.type.isEmpty());
}

bool Boat::HasNameOf(const Boat& other) const
{
    const bool isNamed = !names.isEmpty() || licences == other.licences;
    return (licences.isEmpty() || other.licences.isEmpty()) && isNamed && names == other.names &&
           category == other.category;
}

}

// Among namesakes it is the one of the same club, and who had no licence either. Two boats of a race are never one.
static int FindBest(const std::vector<Boat>& known, const Boat& boat, bool (Boat::*isSame)(const Boat&) const,
    const std::vector<int>& taken)
{
    const auto likeness = [&](int i) {
        const Boat& other = known[size_t(i)];
        return std::tuple(other.club == boat.club, other.licences == boat.licences, other.code == boat.code);
    };
    int best = -1;
    for (int i = 0; i < int(known.size()); ++i)
        if ((boat.*isSame)(known[size_t(i)]) && !std::ranges::count(taken, i) &&
            (best < 0 || likeness(i) > likeness(best)))
            best = i;
    return best;
}

std::optional<QStringList> FindInChallenge(const CSqlTableChrono& results, int challenge)
{
    CBase& base = *results.base;
    const auto there = base.driver.SelectTable(
        "Select Code_coureur, Bateau, Club, Code_categorie, Code_embarcation From Resultat Where Code_evenement = " +
        QString::number(challenge));
    if (!there) return {};
    std::vector<Boat> known, boats;
    for (int row = 0; row < there->GetNbRows(); ++row) known.emplace_back(*there, row);
    for (int row = 0; row < results.GetNbRows(); ++row) boats.emplace_back(results, row);

    std::vector<int> found(boats.size(), -1);
    for (const auto isSame : {&Boat::HasLicencesOf, &Boat::HasNameOf})
        for (size_t row = 0; row < boats.size(); ++row)
            if (found[row] < 0) found[row] = FindBest(known, boats[row], isSame, found);

    QSet<QString> given;
    for (const Boat& boat : known) given << boat.code;
    int lastExternal = base.GetMaxExtNumber(challenge);
    const auto giveCode = [&](const Boat& boat) {
        const QString typed = boat.type + boat.licences.join(""); // in a canoe, who was there in a kayak
        QString code = boat.code;
        if (given.contains(code) && !boat.licences.isEmpty()) code = typed;
        if (given.contains(code)) code = "EXT" + QString::number(++lastExternal);
        given << code;
        return code;
    };
    QStringList codes;
    for (size_t row = 0; row < boats.size(); ++row) {
        const Boat* same = found[row] < 0 ? nullptr : &known[size_t(found[row])];
        const bool isNew = !same || (same->licences.isEmpty() && !boats[row].licences.isEmpty());
        codes << (isNew ? giveCode(boats[row]) : same->code);
        if (same && isNew && !RenameBoat(base, challenge, same->code, codes.back())) return {};
    }
    return codes;
}
