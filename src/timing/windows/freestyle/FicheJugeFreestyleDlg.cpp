#include "timing/windows/freestyle/FicheJugeFreestyleDlg.h"
#include "grid/GridCells.h"
#include "timing/freestyle/JudgeSheet.h"

static constexpr int firstFigure = 2; // a row
static constexpr int valueColumn = 1, firstMark = 2, totalColumn = 20;
static constexpr QColor unused{230, 230, 230};

CFicheJugeFreestyleDlg::CFicheJugeFreestyleDlg(const QString& boat, const QString& noteColumn, QWidget* parent)
    : CResizingDialog(1169, parent), boatBand(boat, 16), judgeBand("Juge n°" + NumberInName(noteColumn, "_J"), 16)
{
    constexpr QColor light(0, 128, 255), dark(0, 0, 128);
    boatBand.SetColors(dark, light, Qt::yellow);
    judgeBand.SetColors(light, dark, Qt::yellow);
    boatBand.setMinimumWidth(380);
    judgeBand.setMinimumWidth(160);
    for (CKeyButton* button : {&previousBoat, &nextBoat, &previousJudge, &nextJudge}) button->setEnabled(false);
    cancel.SetText("Sortie");

    grid.setAccessibleName("Figures");
    grid.editable = grid.selectionEnabled = grid.dragRows = grid.dragColumns = grid.handleTab = false;
    grid.columns.fills = true;
    AddHeader();
    AddFigures();
    AddTotalRow();
    grid.resize(1100, grid.GetRowsHeight() + 4);
    grid.onNotice = [this](const GridDispInfo& notice) {
        if (notice.code == GCN_CHECKCHANGED) AddUp();
        return 0;
    };

    Build(QString("Fiche de Juge FreeStyle : Phase n°%1 Run n°%2")
              .arg(NumberInName(noteColumn, "_C"), NumberInName(noteColumn, "_M")),
        Row(&previousBoat, &boatBand, &nextBoat, Gap, &previousJudge, &judgeBand, &nextJudge),
        &grid,
        Row(Gap, &cancel));
    AddAnchor(Right, &previousJudge, &judgeBand, &nextJudge);
    AddAnchor(Wide | High, &grid);
    AddAnchor(Right | Bottom, &cancel);
    grid.SetFocusCell({firstFigure, firstMark});
    grid.setFocus();
}

void CFicheJugeFreestyleDlg::AddHeader()
{
    grid.SetColumnCount(totalColumn + 1);
    grid.SetRowCount(firstFigure);
    grid.SetFixedRowCount(firstFigure);
    grid.normal.format = grid.fixedRow.format = DrawCentre;
    for (const auto& [column, title, width] :
        {std::tuple(0, "Figure", 120), {valueColumn, "Valeur", 48}, {totalColumn, "Total", 64}}) {
        grid.SetItemText(0, column, title);
        grid.SetColumnWidth(column, width);
        grid.MergeCells(0, column, 1, column);
    }
    grid.GetCell(0, 0)->format = DrawLeft;
    int column = firstMark;
    for (const FigureMark& mark : GetMarks()) {
        grid.SetItemText(0, column, mark.name);
        if (mark.bonus) grid.SetItemText(1, column, QString::number(mark.bonus));
        else grid.GetCell(1, column)->background = unused;
        grid.SetColumnWidth(column++, 32);
    }
}

void CFicheJugeFreestyleDlg::AddFigures()
{
    for (const RideFigure& figure : GetFigures()) {
        const int row = grid.InsertRow(figure.name);
        grid.GetCell(row, 0)->format = DrawLeft;
        grid.SetItemText(row, valueColumn, QString::number(figure.value));
        int column = firstMark;
        for (const FigureMark& mark : GetMarks()) {
            if (figure.Takes(mark)) grid.SetCellType(row, column, std::make_unique<CGridCellCheck>());
            else grid.GetCell(row, column)->background = unused;
            grid.GetCell(row, column++)->state |= GCS_CENTERIMAGE;
        }
    }
}

void CFicheJugeFreestyleDlg::AddTotalRow()
{
    constexpr int caption = 15;
    const int row = grid.InsertRow({});
    grid.MergeCells(row, 0, row, caption - 1);
    grid.MergeCells(row, caption, row, totalColumn - 1);
    grid.SetItemText(row, caption, "T.O.T.A.L.");
    grid.GetCell(row, caption)->background = grid.fixedRow.background;
    grid.GetCell(row, totalColumn)->background = Qt::yellow;
    for (int column : {caption, totalColumn}) grid.GetCell(row, column)->font = grid.fixedRow.font;
}

void CFicheJugeFreestyleDlg::AddUp()
{
    int row = firstFigure, total = 0;
    for (const RideFigure& figure : GetFigures()) {
        int column = firstMark, points = 0;
        for (const FigureMark& mark : GetMarks())
            if (const auto* box = dynamic_cast<CGridCellCheck*>(grid.GetCell(row, column++)); box && box->checked)
                points += figure.PointsFor(mark);
        if (points || !grid.GetItemText(row, totalColumn).isEmpty())
            grid.SetItemText(row, totalColumn, QString::number(points));
        total += points;
        ++row;
    }
    grid.SetItemText(row, totalColumn, QString::number(total));
    grid.Refresh();
}
