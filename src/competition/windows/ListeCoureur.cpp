#include "competition/windows/ListeCoureur.h"
#include "data/values/SqlText.h"

static CSqlTable& LoadPeople(CBase& base, const QString& name, const QString& table, const QString& condition)
{
    CSqlTable& people = *base.GetTable(table);
    base.driver.LoadTable(people,
        "Select * From " + table + " Where Nom Like " + SqlBeginning(name) + " " + condition +
            " Order By Nom, Prenom ");
    for (const auto& [column, title] : {std::pair("Prenom", "Prénom"),
             {"Flag_regional", "Regional"},
             {"Flag_inter_regional", "Inter-Reg."},
             {"Flag_national", "National."},
             {"Flag_international", "International"}})
        people.SetColumnTitle(column, title);
    return people;
}

CListeCoureur::CListeCoureur(CBase& base, const QString& name, List list, QWidget* parent, const QString& condition)
    : CGridAdherent(LoadPeople(base, name, list == Judges ? "Liste_Juge" : "Liste_Coureur", condition),
          list == Judges ? "Matric,Nom,Prenom,Flag_regional,Flag_inter_regional,Flag_national,Flag_international"
                         : "Matric,Nom,Prenom,Sexe,Naissance,Club,Etat",
          (list == Judges ? "Recherche des Juges : " : "Recherche des Licenciés : ") + name + "...", parent, 1167),
      people(*base.GetTable(list == Judges ? "Liste_Juge" : "Liste_Coureur"))
{}

void CListeCoureur::accept()
{
    if (GetRow() >= 0) people.CopyRowToRecord(GetRow());
    CGridAdherent::accept();
}
