#pragma once
#include "competition/EditedTable.h"
#include "grid/GridTable.h"
#include "ui/Window.h"

/// Keeps the points grids, which say how many points each place of a challenge is worth.
class CGrillePoints : public CResizingDialog {
public:
    CGrillePoints(CBase& base, QWidget* parent);
    void accept() override; // saves the current grid with its places, and stays

private:
    void ShowTables();
    void LoadPlaces(int row);
    void AddGrid();
    void DeleteGrid();
    void AddPlace();
    void DeletePlace();
    void CompleteGrid(int row);
    void CompletePlaces(int row);
    QString PlacesOf(int row) const; // the condition that finds them
    bool Store(int row);

    CBase& base;
    EditedTable grids;
    CSqlTable places;     // of one grid
    int shownGrid = -1;   // its row
    QString storedPlaces; // where the database has them
    CGridTable gridList, placeList;
    CKeyButton addGrid{"Ajouter (@F5@)"}, removeGrid{"Supprimer (@F6@)"}, addPlace{"Ajouter (@F7@)"},
        removePlace{"Supprimer (@F8@)"};
};
