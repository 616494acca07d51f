// The grids over a table of 100,000 licensees, beside a QTableView over the same table.
#include "Bench.h"
#include "grid/GridCtrlTable.h"
#include "grid/GridTable.h"

namespace {

CSqlTable& Licensees()
{
    static CSqlTable table("Liste_Coureur");
    if (table.GetNbRows()) return table;
    const char* texts[] = {"Nom", "Prenom", "Club", "Categorie", "Sexe", "Ville", "Adresse", "Comite"};
    for (const char* name : {"Matric", "Numero_club", "Naissance"}) table.AddColumn({CSqlLong(), name, "", name, 8});
    table.AddColumn({CSqlDouble(), "Point", "", "Points", 8});
    for (const char* name : texts) table.AddColumn({CSqlString(), name, "", name, 15});
    for (int i = 0; i < 100000; ++i) {
        const int mixed = int(i * 7919LL % 100003);
        for (int column = 0; column < 3; ++column)
            table.GetRecord().GetField(column)->GetData().SetLong(mixed + column);
        table.GetRecord().GetField(3)->GetData().SetDouble(mixed / 7.0);
        for (int column = 4; column < 12; ++column)
            table.GetRecord().GetField(column)->SetString(
                QString("%1 %2").arg(texts[column - 4]).arg(mixed * column % 9973));
        table.AddRow();
    }
    return table;
}

struct Model : QAbstractTableModel {
    int rowCount(const QModelIndex&) const override { return Licensees().GetNbRows(); }
    int columnCount(const QModelIndex&) const override { return Licensees().GetNbColumns(); }
    QVariant data(const QModelIndex& at, int role) const override
    {
        return role == Qt::DisplayRole ? Licensees().GetCell(at.row(), at.column()) : QVariant();
    }
};

struct Grid : CGridCtrlTable {
    Grid()
    {
        resize(1280, 900);
        SetTable(&Licensees());
        onNotice = [](GridDispInfo& notice) { // as most windows do
            if (notice.code == GCN_GETDISPINFO && notice.row == 3) notice.cell->background2 = Qt::red;
            return 0;
        };
    }
    void Fit() { AutoSize(3); }
    void Sort(bool ascending) { SortByColumn(4, ascending); }
    void SelectEverything() { SelectAll(); }
    void ScrollTo(int row) { EnsureVisible(row, 0); }
    QString Copied() { return GetSelectedText(); }
};

struct Light : CGridTable {
    Light()
    {
        resize(1280, 900);
        SetTable(&Licensees());
    }
    void Fit() { AutoFitColumns(); }
    void ScrollTo(int row) { EnsureVisible(row, 0); }
};

struct View : QTableView {
    View()
    {
        resize(1280, 900);
        sorted.setSourceModel(&model);
        setModel(&sorted);
        horizontalHeader()->setResizeContentsPrecision(-1);
    }
    void Fit() { resizeColumnsToContents(); }
    void Sort(bool ascending) { sortByColumn(4, ascending ? Qt::AscendingOrder : Qt::DescendingOrder); }
    void SelectEverything() { selectAll(); }
    void ScrollTo(int row) { scrollTo(sorted.index(row, 0)); }
    QString Copied()
    {
        QString text;
        for (int row = 0; row < sorted.rowCount(); ++row)
            for (int column = 0; column < sorted.columnCount(); ++column)
                text += sorted.index(row, column).data().toString() + (column < 11 ? '\t' : '\n');
        return text;
    }
    Model model;
    QSortFilterProxyModel sorted;
};

void Paint(QWidget& widget)
{
    QPixmap picture(widget.size());
    widget.render(&picture);
}

template <class Table> Work FirstPaint()
{
    return [] {
        Table table;
        Paint(table);
    };
}

template <class Table> Work ScrolledFrame(Table& table)
{
    return [&table, row = 0]() mutable {
        table.ScrollTo(row = (row + 997) % 100000);
        Paint(table);
    };
}

template <class Table> Work Sort(Table& table)
{
    return [&table, ascending = false]() mutable { table.Sort(ascending = !ascending); };
}

// Each has a limit of its own, and may not be slower than the ready-made view.
void ReportBeside(const QString& work, double ours, double view, double limit)
{
    Report({work + " / QTableView", ours, view}, AtMost(limit));
    if (std::max(ours, view) > 0.1) Report({"  the same, by its ratio", ours, view}, Ratio(1)); // below, all is noise
}

void CompareGrids(const QString& work, const std::vector<Work>& gridViewAndLight, double limit)
{
    const std::vector<double> times = TimeInTurns(gridViewAndLight);
    ReportBeside("CGridCtrlTable, 100,000 rows: " + work, times[0], times[1], limit);
    if (times.size() > 2) ReportBeside("CGridTable, 100,000 rows: " + work, times[2], times[1], limit);
}

}

void Measure()
{
    CompareGrids("first paint", {FirstPaint<Grid>(), FirstPaint<View>(), FirstPaint<Light>()}, 50);
    Grid grid;
    View view;
    Light light;
    CompareGrids("scrolled frame", {ScrolledFrame(grid), ScrolledFrame(view), ScrolledFrame(light)}, 16);
    CompareGrids("fit all columns", {[&] { grid.Fit(); }, [&] { view.Fit(); }, [&] { light.Fit(); }}, 200);
    CompareGrids("select all", {[&] { grid.SelectEverything(); }, [&] { view.SelectEverything(); }}, 5);
    CompareGrids("copy all", {[&] { grid.Copied(); }, [&] { view.Copied(); }}, 300);
    Grid unselectedGrid;
    View unselectedView;
    CompareGrids("sort", {Sort(unselectedGrid), Sort(unselectedView)}, 400);
}
