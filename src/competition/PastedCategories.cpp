#include "competition/PastedCategories.h"
#include "competition/Registration.h"
#include <algorithm>

PastedCategories::PastedCategories(CBase& base, const std::vector<Target>& targets)
    : base(base), categories(LoadCategories(base))
{
    for (const Target& target : targets) pasted << target.column;
    for (const char* name : {"Categorie", "Embarcation", "Age"})
        for (int row = ListOf(name).GetNbRows() - 1; row >= 0; --row) // the first one counts
            rowsByName[{name, BareCode(ListOf(name).GetCell(row, "Libelle"))}] = row;
}

QString PastedCategories::SpellingOf(const QString& column, const QString& text)
{
    if (!column.startsWith("Code_")) return text;
    QString& spelling = spellings[{column, BareCode(text)}];
    if (spelling.isEmpty()) spelling = KnownSpelling(base, column, text);
    return spelling;
}

static QString CodeColumn(const QString& name) { return "Code_" + name.toLower(); }

void PastedCategories::Complete(const CSqlRecord& before, CSqlRecord& boat)
{
    if (IsPasted("Sexe")) FollowSex(boat);
    KeepFullType(before, boat);
    for (const char* name : {"Categorie", "Embarcation", "Age"})
        if (!IsPasted(name)) FollowCode(before, boat, name);
        else if (!IsPasted(CodeColumn(name))) FollowName(boat, name);
    if (!Says(boat, "Code_categorie") && !Says(boat, "Categorie")) FollowType(before, boat);
    else if (!Says(boat, "Code_embarcation") && !Says(boat, "Embarcation")) FollowCategory(before, boat);
    TakeAge(before, boat, FindAge(base, AgeOfCategory(before, boat)));
    if (boat.IsNull("Code_categorie")) FollowTypeAndAge(base, before, boat); // as when it is entered by hand
}

// ---- The sex and the type

// H, G and D are M and F too, and the K1 of a woman is a K1D.
void PastedCategories::FollowSex(CSqlRecord& boat) const
{
    QString sex = boat.GetString("Sexe").toUpper();
    if (sex == "H" || sex == "G") sex = "M";
    if (sex == "D") sex = "F";
    boat.SetString("Sexe", sex);
    for (const char* column : {"Code_embarcation", "Embarcation"})
        boat.SetString(column, TypeOfSex(base, boat.GetString(column), sex));
}

// Who is known as a K1H stays one where a line says only K1.
void PastedCategories::KeepFullType(const CSqlRecord& before, CSqlRecord& boat)
{
    const QString known = before.GetString("Code_embarcation");
    for (const char* column : {"Code_embarcation", "Embarcation"})
        if (const QString said = boat.GetString(column); !said.isEmpty() && known.startsWith(said, Qt::CaseInsensitive))
            boat.SetString(column, known);
}

// ---- A code and its name

const CSqlTable& PastedCategories::ListOf(const QString& name) const
{
    return name == "Categorie" ? categories : *base.GetTable(name);
}

static int FindRow(const CSqlTable& list, const QString& code) // -1: none
{
    for (int row = 0, at = list.GetColumnIndex("Code"); row < list.GetNbRows(); ++row)
        if (!list.GetCell(row, at).compare(code, Qt::CaseInsensitive)) return row;
    return -1;
}

// A name that was not pasted stays as long as its code does.
void PastedCategories::FollowCode(const CSqlRecord& before, CSqlRecord& boat, const QString& name) const
{
    const QString code = boat.GetString(CodeColumn(name));
    if (code == before.GetString(CodeColumn(name))) return;
    const int row = FindRow(ListOf(name), code);
    boat.SetString(name, row < 0 ? QString() : ListOf(name).GetCell(row, "Libelle")); // row -1 holds the title
}

// Clubs have categories of their own, and types such as a plain C2, but the ages are those of the list.
static bool MayBeNew(const QString& column, const QString& code)
{
    return column == "Code_categorie" || (column == "Code_embarcation" && IsTypeCode(code));
}

// Under the title of the names a sheet may have the codes.
void PastedCategories::FollowName(CSqlRecord& boat, const QString& name)
{
    const QString column = CodeColumn(name), text = boat.GetString(name);
    if (text.isEmpty()) return;
    const QString code = SpellingOf(column, text);
    const CSqlTable& list = ListOf(name);
    const int row = std::max(rowsByName.value({name, BareCode(text)}, -1), FindRow(list, code));
    if (row >= 0) {
        boat.SetString(column, list.GetCell(row, "Code"));
        if (const QString known = list.GetCell(row, "Libelle"); !known.isEmpty()) boat.SetString(name, known);
    } else if (MayBeNew(column, code) && !IsCut(boat[column], code)) boat.SetString(column, code);
}

// ---- The category that comes from the type and the age

// A category that is made of the type is corrected with it: K1HS becomes K1DS.
void PastedCategories::FollowType(const CSqlRecord& before, CSqlRecord& boat) const
{
    const QString former = before.GetString("Code_embarcation"), type = boat.GetString("Code_embarcation"),
                  category = before.GetString("Code_categorie");
    if (former.isEmpty() || type.isEmpty() || type == former || !IsOfType(base, category, former)) return;
    boat.SetString("Code_categorie", type + category.mid(former.size()));
    boat.SetString("Categorie", base.GetCategorieLibelle(boat.GetString("Code_categorie")));
}

// And a type with its category, where the sheet has no types.
void PastedCategories::FollowCategory(const CSqlRecord& before, CSqlRecord& boat) const
{
    const QString former = before.GetString("Code_embarcation"),
                  type = TypeOfCategory(base, boat.GetString("Code_categorie"));
    if (former.isEmpty() || type.isEmpty() || !IsOfType(base, before.GetString("Code_categorie"), former)) return;
    boat.SetString("Code_embarcation", type);
    boat.SetString("Embarcation", base.GetEmbarcationLibelle(type));
}

// What the line says of the age that gives the boat its category; empty where the category does not come from one.
QString PastedCategories::AgeOfCategory(const CSqlRecord& before, const CSqlRecord& boat) const
{
    if (IsPasted("Code_categorie") || IsPasted("Categorie")) return AgeInsteadOfCategory(boat);
    const bool isTold = IsPasted("Code_age") || IsPasted("Age"),
               isOwn = IsOwnCategory(base, before.GetString("Code_categorie"), before.GetString("Code_embarcation"));
    return isTold && !isOwn ? boat.GetString("Code_age") : QString();
}

// "Senior" beside K1H is no category but an age.
QString PastedCategories::AgeInsteadOfCategory(const CSqlRecord& boat) const
{
    const bool hasCode = IsPasted("Code_categorie"), hasBoth = hasCode && IsPasted("Categorie");
    // A list that has the codes of its ages as well, as those of this program do, means its categories as they stand.
    if (hasBoth || IsPasted("Code_age") || !IsFullType(boat.GetString("Code_embarcation"))) return {};
    return boat.GetString(hasCode ? "Code_categorie" : "Categorie");
}

// Where the sheet tells no sex, K1 is no type of the lists, and says less than "Senior", which stays.
bool PastedCategories::IsFullType(const QString& type) const
{
    return IsPasted("Sexe") || type.isEmpty() || type.back().isLetter() ||
           ListCodes(*base.GetTable("Embarcation")).contains(type);
}

void PastedCategories::TakeAge(const CSqlRecord& before, CSqlRecord& boat, const QString& age)
{
    if (age.isEmpty()) return;
    const QString type = boat.GetString("Code_embarcation"), formerCategory = before.GetString("Code_categorie"),
                  category = CategoryOf(type.isEmpty() ? TypeOfCategory(base, formerCategory) : type, age);
    if (category.isEmpty()) return; // the race has its own
    boat.SetString("Code_age", age);
    boat.SetString("Age", base.GetAgeLibelle(age));
    // When the same sheet comes again, somebody may have moved the boat to another category.
    const bool saysNothingNew = !formerCategory.isEmpty() && before.GetString("Code_age") == age &&
                                before.GetString("Code_embarcation") == type;
    boat.SetString("Code_categorie", saysNothingNew ? formerCategory : category);
    boat.SetString("Categorie", saysNothingNew ? before.GetString("Categorie") : base.GetCategorieLibelle(category));
}

QString PastedCategories::CategoryOf(const QString& type, const QString& age)
{
    if (type.isEmpty()) return {};
    QString& category = usual[{type, age}];
    if (category.isEmpty()) category = UsualCategory(base, type, age);
    return category;
}
