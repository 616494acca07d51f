#include "results/BoatCategories.h"
#include "core/Text.h"
#include <algorithm>
#include <QRegularExpression>

QString BareCode(const QString& code) { return PlainLetters(code.simplified()).remove(' '); }

QStringList ListCodes(const CSqlTable& list)
{
    QStringList codes;
    for (int row = 0, code = list.GetColumnIndex("Code"); row < list.GetNbRows(); ++row)
        codes << list.GetCell(row, code);
    return codes;
}

bool IsOfType(const CBase& base, const QString& category, const QString& type)
{
    static const QRegularExpression mixedCrew("^[A-Z]+[2-9]M$"); // no "Minime"
    if (category.contains(mixedCrew)) return category == type;
    return category.startsWith(type) &&
           (QStringList("") + ListCodes(*base.GetTable("Age"))).contains(category.mid(type.size()));
}

QString TypeOfCategory(const CBase& base, const QString& category)
{
    const QStringList types = ListCodes(*base.GetTable("Embarcation"));
    const auto type = std::ranges::find_if(types, [&](const QString& each) { return IsOfType(base, category, each); });
    return type == types.end() ? QString() : *type;
}

bool IsTypeCode(const QString& text)
{
    static const QRegularExpression type("^([A-Z]{1,3}\\d?[DHM]|[CK]\\d)$");
    return text.contains(type);
}

QString TypeOfSex(const CBase& base, const QString& type, const QString& sex)
{
    if (type.isEmpty() || sex.isEmpty()) return type;
    const CSqlTable& types = *base.GetTable("Embarcation");
    const QString wanted = BareCode(type) + (sex == "F" ? 'd' : 'h');
    for (int row = 0; row < types.GetNbRows(); ++row)
        if (const QString code = types.GetCell(row, "Code"); BareCode(code) == wanted)
            return types.GetCellInt(row, "Nombre") == 1 ? code : type;
    return type;
}

namespace {

struct Category {
    QString code, name;
    bool isOne = true; // all of its boats have these, and they may stay
};

}

// The settings of the race know a category by its code; then those of the list count.
static QStringList ListSpellings(const CBase& base)
{
    QStringList codes;
    for (const auto& [settings, column] : {std::pair("Epreuve_Manche_Categorie", "Code_critere"),
             {"Epreuve_Manche_Categorie_Qualifie", "Code_categorie"},
             {"Epreuve_Freestyle_Categorie", "Code_categorie"}})
        for (int row = 0; row < base.GetTable(settings)->GetNbRows(); ++row)
            codes << base.GetTable(settings)->GetCell(row, column);
    return codes + ListCodes(*base.GetTable("Categorie"));
}

void UniteCategories(const CBase& base, CSqlTable& boats)
{
    const int code = boats.GetColumnIndex("Code_categorie"), name = boats.GetColumnIndex("Categorie");
    const QStringList spellings = ListSpellings(base);
    const auto order = [&](const QString& code) { return size_t(spellings.indexOf(code)); }; // the unknown come last
    QHash<QString, Category> categories;
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const QString itsCode = boats.GetCell(row, code), itsName = boats.GetCell(row, name);
        Category& known = categories[BareCode(itsCode)];
        if (known.code.isEmpty()) // "loisir" is no name beside Loisir
            known = {itsCode, itsName, itsName == itsCode || BareCode(itsName) != BareCode(itsCode)};
        if (known.code == itsCode && known.name == itsName) continue;
        known.isOne = false;
        if (order(itsCode) < order(known.code)) known.code = itsCode;
        if (known.name.isEmpty()) known.name = itsName;
    }
    for (Category& category : categories)
        if (const QString own = base.GetCategorieLibelle(category.code); !own.isEmpty()) category.name = own;
        else if (BareCode(category.name) == BareCode(category.code)) category.name = category.code;
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const Category& its = categories[BareCode(boats.GetCell(row, code))];
        if (its.isOne || its.code.isEmpty()) continue; // without a code each keeps its name
        boats.SetCellString(row, code, its.code);
        boats.SetCellString(row, name, its.name);
    }
}

void UniteClubs(CSqlTable& boats)
{
    QHash<QString, QString> names;
    for (int row = 0, club = boats.GetColumnIndex("Club"); row < boats.GetNbRows(); ++row) {
        const QString its = boats.GetCell(row, club);
        QString& name = names[BareCode(its)];
        if (name.isEmpty()) name = its;
        else if (name != its) boats.SetCellString(row, club, name);
    }
}

static QString SexOfType(const QString& type)
{
    const QChar last = IsTypeCode(type) ? type.back() : QChar();
    return last == 'D' ? "F" : last == 'H' ? "M" : "";
}

static void CompleteTypes(const CBase& base, CSqlTable& boats)
{
    const int code = boats.GetColumnIndex("Code_embarcation"), name = boats.GetColumnIndex("Embarcation"),
              category = boats.GetColumnIndex("Code_categorie");
    QHash<QString, QString> types; // by category
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const QString its = boats.GetCell(row, category);
        if (!boats.GetCell(row, code).isEmpty()) continue;
        if (!types.contains(its)) types[its] = TypeOfCategory(base, its);
        if (types[its].isEmpty()) continue;
        boats.SetCellString(row, code, types[its]);
        if (boats.GetCell(row, name).isEmpty()) boats.SetCellString(row, name, base.GetEmbarcationLibelle(types[its]));
    }
}

static void CompleteSexes(CSqlTable& boats)
{
    const int sex = boats.GetColumnIndex("Sexe"), type = boats.GetColumnIndex("Code_embarcation");
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (const QString its = SexOfType(boats.GetCell(row, type));
            boats.GetCell(row, sex).isEmpty() && !its.isEmpty())
            boats.SetCellString(row, sex, its);
}

void CompleteBoats(const CBase& base, CSqlTable& boats)
{
    UniteCategories(base, boats);
    CompleteTypes(base, boats);
    CompleteSexes(boats);
}
