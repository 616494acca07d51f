#include "competition/windows/ListeCoureur.h"

static CSqlTable& WithTitles(CSqlTable& people)
{
    for (const auto& [column, title] : {std::pair("Prenom", "Prénom"),
             {"Flag_regional", "Regional"},
             {"Flag_inter_regional", "Inter-Reg."},
             {"Flag_national", "National."},
             {"Flag_international", "International"}})
        people.SetColumnTitle(column, title);
    return people;
}

static bool AreJudges(PeopleList list) { return list != PeopleList::Licensees; }

CListeCoureur::CListeCoureur(CBase& base, const QString& name, PeopleList list, QWidget* parent)
    : CGridAdherent(WithTitles(FindPeople(base, list, name)),
          AreJudges(list) ? "Matric,Nom,Prenom,Flag_regional,Flag_inter_regional,Flag_national,Flag_international"
                          : "Matric,Nom,Prenom,Sexe,Naissance,Club,Etat",
          (AreJudges(list) ? "Recherche des Juges : " : "Recherche des Licenciés : ") + name + "...", parent, 1167),
      people(*base.GetTable(AreJudges(list) ? "Liste_Juge" : "Liste_Coureur"))
{}

void CListeCoureur::accept()
{
    if (GetRow() >= 0) people.CopyRowToRecord(GetRow());
    CGridAdherent::accept();
}
