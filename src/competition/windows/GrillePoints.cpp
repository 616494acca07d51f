#include "competition/windows/GrillePoints.h"
#include "data/values/SqlText.h"

static const char* const nothingSelected = "Aucune Ligne sélectionnée ....";

CGrillePoints::CGrillePoints(CBase& base, QWidget* parent)
    : CResizingDialog(1164, parent),
      base(base),
      grids(base, "Grille_Point_Place"),
      places(*base.GetTable("Place_Valeur"))
{
    ok.SetText("Enregistrer (@F2@)");
    cancel.SetText("Sortie (@Esc@)");
    gridList.resize(380, 320);
    placeList.resize(200, 320);
    gridList.setAccessibleName("Grilles");
    placeList.setAccessibleName("Places");
    Build("Grille de Points",
        Row(Column(&gridList, Row(&addGrid, &removeGrid)), Column(&placeList, Row(&addPlace, &removePlace))),
        Row(&ok, &cancel));
    AddAnchor(Wide | High, &gridList);
    AddAnchor(Right | High, &placeList);
    AddAnchor(Right | Bottom, &addPlace, &removePlace);
    AddAnchor(Bottom, &addGrid, &removeGrid, &ok, &cancel);

    AddKey("F2", &ok);
    const std::tuple<const char*, CKeyButton*, void (CGrillePoints::*)()> commands[] = {
        {"F5", &addGrid, &CGrillePoints::AddGrid},
        {"F6", &removeGrid, &CGrillePoints::DeleteGrid},
        {"F7", &addPlace, &CGrillePoints::AddPlace},
        {"F8", &removePlace, &CGrillePoints::DeletePlace}};
    for (const auto& [key, button, run] : commands) {
        connect(button, &QPushButton::clicked, this, run);
        AddKey(key, button);
    }
    ShowTables();
}

namespace {

struct TypedColumn {
    const char* name;
    int width, limit;
    InputStyle style = InputStyle::Digits;
};

void Show(CGridTable& list, CSqlTable& table, std::initializer_list<TypedColumn> columns)
{
    QStringList names;
    for (const TypedColumn& column : columns) {
        names << column.name;
        table.SetColumnWidth(column.name, column.width);
    }
    list.SetTableColumns(&table, names.join(','));
    list.SetSelectionMode(GridSelectionMode::Edit);
    for (const TypedColumn& column : columns)
        list.SetColumnInput(column.name, std::make_unique<CInputInfoEdit>(column.style, column.limit));
}

}

void CGrillePoints::ShowTables()
{
    places.RemoveAllRows();
    grids.SetColumnTitle("Libelle", "Libellé");
    grids.Load("Select * From Grille_Point_Place Order By Code_activite, Code_entite, Code_saison, Code");
    Show(gridList, grids, {{"Ordre", 5, 3}, {"Code", 9, 8, InputStyle::Any}, {"Libelle", 24, 30, InputStyle::Any}});
    Show(placeList, places, {{"Place", 6, 4}, {"Point", 8, 6}});
    connect(&gridList, &CGridTable::RowEntered, this, [this](int row) {
        if (row != shownGrid) LoadPlaces(row);
    });
}

// ---- The places of a grid

QString CGrillePoints::PlacesOf(int row) const
{
    const auto equals = [&](const char* column, const char* inGrid) {
        return QString(column) + " = " + SqlText(grids.GetCell(row, inGrid));
    };
    return " From Place_Valeur Where " + QStringList{equals("Code_activite", "Code_activite"),
                                             equals("Code_entite", "Code_entite"),
                                             equals("Code_saison", "Code_saison"),
                                             equals("Code_grille", "Code")}
                                             .join(" And ");
}

void CGrillePoints::LoadPlaces(int row)
{
    shownGrid = row;
    places.RemoveAllRows();
    storedPlaces = row >= 0 && !grids.IsCellNull(row, "Code") ? PlacesOf(row) : QString();
    if (!storedPlaces.isEmpty()) base.driver.LoadTable(places, "Select *" + storedPlaces + " Order By Place");
    placeList.Refresh();
}

static void StartTyping(CGridTable& list, int row)
{
    list.Refresh();
    list.setFocus();
    list.StartEdit(row, 0);
}

static void ClearCurrent(CGridTable& list)
{
    list.SetCurRow(-1);
    list.SetCurCol(-1);
    list.Refresh();
}

void CGrillePoints::AddGrid()
{
    gridList.StopInPlaceEdit();
    const int row = grids.AddEmptyRow();
    StartTyping(gridList, row);
    LoadPlaces(row);
}

void CGrillePoints::DeleteGrid()
{
    gridList.StopInPlaceEdit();
    const int row = gridList.GetCurRow();
    if (row < 0) return Tell(this, nothingSelected, "Information Suppression");
    if (!Ask(this, "Confirmation Suppression ?")) return;
    Transaction transaction(base.driver);
    if (!grids.IsCellNull(row, "Code_activite") && !base.driver.Execute("Delete" + PlacesOf(row))) return;
    if (!grids.DeleteStored(row) || !transaction.Commit()) return;
    grids.RemoveRowAt(row);
    ClearCurrent(gridList);
    LoadPlaces(-1);
}

void CGrillePoints::AddPlace()
{
    placeList.StopInPlaceEdit();
    places.GetRecord().SetNull();
    StartTyping(placeList, places.AddRow());
}

void CGrillePoints::DeletePlace()
{
    placeList.StopInPlaceEdit();
    const int row = placeList.GetCurRow();
    if (row < 0) return Tell(this, nothingSelected, "Information Suppression");
    places.RemoveRowAt(row);
    ClearCurrent(placeList);
}

// ---- Saving

void CGrillePoints::CompleteGrid(int row)
{
    static constexpr std::pair<const char*, const char*> defaults[] = {{"Code_activite", "CHA-CMB"},
        {"Code_entite", "QZV"},
        {"Code_saison", "2009"},
        {"Code_origine", "QZV"},
        {"Code", "???"},
        {"Ordre", "99"},
        {"Officiel", "N"},
        {"Libelle", "???"}};
    for (const auto& [column, value] : defaults)
        if (grids.IsCellNull(row, column)) grids.SetCellString(row, column, value);
}

void CGrillePoints::CompletePlaces(int row)
{
    for (int place = places.GetNbRows() - 1; place >= 0; --place) {
        if (places.IsCellNull(place, "Place")) {
            places.RemoveRowAt(place);
            continue;
        }
        for (const char* column : {"Code_activite", "Code_entite", "Code_saison"})
            places.SetCellString(place, column, grids.GetCell(row, column));
        places.SetCellString(place, "Code_grille", grids.GetCell(row, "Code"));
    }
}

bool CGrillePoints::Store(int row)
{
    Transaction transaction(base.driver);
    for (const QString& old : {storedPlaces, PlacesOf(row)}) // its code may have changed
        if (!old.isEmpty() && !base.driver.Execute("Delete" + old)) return false;
    return base.driver.InsertAllRows(places) && grids.Save({row}) && transaction.Commit();
}

void CGrillePoints::accept()
{
    gridList.StopInPlaceEdit();
    placeList.StopInPlaceEdit();
    const int row = gridList.GetCurRow();
    if (row < 0) return Tell(this, nothingSelected, "Information Suppression");
    CompleteGrid(row);
    CompletePlaces(row);
    const bool isStored = Store(row);
    if (isStored) storedPlaces = PlacesOf(row);
    gridList.Refresh();
    ClearCurrent(placeList);
    if (isStored) Tell(this, "Enregistrement Effectué !", "Information Grille");
}
