#include "competition/ListRefresh.h"
#include "competition/Registration.h"

static void SetStar(CSqlRecord& boat, bool star)
{
    const QString name = boat.GetString("Bateau");
    if (name.startsWith('*') != star) boat.SetString("Bateau", star ? "*" + name : name.mid(1));
}

// Takes what the lists know of a boat; false when they know nothing that changes it.
static bool Refresh(CBase& base, CSqlRecord& boat)
{
    const QString code = boat.GetString("Code_coureur");
    if (base.SelectBateau(code, base.GetCodeActivite())) {
        const CSqlRecord before = boat;
        TakeListedBoat(base, *base.GetTableRecord("Liste_Bateaux"), boat);
        FollowTypeAndAge(base, before, boat);
        SetStar(boat, false);
        return true;
    }
    const CSqlTable& crew = *base.GetTable("Resultat_Equipe");
    if (base.LoadResultatEquipe(base.GetIdEvenement(), code) < 1 || crew.IsCellNull(0, "Matric")) return false;
    const bool licensed = base.SelectCoureur(crew.GetCellInt(0, "Matric"));
    if (licensed) TakePlaces(*base.GetTableRecord("Liste_Coureur"), boat);
    SetStar(boat, !licensed);
    return true;
}

bool RefreshFromLists(CBase& base, const QStringList& codes)
{
    return ChangeBoats(base, codes, [&](CSqlRecord& boat) { return Refresh(base, boat); });
}

bool RefreshRegistrations(CBase& base, int competition)
{
    if (!base.SelectEvenement(competition)) return false;
    base.InitCurrentEvent();
    return RefreshFromLists(base, ListBoats(base));
}
