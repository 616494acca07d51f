#include "competition/PointsGrids.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <QSet>

// The columns of a grid's key, and their names among its places.
static constexpr std::pair<const char*, const char*> keys[] = {{"Code_activite", "Code_activite"},
    {"Code_entite", "Code_entite"},
    {"Code_saison", "Code_saison"},
    {"Code", "Code_grille"}};

static QString PlacesOf(const CSqlTable& stored)
{
    QStringList conditions;
    for (const auto& [ofGrid, ofPlace] : keys)
        conditions << QString(ofPlace) + " = " + SqlText(stored.GetCell(0, ofGrid));
    return " From Place_Valeur Where " + conditions.join(" And ");
}

static bool IsSame(const CSqlTable& a, const CSqlTable& b)
{
    for (int row = 0; row < a.GetNbRows(); ++row)
        if (a.RowText(row, "\n") != b.RowText(row, "\n")) return false;
    return a.GetNbRows() == b.GetNbRows();
}

PointsGrids::PointsGrids(CBase& base)
    : grids(*base.GetTable("Grille_Point_Place")->CopyStructure()),
      places(*base.GetTable("Place_Valeur")->CopyStructure()),
      base(base)
{
    base.driver.ReloadTable(grids);
    indexColumn = grids.AddColumn({CSqlLong(), "Index"});
    grids.SetColumnVisible(indexColumn, false);
    for (int row = 0; row < grids.GetNbRows(); ++row) {
        grids.SetCellInt(row, indexColumn, row);
        Grid grid{Extract(row), *places.CopyStructure(), CSqlTable()};
        base.driver.LoadTable(grid.storedPlaces, "Select *" + PlacesOf(grid.stored) + " Order By Place");
        grid.places = grid.storedPlaces;
        all.push_back(std::move(grid));
    }
}

// A table of the database's columns, with this row alone.
CSqlTable PointsGrids::Extract(int row) const
{
    CSqlTable one(*base.GetTable("Grille_Point_Place")->CopyStructure());
    grids.CopyRowToRecord(row, one.GetRecord());
    one.AddRow();
    return one;
}

// ---- Editing

void PointsGrids::Show(int row)
{
    if (shown >= 0) all[size_t(shown)].places = places;
    shown = row < 0 ? -1 : grids.GetCellInt(row, indexColumn);
    places.RemoveAllRows();
    if (shown >= 0) places.InsertRowsFrom(0, At(row).places);
}

int PointsGrids::Add()
{
    grids.GetRecord().SetNull();
    grids.GetRecord().SetLong("Index", int(all.size()));
    all.emplace_back();
    return grids.AddRow();
}

bool PointsGrids::Delete(const Grid& grid)
{
    return grid.stored.GetNbRows() == 0 ||
           (base.driver.Execute("Delete" + PlacesOf(grid.stored)) && base.driver.DeleteRow(grid.stored, 0));
}

bool PointsGrids::Remove(int row)
{
    Transaction transaction(base.driver);
    if (!Delete(At(row)) || !transaction.Commit()) return false;
    Show(-1);
    grids.RemoveRowAt(row);
    return true;
}

// ---- Saving

// A new grid that was left without a word is none.
std::vector<int> PointsGrids::FindChanged()
{
    Show(GetShown());
    std::vector<int> rows;
    for (int row = 0; row < grids.GetNbRows(); ++row) {
        const Grid& grid = At(row);
        const CSqlTable now = Extract(row);
        const bool isSame = now.IsRowNull(0) ? row != GetShown() : IsSame(now, grid.stored);
        if (!isSame || !IsSame(grid.places, grid.storedPlaces)) rows.push_back(row);
    }
    return rows;
}

bool PointsGrids::HasUnsaved()
{
    return std::ranges::any_of(
        FindChanged(), [this](int row) { return !Extract(row).IsRowNull(0) || At(row).places.GetNbRows() > 0; });
}

void PointsGrids::Complete(int row)
{
    static constexpr std::pair<const char*, const char*> defaults[] = {{"Code_activite", "CHA-CMB"},
        {"Code_entite", "QZV"},
        {"Code_saison", CBase::currentSeason},
        {"Code_origine", "QZV"},
        {"Code", "???"},
        {"Ordre", "99"},
        {"Officiel", "N"},
        {"Libelle", "???"}};
    for (const auto& [column, value] : defaults)
        if (grids.IsCellNull(row, column)) grids.SetCellString(row, column, value);

    CSqlTable& own = row == GetShown() ? places : At(row).places;
    for (int place = own.GetNbRows() - 1; place >= 0; --place) {
        for (const auto& [ofGrid, ofPlace] : keys) own.SetCellString(place, ofPlace, grids.GetCell(row, ofGrid));
        if (own.IsCellNull(place, "Place")) own.RemoveRowAt(place);
    }
}

QString PointsGrids::FindMistake(int row)
{
    const QString code = grids.GetCell(row, "Code");
    for (int other = 0; other < grids.GetNbRows(); ++other)
        if (other != row && grids.WhereClause(other) == grids.WhereClause(row))
            return "Une autre grille porte déjà le code " + code + " !";
    QSet<int> seen;
    const CSqlTable& own = At(row).places;
    for (int place = 0, column = own.GetColumnIndex("Place"); place < own.GetNbRows(); ++place) {
        const int number = own.GetCellInt(place, column);
        if (seen.contains(number))
            return QString("La place %1 figure deux fois dans la grille %2 !").arg(number).arg(code);
        seen.insert(number);
    }
    return {};
}

std::optional<PointsGrids::Mistake> PointsGrids::Complete()
{
    for (int row : FindChanged()) Complete(row);
    for (int row : FindChanged())
        if (const QString text = FindMistake(row); !text.isEmpty()) return Mistake{text, row};
    return {};
}

// The races of the challenges that count by this grid, and not by one of another season with the same code.
std::vector<int> PointsGrids::FindRaces(const CSqlTable& stored)
{
    if (stored.GetNbRows() == 0) return {};
    const auto challenges = base.driver.SelectTable("Select a.Id, b.Id Challenge From Epreuve a, Evenement b Where "
                                                    "a.Id_evenement = b.Id And b.Code_activite = 'CHA-CMB' "
                                                    "And a.Reserve1 = " +
                                                    SqlText(stored.GetCell(0, "Code")));
    std::vector<int> races;
    for (int row = 0; challenges && row < challenges->GetNbRows(); ++row) {
        const CSqlTable& used = *base.LoadPlaceValeur(challenges->GetCellInt(row, 1));
        const auto agrees = [&](const auto& key) {
            return stored.GetCell(0, key.first) == used.GetCell(0, key.second);
        };
        if (used.GetNbRows() == 0 || std::ranges::all_of(keys, agrees)) races.push_back(challenges->GetCellInt(row, 0));
    }
    return races;
}

bool PointsGrids::Save()
{
    const std::vector<int> changed = FindChanged();
    Transaction transaction(base.driver);
    QStringList renamings; // each step for all grids before the next one: two may have exchanged their codes
    for (int row : changed)
        for (int race : FindRaces(At(row).stored))
            renamings << "Update Epreuve Set Reserve1 = " + SqlText(grids.GetCell(row, "Code")) +
                             " Where Id = " + QString::number(race);
    for (const QString& statement : renamings)
        if (!base.driver.Execute(statement)) return false;
    for (int row : changed)
        if (!Delete(At(row))) return false;
    for (int row : changed) {
        const CSqlTable grid = Extract(row);
        if (!base.driver.Execute("Delete" + PlacesOf(grid)))
            return false; // an older database may have places without a grid
        if (!base.driver.InsertAllRows(grid) || !base.driver.InsertAllRows(At(row).places)) return false;
    }
    if (!transaction.Commit()) return false;
    for (int row : changed) {
        At(row).stored = Extract(row);
        At(row).storedPlaces = At(row).places;
    }
    return true;
}

CSqlTable& LoadChallengeGrids(CBase& base)
{
    CSqlTable& grids = *base.GetTable("Grille_Point_Place");
    base.driver.LoadTable(grids, "Select * From Grille_Point_Place Where Code_activite = 'CHA-CMB' Order By Ordre");
    return grids;
}
