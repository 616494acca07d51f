#include "competition/BoatRecognition.h"
#include "competition/Registration.h"
#include "core/Text.h"
#include <algorithm>
#include <QRegularExpression>
#include <set>

QStringList ReadLicences(const QString& code)
{
    constexpr int digits = 6;
    static const QRegularExpression digit("\\d"), blanks("[\\s.]"), between("[/,;&+]|(?<=\\d)(-|ET)(?=\\d)");
    const QString text = QString(code).remove(blanks).toUpper();
    if (text.startsWith("EXT") || !text.contains(digit)) return {};
    QStringList licences;
    for (const QString& each : text.split(between, Qt::SkipEmptyParts)) {
        QString rest = each.mid(each.startsWith("TMP") ? 3 : 0);
        const qsizetype nbBefore = licences.size();
        for (; rest.size() > digits && IsNumber(rest.right(digits)); rest.chop(digits)) licences << rest.right(digits);
        if (IsNumber(rest)) licences << rest.rightJustified(digits, '0');
        else if (licences.size() == nbBefore) licences << each; // of another federation
    }
    licences.sort();
    return licences;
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
      age(boat.GetString("Code_age")),
      club(boat.GetString("Club")),
      bib(boat.GetLong("Dossard")),
      licences(ReadLicences(code)),
      number(licences.isEmpty() ? QString(code).remove(' ').toUpper() : licences.join("")),
      type(ReadType(boat)),
      crew(NameWords(name))
{}

bool BoatIdentity::IsOfOtherType(const BoatIdentity& other) const
{
    return !type.isEmpty() && !other.type.isEmpty() && type.left(2) != other.type.left(2);
}

bool BoatIdentity::HasOtherLicences(const BoatIdentity& other) const
{
    return !std::ranges::includes(licences, other.licences) && !std::ranges::includes(other.licences, licences);
}

std::vector<BoatIdentity> ReadBoats(const CSqlTable& boats)
{
    std::vector<BoatIdentity> read;
    CSqlRecord boat = boats.GetRecord();
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        boats.CopyRowToRecord(row, boat);
        read.emplace_back(boat);
    }
    return read;
}

static QStringList KeysOf(const BoatIdentity& boat)
{
    QStringList keys{boat.number, boat.crew.join(' ')};
    keys.removeAll({});
    return keys;
}

BoatIndex::BoatIndex(const std::vector<BoatIdentity>& all)
{
    for (size_t boat = 0; boat < all.size(); ++boat) Add(all[boat], boat);
}

void BoatIndex::Add(const BoatIdentity& boat, size_t place)
{
    for (const QString& key : KeysOf(boat)) boats.insert(key, place);
}

std::vector<size_t> BoatIndex::Find(const BoatIdentity& boat) const
{
    std::set<size_t> found;
    for (const QString& key : KeysOf(boat))
        for (auto [each, end] = boats.equal_range(key); each != end; ++each) found.insert(*each);
    return {found.begin(), found.end()};
}

using Fits = bool (*)(const BoatIdentity& boat, const BoatIdentity& line);

bool IsAlike(const QString& a, const QString& b) { return BareCode(a) == BareCode(b); }

bool Differ(const QString& a, const QString& b) { return !a.isEmpty() && !b.isEmpty() && !IsAlike(a, b); }

static bool HaveTwoLicences(const BoatIdentity& a, const BoatIdentity& b)
{
    return IsNumber(a.number) && IsNumber(b.number) && a.HasOtherLicences(b);
}

static bool IsCrew(const BoatIdentity& boat, const BoatIdentity& line)
{
    return !line.crew.isEmpty() && boat.crew == line.crew;
}

static bool MayBeCrew(const BoatIdentity& boat, const BoatIdentity& line)
{
    return line.crew.isEmpty() || boat.crew.isEmpty() || boat.crew == line.crew;
}

static bool HasCode(const BoatIdentity& boat, const BoatIdentity& line)
{
    // A copied line keeps its code, but its columns may say another type.
    const bool isTypedOtherwise = !line.code.startsWith(line.type) && boat.IsOfOtherType(line);
    return boat.code == line.code && MayBeCrew(boat, line) && !isTypedOtherwise;
}

static bool HasNumber(const BoatIdentity& boat, const BoatIdentity& line)
{
    return !line.number.isEmpty() && boat.number == line.number && !boat.IsOfOtherType(line);
}

static bool HasNumberAndCrew(const BoatIdentity& boat, const BoatIdentity& line)
{
    return HasNumber(boat, line) && MayBeCrew(boat, line);
}

// Of the same age, a boat may have been moved to another category.
static bool DifferInCategory(const BoatIdentity& a, const BoatIdentity& b)
{
    return a.age.isEmpty() || b.age.isEmpty() ? Differ(a.category, b.category) : a.age != b.age;
}

static bool IsNobodyElse(const BoatIdentity& boat, const BoatIdentity& line)
{
    return IsCrew(boat, line) && !boat.IsOfOtherType(line) && !HaveTwoLicences(boat, line) &&
           !DifferInCategory(boat, line) && !Differ(boat.club, line.club);
}

static bool IsAllTheSame(const BoatIdentity& boat, const BoatIdentity& line)
{
    return IsNobodyElse(boat, line) && IsAlike(boat.category, line.category) && boat.age == line.age &&
           IsAlike(boat.club, line.club);
}

static bool IsNamesake(const BoatIdentity& boat, const BoatIdentity& line) // a category may be corrected
{
    return IsCrew(boat, line) && !boat.IsOfOtherType(line) &&
           !(HaveTwoLicences(boat, line) && Differ(boat.club, line.club));
}

static bool IsNamesakeOfClub(const BoatIdentity& boat, const BoatIdentity& line)
{
    return IsNamesake(boat, line) && !Differ(boat.club, line.club);
}

static bool IsNamesakeOfCategory(const BoatIdentity& boat, const BoatIdentity& line)
{
    return IsNamesake(boat, line) && !DifferInCategory(boat, line);
}

// For a line of nobody who is there.
static BoatMatch FindTwin(
    const std::vector<BoatMatch>& matches, const std::vector<BoatIdentity>& lines, const BoatIndex& index, size_t line)
{
    const std::vector<size_t> alike = index.Find(lines[line]);
    for (const Fits fits : {HasNumberAndCrew, IsNobodyElse})
        for (const size_t earlier : alike)
            if (earlier < line && matches[earlier].kind != BoatMatch::Unknown && fits(lines[earlier], lines[line]))
                return {fits == IsNobodyElse ? BoatMatch::New : BoatMatch::Same, -1, int(earlier)};
    const bool isNumberAlone = lines[line].crew.isEmpty() && !lines[line].code.isEmpty();
    return {isNumberAlone ? BoatMatch::Unknown : BoatMatch::New};
}

std::vector<BoatMatch> FindBoats(const std::vector<BoatIdentity>& boats, const std::vector<BoatIdentity>& lines)
{
    std::vector<BoatMatch> matches(lines.size());
    std::vector<bool> isTaken(boats.size());
    const BoatIndex index(boats), indexOfLines(lines);
    std::vector<std::vector<size_t>> alike; // for each line
    for (const BoatIdentity& line : lines) alike.push_back(index.Find(line));
    const auto match = [&](BoatMatch::Kind kind, Fits fits, bool byNumber = false) {
        for (size_t line = 0; line < lines.size(); ++line) {
            BoatMatch& found = matches[line];
            if (found.kind != BoatMatch::New || found.twin >= 0) continue;
            for (const size_t boat : alike[line]) {
                if ((isTaken[boat] && !byNumber) || !fits(boats[boat], lines[line])) continue;
                if (found.boat < 0) found = {kind, int(boat)};
                else if (kind == BoatMatch::Same && (byNumber || !IsAllTheSame(boats[size_t(found.boat)], boats[boat])))
                    found.kind = BoatMatch::Unknown;
            }
            if (found.kind == kind) isTaken[size_t(found.boat)] = true;
        }
    };
    for (const Fits fits : {HasCode, HasNumberAndCrew}) match(BoatMatch::Same, fits, true);
    for (const Fits fits : {IsAllTheSame, IsNobodyElse}) match(BoatMatch::Same, fits);
    for (size_t line = 0; line < lines.size(); ++line)
        if (matches[line].kind == BoatMatch::New) matches[line] = FindTwin(matches, lines, indexOfLines, line);
    for (const Fits fits : {IsNamesakeOfClub, IsNamesakeOfCategory, IsNamesake, HasNumber})
        match(BoatMatch::Alike, fits);
    match(
        BoatMatch::OtherType,
        [](auto& boat, auto& line) { return boat.number == line.number && IsCrew(boat, line); },
        true);
    return matches;
}

QString NameBoth(const BoatIdentity& boat, const BoatIdentity& line)
{
    const auto both = [](const QString& a, const QString& b) { return a + " → " + b; };
    QStringList others;
    const auto add = [&](const QString& a, const QString& b) {
        if (Differ(a, b)) others << both(a, b);
    };
    add(boat.category, line.category);
    if (others.isEmpty()) add(boat.age, line.age);
    add(boat.club, line.club);
    if (HaveTwoLicences(boat, line)) add(boat.licences.join(" / "), line.licences.join(" / "));
    return (boat.crew == line.crew ? boat.name : both(boat.name, line.name)) +
           (others.isEmpty() ? QString() : " (" + others.join(", ") + ")");
}
