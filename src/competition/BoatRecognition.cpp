#include "competition/BoatRecognition.h"
#include "competition/Registration.h"
#include "core/Text.h"
#include <algorithm>
#include <QRegularExpression>

QStringList ReadLicences(const QString& code)
{
    constexpr int digits = 6;
    if (code.startsWith("EXT")) return {};
    if (const QString number = code.mid(code.startsWith("TMP") ? 3 : 0); IsNumber(number))
        return {number.rightJustified(digits, '0')};
    QStringList licences;
    for (QString rest = code; rest.size() > digits && IsNumber(rest.right(digits)); rest.chop(digits))
        licences << rest.right(digits);
    licences.sort();
    return licences.isEmpty() ? QStringList(code) : licences;
}

static QString ReadNumber(const QString& code)
{
    const QString text = QString(code).remove(' ').toUpper();
    const QStringList licences = ReadLicences(text);
    return licences.isEmpty() ? text : licences.join("");
}

static QString ReadType(const CSqlRecord& boat)
{
    static const QRegularExpression type("^[CK]\\d[DHM]?");
    for (const char* column : {"Code_embarcation", "Code_categorie", "Code_coureur"})
        if (const auto found = type.match(boat.GetString(column).toUpper()); found.hasMatch()) return found.captured();
    return {};
}

BoatIdentity::BoatIdentity(const CSqlRecord& boat)
    : code(boat.GetString("Code_coureur")),
      name(boat.GetString("Bateau")),
      category(boat.GetString("Code_categorie")),
      club(boat.GetString("Club")),
      number(ReadNumber(code)),
      type(ReadType(boat)),
      crew(NameWords(name))
{}

bool BoatIdentity::IsOfOtherType(const BoatIdentity& other) const
{
    return !type.isEmpty() && !other.type.isEmpty() && type.left(2) != other.type.left(2);
}

BoatMatch FindBoat(const std::vector<BoatIdentity>& boats, const BoatIdentity& line)
{
    const auto mayBe = [](const QString& a, const QString& b) {
        return a.isEmpty() || b.isEmpty() || a.compare(b, Qt::CaseInsensitive) == 0;
    };
    const auto hasNumber = [&](const BoatIdentity& boat) {
        return !line.number.isEmpty() && boat.number == line.number;
    };
    const auto isCrew = [&](const BoatIdentity& boat) { return !line.crew.isEmpty() && boat.crew == line.crew; };
    const auto isUnnamed = [&](const BoatIdentity& boat) { return line.crew.isEmpty() || boat.crew.isEmpty(); };
    const auto isLike = [&](const BoatIdentity& boat) { // an age may be corrected
        const bool areTyped = !boat.type.isEmpty() && !line.type.isEmpty();
        return isCrew(boat) && (areTyped ? !boat.IsOfOtherType(line) : mayBe(boat.category, line.category));
    };
    const auto isTypedOtherwise = [&](const BoatIdentity& boat) { // in its columns: a code alone is that of its boat
        return !line.code.startsWith(line.type) && boat.IsOfOtherType(line);
    };
    const struct {
        BoatMatch::Kind kind;
        std::function<bool(const BoatIdentity& boat)> fits;
    } rules[] = {
        {BoatMatch::Same,
            [&](auto& boat) {
                return boat.code == line.code && (isCrew(boat) || isUnnamed(boat)) && !isTypedOtherwise(boat);
            }},
        {BoatMatch::Same, [&](auto& boat) { return hasNumber(boat) && isCrew(boat) && !boat.IsOfOtherType(line); }},
        {BoatMatch::Same, [&](auto& boat) { return hasNumber(boat) && isUnnamed(boat) && !boat.IsOfOtherType(line); }},
        {BoatMatch::OtherNumber, [&](auto& boat) { return isLike(boat) && mayBe(boat.club, line.club); }},
        {BoatMatch::OtherNumber, isLike},
        {BoatMatch::OtherName, [&](auto& boat) { return hasNumber(boat) && !boat.IsOfOtherType(line); }},
        {BoatMatch::OtherType, [&](auto& boat) { return hasNumber(boat) && isCrew(boat); }},
    };
    for (const auto& [kind, fits] : rules) {
        BoatMatch match{kind, {}};
        for (int boat = 0; boat < int(boats.size()); ++boat)
            if (fits(boats[size_t(boat)])) match.boats.push_back(boat);
        if (!match.boats.empty()) return match;
    }
    return {};
}

QString NameBoth(const BoatIdentity& boat, const BoatIdentity& line)
{
    const auto both = [](const QString& a, const QString& b) { return a + " → " + b; };
    QStringList others;
    for (const auto& [a, b] : {std::pair(boat.category, line.category), {boat.club, line.club}})
        if (!a.isEmpty() && !b.isEmpty() && a.compare(b, Qt::CaseInsensitive)) others << both(a, b);
    return (boat.crew == line.crew ? boat.name : both(boat.name, line.name)) +
           (others.isEmpty() ? QString() : " (" + others.join(", ") + ")");
}
