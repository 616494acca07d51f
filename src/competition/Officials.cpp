#include "competition/Officials.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/SqlText.h"
#include <algorithm>

static QString Translate(const CBase& base, const char* from, const QString& text, const char* to)
{
    const CSqlTable& functions = *base.GetTable("Fonction");
    const int row = functions.FindRowText(functions.GetColumnIndex(from), text);
    return row < 0 ? QString() : functions.GetCell(row, to);
}

Officials::Officials(CBase& base) : CSqlTable(*base.GetTable("Evenement_Intervenant")), base(base)
{
    QStringList missing;
    for (const char* code : {"ORGA", "TRACEUR", "JUGEA", "RESP", "DT"})
        if (!HasFunction(code)) missing << code;
    if (missing != QStringList("JUGEA")) // who alone is missing was removed by the user
        for (const QString& code : missing) Add(code);
    CopyColumn(AddColumn({CSqlString(), "FormerLabel"}), GetColumnIndex("Fonction"));
    constexpr int roomForMore = 20;
    SetNbRows(std::max(100, GetNbRows() + roomForMore));
}

bool Officials::HasFunction(const QString& code) const
{
    for (int row = 0; row < GetNbRows(); ++row)
        if (GetCell(row, "Code_fonction") == code || CodeOfLabel(row) == code) return true;
    return false;
}

void Officials::Add(const QString& code)
{
    GetRecord().SetNull();
    GetRecord().SetString("Code_fonction", code);
    GetRecord().SetString("Fonction", Translate(base, "Code", code, "Libelle"));
    AddRow();
}

QString Officials::CodeOfLabel(int row) const { return Translate(base, "Libelle", GetCell(row, "Fonction"), "Code"); }

bool Officials::IsChiefJudge(int row) const { return CodeOfLabel(row) == "JUGEA"; }

bool Officials::IsLeftOut(int row) const
{
    return base.GetIdEvenement() >= 0 && GetCell(row, "Fonction") == GetCell(row, "FormerLabel") &&
           std::ranges::all_of(
               std::array{"Numero", "Identite", "Matric"}, [&](const char* column) { return IsCellNull(row, column); });
}

bool Officials::IsStored(int row) const
{
    const CSqlTable& stored = *base.GetTable("Evenement_Intervenant");
    for (int other = 0; other < stored.GetNbRows(); ++other)
        if (std::ranges::all_of(std::array{"Numero", "Fonction", "Identite", "Matric"},
                [&](const char* column) { return GetCell(row, column) == stored.GetCell(other, column); }))
            return true;
    return false;
}

bool Officials::NeedsNationalJudge(int row) const
{
    const QString level = base.GetTableRecord("Evenement")->GetString("Code_niveau");
    return base.GetCodeActivite() == "SLA" && IsChiefJudge(row) && (level == "NAT" || level == "INT");
}

bool Officials::KnowsLicensees() const { return base.driver.SelectInt("Select 1 From Liste_Coureur Limit 1") > 0; }

bool Officials::CannotBeNamed(int row) const { return IsCellNull(row, "Identite") && !KnowsLicensees(); }

QString Officials::DescribeMistake(int row)
{
    QString mistake;
    if (IsCellNull(row, "Identite")) mistake = "Le Juge Arbitre n'est pas renseigné !";
    else if (IsCellNull(row, "Matric")) mistake = "Le n° de licence du Juge Arbitre n'est pas renseigné !";
    else if (!base.SelectCoureur(GetCellInt(row, "Matric")))
        mistake = "Le n° de licence du Juge Arbitre n'est pas correct !";
    if (mistake.isEmpty() || KnowsLicensees()) return mistake;
    return mistake + "\nLa liste des licenciés est vide : importez d'abord celle de la fédération (Import, F10), ou "
                     "supprimez la ligne \"Juge Arbitre\" des intervenants.";
}

bool Officials::NameByLicence(int row)
{
    const QString typed = GetCell(row, "Identite").trimmed();
    const int licence = IsNumber(typed) ? LeadingInt(typed) : GetCellInt(row, "Matric");
    if (!(typed.isEmpty() || IsNumber(typed)) || licence < 1 || !base.SelectCoureur(licence)) return false;
    const CSqlRecord& holder = *base.GetTableRecord("Liste_Coureur");
    SetCellString(row, "Identite", holder.GetString("Nom") + " " + holder.GetString("Prenom"));
    SetCellInt(row, "Matric", licence);
    return true;
}

// Stored officials keep their numbers; an empty row among the new ones leaves a gap.
void Officials::Keep()
{
    CSqlTable& kept = *base.GetTable("Evenement_Intervenant");
    CSqlRecord& official = kept.GetRecord();
    kept.RemoveAllRows();
    for (int row = 0, highest = 0; row < GetNbRows(); ++row) {
        if (IsLeftOut(row)) continue;
        CopyRowToRecord(row, official); // its columns come first in both
        if (GetCell(row, "Fonction") != GetCell(row, "FormerLabel"))
            official.SetString("Code_fonction", CodeOfLabel(row));
        if (std::ranges::all_of(std::array{"Matric", "Identite", "Code_fonction", "Fonction"},
                [&](const char* column) { return official.IsNull(column); }))
            continue;
        if (official.IsNull("Numero")) official.SetLong("Numero", std::max(highest, row) + 1);
        highest = std::max(highest, official.GetLong("Numero"));
        kept.AddRow();
    }
}

CSqlTable& FindPeople(CBase& base, PeopleList list, const QString& name)
{
    CSqlTable& people = *base.GetTable(list == PeopleList::Licensees ? "Liste_Coureur" : "Liste_Juge");
    QString condition;
    if (list != PeopleList::Licensees) condition = " And Origine = " + SqlText(base.GetCodeActivite());
    if (list == PeopleList::NationalJudges) condition += " And (Flag_national = 'O' Or Flag_international = 'O')";
    base.driver.LoadTable(people,
        "Select * From " + people.GetName() + " Where " + SqlBegins("Nom", name) + condition + " Order By Nom, Prenom");
    return people;
}

JudgeCheck CheckChiefJudge(CBase& base, int licence, const QString& activity, const QString& level)
{
    if (!base.SelectJuge(licence, activity)) return JudgeCheck::NotListed;
    const CSqlRecord& judge = *base.GetTableRecord("Liste_Juge");
    const bool isNational = judge.GetString("Flag_national") == "O" || judge.GetString("Flag_international") == "O";
    const bool mustBe = activity == "SLA" ? QStringList{"REG", "NAT", "INT"}.contains(level) : level == "NAT";
    return mustBe && !isNational ? JudgeCheck::TooLow : JudgeCheck::Sufficient;
}
