#include "competition/ListRefresh.h"
#include <numeric>

static constexpr const char* places[] = {
    "Club", "Numero_club", "Comite_dept", "Numero_comite_dept", "Comite_reg", "Numero_comite_reg"};

static void SetStar(CSqlTable& boats, int row, bool star)
{
    QString name = boats.GetCell(row, "Bateau");
    if (name.startsWith('*') == star) return;
    boats.SetCellString(row, "Bateau", star ? "*" + name : name.mid(1));
}

// Takes what the lists know of one boat; false when they know nothing that changes it.
static bool Refresh(CBase& base, CSqlTable& boats, int row, const QString& activity, int competition)
{
    const auto take = [&](const CSqlRecord& from, const char* column, const char* source) { // unrounded
        if (CSqlData* cell = boats.GetCellData(row, boats.GetColumnIndex(column))) from[source]->CopyTo(*cell);
    };
    const QString code = boats.GetCell(row, "Code_coureur");
    if (base.SelectBateau(code, activity)) {
        const CSqlRecord& boat = *base.GetTableRecord("Liste_Bateaux");
        for (const char* place : places) take(boat, place, place);
        for (const char* column : {"Code_age", "Code_embarcation", "Division"}) take(boat, column, column);
        take(boat, "Point", "Classement");
        boats.SetCellString(row, "Age", base.GetAgeLibelle(boat.GetString("Code_age")));
        boats.SetCellString(row, "Embarcation", base.GetEmbarcationLibelle(boat.GetString("Code_embarcation")));
        SetStar(boats, row, false);
        return true;
    }
    const CSqlTable* crew = base.GetTable("Resultat_Equipe");
    if (base.LoadResultatEquipe(competition, code) < 1 || crew->IsCellNull(0, "Matric")) return false;
    const bool licensed = base.SelectCoureur(crew->GetCellInt(0, "Matric"));
    if (licensed)
        for (const char* place : places) take(*base.GetTableRecord("Liste_Coureur"), place, place);
    SetStar(boats, row, !licensed);
    return true;
}

bool RefreshFromLists(CBase& base, CSqlTable& boats, const std::vector<int>& rows)
{
    Transaction transaction(base.driver);
    const QString activity = base.GetCodeActivite();
    const int competition = base.GetIdEvenement();
    for (int row : rows)
        if (Refresh(base, boats, row, activity, competition) && !base.driver.UpdateRow(boats, row)) return false;
    return transaction.Commit();
}

bool RefreshRegistrations(CBase& base, int competition)
{
    if (!base.SelectEvenement(competition)) return false;
    base.LoadEpreuves();
    base.LoadEventTable("Resultat");
    CSqlTable& boats = *base.GetTable("Resultat");
    std::vector<int> all(size_t(boats.GetNbRows()));
    std::iota(all.begin(), all.end(), 0);
    return RefreshFromLists(base, boats, all);
}
