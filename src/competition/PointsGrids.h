#pragma once
#include "data/Base.h"

/// The points grids while people edit them: all grids, and the places of the one that is shown. What is typed into any of
/// them waits for Save. The rows of `grids` may be sorted at any time.
///
///     PointsGrids points(base);
///     points.Show(0);
///     points.places.SetCellInt(0, "Point", 100);
///     if (!points.Complete()) points.Save();
class PointsGrids {
public:
    explicit PointsGrids(CBase& base);

    CSqlTable grids, places; // of Grille_Point_Place and Place_Valeur

    void Show(int row); // -1: none
    int GetShown() const { return grids.FindRow(indexColumn, CSqlLong(shown)); }
    int Add();            // answers its row
    bool Remove(int row); // from the database too; none is shown then
    int CountChallenges(int row) { return int(FindRaces(At(row).stored).size()); } // that count by it

    struct Mistake {
        QString text; // for the user
        int row;
    };
    std::optional<Mistake> Complete(); // fills what was left empty in the changed grids, and checks them
    bool HasUnsaved();
    bool Save(); // all or nothing; challenges follow a grid that got another code

private:
    struct Grid {
        CSqlTable stored;       // its row as the database has it; none for a new one
        CSqlTable storedPlaces; // the same
        CSqlTable places;
    };
    Grid& At(int row) { return all[size_t(grids.GetCellInt(row, indexColumn))]; }
    std::vector<int> FindChanged();
    CSqlTable Extract(int row) const;
    void Complete(int row);
    QString FindMistake(int row);
    std::vector<int> FindRaces(const CSqlTable& stored);
    bool Delete(const Grid& grid);

    CBase& base;
    int indexColumn; // in `grids`: where `all` has the rest of that grid
    std::vector<Grid> all;
    int shown = -1; // in `all`
};

/// The points grids from which a challenge can choose, as the rows of the table Grille_Point_Place.
CSqlTable& LoadChallengeGrids(CBase& base);
