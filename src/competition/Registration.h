#pragma once
#include "results/BoatCategories.h"

/// Registering boats in the current competition, from the federation's lists or by hand.

/// What is known of the boats looked for; empty fields do not matter. Texts may be beginnings, but for the club's number.
struct BoatSearch {
    QString licence, name, firstName, boatType, division, clubNumber, club;
};
/// The boats of the lists: the columns of Liste_Bateaux, then "Bateau", the names of the crew, and "flagAdd", for the
/// window to mark those that it registered. Boats of a licence that was typed whole come first, the others by their
/// numbers; a long list can come in pieces, each after the last number of the one before.
std::unique_ptr<CSqlTable> SearchBoats(
    CBase& base, const BoatSearch& search, int most = 1000000, const QString& after = {});
std::unique_ptr<CSqlTable> MakeFoundTable(CBase& base); // without boats

/// Registers a boat found that way, with its crew. A boat that is registered already keeps its bib and all else that the
/// lists do not know. Without a category it takes the one that it had in the round before, else that of its type
/// and age.
bool RegisterListedBoat(CBase& base, const CSqlRecord& listed, const QString& category);

/// The same for several rows of what was found, all or none.
bool RegisterListedBoats(CBase& base, CSqlTable& found, const std::vector<int>& rows, const QString& category);

/// The rows of those that are registered already; of those that the category is not for; and of those that are registered
/// under another code, as one that was pasted without a licence, in the category that they would get.
std::vector<int> FindRegistered(CBase& base, const CSqlTable& found, const std::vector<int>& rows);
std::vector<int> FindOfOtherType(
    const CBase& base, const CSqlTable& found, const std::vector<int>& rows, const QString& category);
std::vector<int> FindNamesakes(CBase& base, CSqlTable& found, const std::vector<int>& rows, const QString& category);

/// Who fits a member of a crew as far as he is known: by his licence, or else by how his name, first name, club and
/// committees begin. The columns are those of Liste_Coureur that tell people apart.
std::unique_ptr<CSqlTable> SearchLicensees(CBase& base, const CSqlRecord& member);
void TakeLicensee(const CSqlRecord& licensee, CSqlRecord& member);
QStringList NameWords(const QString& name); // the same for one person, in any order, with or without accents
bool IsSamePerson(const QString& a, const QString& b);

CSqlTable ReadListedCrew(CBase& base, const QString& code);        // empty when the lists do not know the boat
void TakeSexAndYear(CSqlRecord& boat, const CSqlTable& crew);      // of the first member; no sex for a mixed crew
bool StoreCrew(CBase& base, CSqlTable& crew, const QString& code); // in place of the one that this boat has

/// Changes registered boats, all or none. Each comes as the database has it by now, for another station may give out bibs
/// meanwhile; `change` answers false for one that stays as it is. New categories keep the start times of the former ones.
bool ChangeBoats(CBase& base, const QStringList& codes, const std::function<bool(CSqlRecord& boat)>& change);
bool SetColumn(CBase& base, const QStringList& codes, const QString& column, const QString& text);

/// Gives boats the category of their type and, where the competition asks for it, their age. One that lacks them keeps its
/// own.
struct Derivation {
    int changed = 0, unable = 0, chosen = 0, same = 0; // each boat is counted once
    QString Describe() const;                          // for the user
};
std::optional<Derivation> DeriveCategories(CBase& base, const QStringList& codes);
/// The same for every boat that had got its category so, while the competition had another Type_categorie_course.
std::optional<Derivation> FollowCategoryMode(CBase& base, int formerMode);
void FollowTypeAndAge(CBase& base, const CSqlRecord& before, CSqlRecord& boat); // of a boat that got others

/// Where a new boat belongs: to K1HS if that races, else to K1H or K1HS as most boats of its type do. Type_categorie_course
/// decides between as many, and where there is but one. Empty where each has the user's own.
QString UsualCategory(CBase& base, const QString& type, const QString& age);
bool NeedsAge(CBase& base, const CSqlRecord& boat); // as that says, or as most boats of its type race by age

/// A code of the column Code_categorie, Code_embarcation or Code_age as the reference table spells it, or a category as
/// boats have it already: "k1 d" is K1D.
QString KnownSpelling(CBase& base, const QString& column, const QString& typed);
QStringList ListKnownCategories(CBase& base); // those two kinds
CSqlTable LoadCategories(CBase& base);        // the same, to choose from: a race's own ones follow the list

/// Loisir: in no list, after no type of the lists, and not after that of the boat, which may be a plain K1.
bool IsOwnCategory(const CBase& base, const QString& category, const QString& type);

/// What a registered boat takes from the federation's lists: from its own row there, or its club from one of its crew.
void TakeListedBoat(CBase& base, const CSqlRecord& listed, CSqlRecord& boat);
void TakeRanking(const CSqlRecord& listed, CSqlRecord& boat); // its division and points
void TakePlaces(const CSqlRecord& from, CSqlRecord& to);

/// What the registration desk shows: the clubs of the federation; its boats by their codes; the categories that they have;
/// the boats of one of those, or of all.
CSqlTable LoadClubs(CBase& base);
QStringList ListBoats(CBase& base);
QStringList ListCategories(CBase& base);
void LoadRegistered(CBase& base, const QString& category, CSqlTable& boats);

/// Sets Reserve of every boat: 1 a medical certificate is missing, 2 a paddle level, 3 both.
bool FlagProblems(CBase& base);

QString WeakestDivision(const CSqlTable& boats); // with the fewest boats; empty with less than two divisions
