#include "competition/windows/CompetitionGestion.h"
#include "ui/Pictures.h"

enum Column { Heading, Id, Activity, Name, FirstDay, LastDay, Town, RaceMark, Race, CategoryMark, Category };
enum Picture { Descent, Folded, Unfolded };
static constexpr int rowsOfRace = 5, nbRaces = 3;

CGridCtrlCompetition::CGridCtrlCompetition()
{
    for (const char* picture : {"descent", "unfold", "fold"}) images << ::Picture(picture);
    imageSize = {24, 24};
    editable = selectionEnabled = dragRows = dragColumns = false;
    for (const auto& [title, width] : {std::pair("", 64),
             {"Id", 32},
             {"Activité", 80},
             {"Nom", 300},
             {"D.Début", 90},
             {"D.Fin", 90},
             {"Ville", 200},
             {"Course(s)", 40},
             {"", 100},
             {"Epreuve(s)", 40},
             {"", 80}})
        SetColumnWidth(InsertColumn(title, DrawCentre), width);
    if (GetRowCount() == 0) SetRowCount(1);
    SetFixedRowCount(1);
    MergeCells(0, RaceMark, 0, Race);
    MergeCells(0, CategoryMark, 0, Category);
    ShowRow(0, true);
    for (int number = 1; number <= 100; ++number) AddCompetition(number);
}

void CGridCtrlCompetition::AddCompetition(int number)
{
    const int first = GetRowCount(), last = first + nbRaces * rowsOfRace - 1;
    SetRowCount(last + 1);
    const auto set = [this](int row, int column, const QString& text, int image = -1) {
        CGridCell& cell = *GetCell(row, column);
        cell.format = DrawCentre;
        cell.text = text;
        cell.image = image;
    };
    for (const int column : {Id, Activity, Name, FirstDay, LastDay, Town, RaceMark})
        MergeCells(first, column, last, column);
    set(first, Id, QString::number(number));
    set(first, Activity, "DES", Descent);
    set(first, Name, "Nom de la Compétition n°" + QString::number(number));
    set(first, FirstDay, "01/01/2013");
    set(first, LastDay, "01/01/2013");
    set(first, Town, "Ville n°" + QString::number(number));
    set(first, RaceMark, "", Folded);
    for (int race = 0; race < nbRaces; ++race) {
        const int row = first + race * rowsOfRace;
        MergeCells(row, CategoryMark, row + rowsOfRace - 1, CategoryMark);
        set(row, Race, std::array{"...", "Demi-Finale", "Finale"}[size_t(race)]);
        set(row, CategoryMark, "", Folded);
        for (int i = 0; i < rowsOfRace; ++i)
            set(row + i, Category, std::array{"...", "K1D", "C1H", "C1D", "C2H"}[size_t(i)]);
    }
    for (int row = first; row <= last; ++row) ShowRow(row, row == first);
}

void CGridCtrlCompetition::ToggleBlock(int row, int column)
{
    const CCellBlock block = GetMergeRange(row, column);
    CGridCell& mark = *GetCell(block.minRow, column);
    const bool opens = mark.image == Folded, isCompetition = column == RaceMark;
    mark.image = opens ? Unfolded : Folded;
    GetCell(block.minRow, column + 1)->text = !opens ? "..." : isCompetition ? "Qualification" : "K1H";
    for (int other = block.minRow + 1; other <= block.maxRow; ++other)
        ShowRow(other, opens && (!isCompetition || (other - block.minRow) % rowsOfRace == 0));
    if (isCompetition) // its races are listed with their categories folded
        for (int race = block.minRow; race <= block.maxRow; race += rowsOfRace) {
            GetCell(race, CategoryMark)->image = Folded;
            GetCell(race, Category)->text = "...";
        }
    Refresh();
}

CCompetitionGestion::CCompetitionGestion(COrpaDoc&) : CResizingView(1171)
{
    grid.resize(900, 400);
    grid.setAccessibleName("Compétitions");
    Build("Gestion des Compétitions", &grid);
    AddAnchor(Wide | High, &grid);
    setContentsMargins(8, 8, 8, 4);
    grid.onNotice = [this](const GridDispInfo& notice) {
        const bool isMark = notice.column == RaceMark || notice.column == CategoryMark;
        if (notice.code == NM_CLICK && notice.row > 0 && isMark) grid.ToggleBlock(notice.row, notice.column);
        return 0;
    };
}
