#include "competition/ChallengeBoats.h"
#include "competition/BoatRecognition.h"
#include "competition/Deletion.h"
#include "competition/PastedSheet.h"
#include "core/Text.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <ranges>

// Misspelt names and other first names leave a word that begins alike.
static bool MayBeNamedAlike(const QStringList& a, const QStringList& b)
{
    const auto beginAlike = [](const QString& one, const QString& other) {
        const qsizetype letters = std::min({one.size(), other.size(), qsizetype(3)});
        return one.left(letters) == other.left(letters);
    };
    return a.isEmpty() || b.isEmpty() || std::ranges::any_of(a, [&](const QString& one) {
        return std::ranges::any_of(b, [&](const QString& other) { return beginAlike(one, other); });
    });
}

enum class Craft { Unknown, Kayak, Canoe, Board, Raft, Pirogue };

// A category has ten letters: "Canoë et K".
static Craft CraftOf(const BoatIdentity& boat)
{
    static const std::pair<QRegularExpression, Craft> words[] = {
        {QRegularExpression("\\b(sup(?!er)|paddle)"), Craft::Board}, // for which the lists have no type
        {QRegularExpression("\\braft"), Craft::Raft},
        {QRegularExpression("\\bpirogue"), Craft::Pirogue},
        {QRegularExpression("^k|kayak"), Craft::Kayak},
        {QRegularExpression("^c[12]|canoe(?!.*k)"), Craft::Canoe}};
    const QString told = PlainLetters(boat.type + ' ' + boat.category);
    const auto word = std::ranges::find_if(words, [&](const auto& each) { return told.contains(each.first); });
    return word == std::end(words) ? Craft::Unknown : word->second;
}

static Craft LikelyCraftOf(const BoatIdentity& boat) // who tells none is most often in a kayak, and a crew in a canoe
{
    return std::max(CraftOf(boat), CountPaddlers(boat.name) < 2 ? Craft::Kayak : Craft::Canoe);
}

// Who names no craft is in none that his race names: beside "C1H" and "SUP", "U15 H" is neither. But where one is "K1H",
// another may have forgotten his "C1H".
static void TellApart(std::vector<BoatIdentity>& boats, const QHash<QString, int>& races = {})
{
    const auto isAlone = [](const BoatIdentity& boat) { return CountPaddlers(boat.name) < 2; };
    auto alone = boats | std::views::filter(isAlone);
    QHash<int, QSet<int>> named; // crafts, by race
    for (const BoatIdentity& boat : alone)
        if (const Craft craft = CraftOf(boat); craft > Craft::Kayak) named[races.value(boat.code)] << int(craft);
    for (const BoatIdentity& boat : alone)
        if (boat.type.startsWith('K')) named.remove(races.value(boat.code));
    for (BoatIdentity& boat : alone)
        if (CraftOf(boat) == Craft::Unknown) boat.others = named.value(races.value(boat.code));
}

static bool IsOfOtherCraft(const BoatIdentity& a, const BoatIdentity& b)
{
    const Craft one = CraftOf(a), other = CraftOf(b);
    return a.IsOfOtherType(b) || (one != other && one != Craft::Unknown && other != Craft::Unknown) ||
           a.others.contains(int(other)) || b.others.contains(int(one));
}

using IsSame = bool (*)(const BoatIdentity& a, const BoatIdentity& b);

static bool HaveSameNumber(const BoatIdentity& a, const BoatIdentity& b)
{
    return !a.code.startsWith("EXT") && a.number == b.number && !IsOfOtherCraft(a, b) &&
           MayBeNamedAlike(a.crew, b.crew);
}

static bool HaveSameNames(const BoatIdentity& a, const BoatIdentity& b) // one lacks licences
{
    const bool isNamed = !a.crew.isEmpty() || a.licences == b.licences;
    return !a.HasOtherLicences(b) && isNamed && a.crew == b.crew && !a.IsOfOtherType(b) &&
           IsAlike(a.category, b.category);
}

static bool IsNamesake(const BoatIdentity& a, const BoatIdentity& b)
{
    return !a.crew.isEmpty() && a.crew == b.crew && !IsOfOtherCraft(a, b);
}

static bool MayBeSame(const BoatIdentity& a, const BoatIdentity& b) // in another category by now
{
    static const QRegularExpression team("^E(K[HD]|C[12])"); // often called after its club, as the others there
    const bool isOtherTeam = a.category.contains(team) && a.category.left(3) != b.category.left(3);
    return IsNamesake(a, b) && !a.HasOtherLicences(b) && !isOtherTeam;
}

static bool MayBeSameCraft(const BoatIdentity& a, const BoatIdentity& b)
{
    return MayBeSame(a, b) && LikelyCraftOf(a) == LikelyCraftOf(b);
}

// Such as father and son.
static bool HasTwo(const std::vector<BoatIdentity>& race, const BoatIdentity& boat)
{
    return std::ranges::count_if(race, [&](const BoatIdentity& other) { return IsNamesake(other, boat); }) > 1;
}

using Rounds = QHash<QString, QSet<int>>; // that each boat has raced

static bool HadTwo(
    const std::vector<BoatIdentity>& known, const BoatIndex& index, const Rounds& rounds, const BoatIdentity& boat)
{
    QHash<Craft, QSet<int>> crafts; // of which one person may race several
    for (const size_t other : index.Find(boat)) {
        if (!IsNamesake(known[other], boat)) continue;
        QSet<int>& raced = crafts[LikelyCraftOf(known[other])];
        const QSet<int> its = rounds.value(known[other].code);
        if (raced.intersects(its)) return true;
        raced |= its;
    }
    return false;
}

// Among namesakes it is the one of the same club, and who had no licence either.
static int FindBest(const std::vector<BoatIdentity>& known, const BoatIndex& index, const BoatIdentity& boat,
    IsSame isSame, const std::function<bool(int)>& mayBe)
{
    const auto likeness = [&](int i) {
        const BoatIdentity& other = known[size_t(i)];
        return std::tuple(other.type.left(2) == boat.type.left(2),
            LikelyCraftOf(other) == LikelyCraftOf(boat),
            IsAlike(other.club, boat.club),
            other.licences == boat.licences,
            other.code == boat.code);
    };
    int best = -1;
    for (const size_t i : index.Find(boat))
        if (isSame(known[i], boat) && mayBe(int(i)) && (best < 0 || likeness(int(i)) > likeness(best))) best = int(i);
    return best;
}

static std::unique_ptr<CSqlTable> LoadBoats(CBase& base, int challenge)
{
    return base.driver.SelectTable("Select * From Resultat Where Code_evenement = " + QString::number(challenge));
}

// In the order of their dates.
static std::unique_ptr<CSqlTable> LoadRuns(CBase& base, int challenge)
{
    return base.driver.SelectTable(
        QString("Select m.Code_coureur, e.Id From Resultat_Manche m, Epreuve e Where m.Code_evenement = %1 And "
                "e.Id_evenement = %1 And e.Id = m.Code_manche Order By e.Date_epreuve, e.Id")
            .arg(challenge));
}

// Each beside those whose latest round was the same, if it has raced any.
static std::vector<BoatIdentity> ReadKnown(const CSqlTable& boats, const CSqlTable& runs)
{
    QHash<QString, int> latest;
    for (int row = 0; row < runs.GetNbRows(); ++row) latest[runs.GetCell(row, 0)] = runs.GetCellInt(row, 1);
    std::vector<BoatIdentity> known = ReadBoats(boats);
    TellApart(known, latest);
    for (BoatIdentity& boat : known)
        if (!latest.contains(boat.code)) boat.others.clear();
    return known;
}

static Rounds ReadRounds(const CSqlTable& runs)
{
    Rounds rounds;
    for (int row = 0; row < runs.GetNbRows(); ++row) rounds[runs.GetCell(row, 0)] << runs.GetCellInt(row, 1);
    return rounds;
}

// Which of those that are known each boat is. The same names are one person, unless they may mean two.
static std::vector<int> FindSame(const std::vector<BoatIdentity>& known, const BoatIndex& index,
    const std::vector<BoatIdentity>& boats, const std::function<bool(const BoatIdentity&)>& mayBeTwo)
{
    std::vector<int> found(boats.size(), -1);
    const auto isFree = [&](int boat) { return !std::ranges::count(found, boat); }; // two boats of a race are never one
    for (const IsSame isSame : {HaveSameNumber, HaveSameNames, MayBeSameCraft, MayBeSame})
        for (size_t row = 0; row < boats.size(); ++row)
            if (found[row] < 0 && (isSame == HaveSameNumber || isSame == HaveSameNames || !mayBeTwo(boats[row])))
                found[row] = FindBest(known, index, boats[row], isSame, isFree);
    return found;
}

std::vector<int> FindInRace(const CSqlTable& boats, const CSqlTable& race)
{
    const std::vector<BoatIdentity> known = ReadBoats(race);
    return FindSame(
        known, BoatIndex(known), ReadBoats(boats), [&](const BoatIdentity& boat) { return HasTwo(known, boat); });
}

std::optional<QStringList> FindInChallenge(const CSqlTableChrono& results, int challenge)
{
    CBase& base = *results.base;
    const auto there = LoadBoats(base, challenge), runs = LoadRuns(base, challenge);
    if (!there || !runs) return {};
    const std::vector<BoatIdentity> known = ReadKnown(*there, *runs);
    std::vector<BoatIdentity> boats = ReadBoats(results);
    TellApart(boats);
    const BoatIndex index(known);
    const Rounds rounds = ReadRounds(*runs);
    const std::vector<int> found = FindSame(known, index, boats, [&](const BoatIdentity& boat) {
        return HasTwo(boats, boat) || HadTwo(known, index, rounds, boat);
    });

    QSet<QString> given;
    for (const BoatIdentity& boat : known) given << boat.code;
    int lastExternal = base.GetMaxExtNumber(challenge);
    const auto giveCode = [&](const BoatIdentity& boat) {
        QString code = boat.code;
        if (given.contains(code) && !boat.licences.isEmpty()) // in a canoe, who was there in a kayak
            code = boat.type.left(2) + boat.number;
        while (given.contains(code)) code = "EXT" + QString::number(++lastExternal);
        given << code;
        return code;
    };
    QStringList codes;
    for (size_t row = 0; row < boats.size(); ++row) {
        const BoatIdentity* same = found[row] < 0 ? nullptr : &known[size_t(found[row])];
        const bool isNew = !same || same->licences.size() < boats[row].licences.size();
        codes << (isNew ? giveCode(boats[row]) : same->code);
        if (same && isNew && !RenameBoat(base, challenge, same->code, codes.back())) return {};
    }
    return codes;
}

// ---- What was two boats

// What the later one is registered with stands, but for what was entered here for the earlier one alone.
static bool Join(CBase& base, int challenge, const QString& earlier, const QString& later, const QString& code)
{
    const auto registration = [&](const QString& boat) {
        return QString(" Where Code_evenement = %1 And Code_coureur = ").arg(challenge) + SqlText(boat);
    };
    for (const QString column : {"Equipe", "Critere"}) {
        const QString entered = base.driver.SelectString("Select " + column + " From Resultat" + registration(earlier));
        if (!entered.isEmpty() && !base.driver.Execute("Update Resultat Set " + column + " = " + SqlText(entered) +
                                                       registration(later) + " And Coalesce(" + column + ", '') = ''"))
            return false;
    }
    return base.DeleteCoureurRows("Resultat", challenge, earlier) &&
           base.DeleteCoureurRows("Resultat_Equipe", challenge, earlier) &&
           RenameBoat(base, challenge, earlier, later) && (later == code || RenameBoat(base, challenge, later, code));
}

bool JoinSameBoats(CBase& base, int challenge)
{
    const auto there = LoadBoats(base, challenge), runs = LoadRuns(base, challenge);
    if (!there || !runs) return false;
    const std::vector<BoatIdentity> boats = ReadBoats(*there);
    const BoatIndex index(boats);
    const Rounds rounds = ReadRounds(*runs);
    QHash<QString, int> latest;
    for (int row = 0; row < runs->GetNbRows(); ++row) latest[runs->GetCell(row, 0)] = row;
    QSet<QString> joined; // the next look tells whether they are a third one too
    for (const BoatIdentity& boat : boats) {
        if (joined.contains(boat.code)) continue;
        const QSet<int> its = rounds.value(boat.code);
        const auto neverMet = [&](int other) {
            const QSet<int> others = rounds.value(boats[size_t(other)].code);
            return !its.isEmpty() && !others.isEmpty() && !its.intersects(others) &&
                   LikelyCraftOf(boats[size_t(other)]) == LikelyCraftOf(boat);
        };
        for (const IsSame isSame : {HaveSameNumber, HaveSameNames, MayBeSame}) {
            if (isSame == MayBeSame && HadTwo(boats, index, rounds, boat)) break;
            const int same = FindBest(boats, index, boat, isSame, neverMet);
            if (same < 0) continue;
            const QString other = boats[size_t(same)].code, code = boat.licences.isEmpty() ? other : boat.code;
            if (joined.contains(other)) break;
            const bool isLater = latest[boat.code] > latest[other];
            if (!Join(base, challenge, isLater ? other : boat.code, isLater ? boat.code : other, code)) return false;
            joined << boat.code << other;
            break;
        }
    }
    return joined.isEmpty() || JoinSameBoats(base, challenge);
}
